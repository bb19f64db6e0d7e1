/*
 * Lets somebody pick a text size and a theme, which take effect at different moments. A text size
 * goes straight to `setTextSize`, whereas a theme is only held in `chosen` until the form is
 * submitted and `save` passes it to `setTheme`. Leaving without saving therefore drops the theme
 * but keeps the size. The theme buttons paint themselves from their own palette, so each can be
 * judged before it is applied.
 */
import { Check } from "lucide-react";
import { type FormEvent, useState } from "react";
import { useAuth } from "../core/auth";
import { type Palette, TEXT_SIZES, THEMES } from "../core/look/themes";
import { Card, Segments, useSavedNote } from "../kit";
import { SaveBar } from "./SaveBar";

const PALETTES: [string, Palette][] = Object.entries(THEMES);
/** The light themes first. */
const CHOICES = [...PALETTES.filter(([, theme]) => !theme.dark), ...PALETTES.filter(([, theme]) => theme.dark)];

/**
 * Each size has two wordings: a label "Medium" with the scale "100%" gives the `text` "Medium
 * 100%" and the `name` "Medium text, 100%".
 */
const SIZES = Object.entries(TEXT_SIZES).map(([value, { label, scale }]) => ({
  value,
  text: `${label} ${scale}`,
  name: `${label} text, ${scale}`,
}));

/** The colours and the text size of this PC. */
export function AppearanceSettings() {
  const { theme, setTheme, textSize, setTextSize } = useAuth();
  // Starts at the theme in use. `useState` reads that value only on the first rendering, so a
  // later change of `theme` doesn't move the choice.
  const [chosen, choose] = useState(theme);
  const [isSaved, saySaved] = useSavedNote();

  const save = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page again.
    event.preventDefault();
    setTheme(chosen);
    saySaved();
  };
  return (
    <form className="grid gap-2.5" onSubmit={save}>
      <Card title="Appearance & Theme">
        <h3 className="font-strong">Text Size</h3>
        <p className="mb-2.5 text-sm text-muted">
          Medium (100%) is the default. Changes apply immediately and are remembered on this computer.
        </p>
        <Segments label="Text size" choices={SIZES} value={textSize} onChange={setTextSize} />

        <h3 className="mt-4 font-strong">Choose your theme</h3>
        <p className="mb-2.5 text-sm text-muted">
          12 light palettes above and 6 dark palettes below. Select a theme, then save to apply it.
        </p>
        <div className="grid grid-cols-3 gap-2.5 xl:grid-cols-6">
          {CHOICES.map(([key, palette], index) => (
            <ThemeChoice
              key={key}
              place={index + 1}
              palette={palette}
              isChosen={key === chosen}
              onChoose={() => choose(key)}
            />
          ))}
        </div>
      </Card>
      <SaveBar label="Save Appearance" isSaved={isSaved} />
    </form>
  );
}

interface ThemeChoiceProps {
  /**
   * Counted from 1 in the order of `CHOICES`, light before dark, and not in the order of `THEMES`.
   * It is padded to two digits, so 7 in a light theme reads "07 Light".
   */
  place: number;
  palette: Palette;
  isChosen: boolean;
  onChoose(): void;
}

/**
 * `type="button"` matters here: inside a form a plain button would submit, and picking a theme
 * would save it. `aria-pressed` tells a screen reader which theme is chosen and also switches on
 * the ring in the styles.
 */
function ThemeChoice({ place, palette, isChosen, onChoose }: ThemeChoiceProps) {
  return (
    <button
      type="button"
      aria-label={palette.label}
      aria-pressed={isChosen}
      onClick={onChoose}
      className="card grid gap-2 p-2 text-left hover:border-focus aria-pressed:border-focus aria-pressed:ring-2 aria-pressed:ring-focus"
    >
      <span className="flex items-center gap-1 text-sm">
        <span className="min-w-0 flex-1 font-semibold">{palette.label}</span>
        {isChosen && <Check size={14} className="flex-none text-accent" aria-hidden />}
      </span>
      <ThemePreview palette={palette} />
      <span className="flex items-center gap-1 text-sm text-muted">
        <span className="flex-1">{`${String(place).padStart(2, "0")} ${palette.dark ? "Dark" : "Light"}`}</span>
        {[palette.primary, palette.ring, palette.tint].map((colour) => (
          <span key={colour} className="size-2.5 rounded-full" style={{ background: colour }} />
        ))}
      </span>
    </button>
  );
}

/** A small picture of a theme in its own colours. */
function ThemePreview({ palette }: { palette: Palette }) {
  // The colours are set as inline styles because they belong to the pictured theme, while the
  // border classes still follow the page. The text colour isn't part of the palette's values used
  // here; it is one of two fixed ones, picked by `dark`.
  const { primary, ring, tint, card, background, gradient, dark } = palette;
  return (
    <span
      aria-hidden
      className="flex h-21 flex-col justify-between rounded-lg border border-line p-2"
      style={{ background, color: dark ? "#f8fafc" : "#0d1b2e" }}
    >
      <span className="flex items-center gap-2">
        <span className="text-lg font-bold">Aa</span>
        <span className="h-2.5 flex-1 rounded-full" style={{ background: gradient }} />
      </span>
      <span className="grid grid-cols-4 gap-1">
        {[primary, ring, tint, card].map((colour) => (
          <span key={colour} className="h-5 rounded-sm border border-line" style={{ background: colour }} />
        ))}
      </span>
    </span>
  );
}
