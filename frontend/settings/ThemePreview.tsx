/*
 * Draws a sample card straight from the palette it is given, through inline styles, so that a
 * theme can be shown without being applied.
 */
import type { Palette } from "../core/look/themes";

/** A small picture of a theme in its own colours. */
export function ThemePreview({ palette }: { palette: Palette }) {
  // Text takes no palette colour: `dark` alone decides between a near-white and a navy.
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
