/*
 * Shows a button that opens a menu: the caller's own entries first, then the export formats. A
 * chosen format goes through `run`, which calls `onExport`, keeps the button busy until that
 * settles and reports a failure. Focus follows the menu: onto its first entry on opening, along
 * the entries by arrow key or mouse, and back to the button on a choice.
 */
import { ChevronDown, Download, FileSpreadsheet, FileText } from "lucide-react";
import { type KeyboardEvent, useRef, useState } from "react";
import { showFailure } from "../../core/showFailure";
import { Button, classes, FloatingPanel, type MenuEntry, usePressBeside } from "../../kit";

export type ExportFormat = "csv" | "pdf";

const FORMATS = [
  { format: "csv", label: "CSV", icon: FileSpreadsheet },
  { format: "pdf", label: "PDF", icon: FileText },
] as const;

/**
 * The label is also the React key in the menu, so no two may be alike, the formats' own included.
 */
type Entry = Pick<MenuEntry, "label" | "icon" | "onSelect">;

interface Props {
  onExport(format: ExportFormat): void | Promise<void>;
  disabled?: boolean;
  label?: string;
  /** Says more than the label, for screen readers. */
  name?: string;
  size?: "sm" | "md";
  /** What else the menu offers, above the formats, which then say "Export" themselves. */
  entries?: readonly Entry[];
}

/** Exports a list as a spreadsheet or as a PDF, one at a time. */
export function ExportButtons({ onExport, disabled, label = "Export", name, size, entries }: Props) {
  const [isOpen, setOpen] = useState(false);
  const [busy, setBusy] = useState(false);
  const anchor = useRef<HTMLDivElement>(null);
  const button = useRef<HTMLButtonElement>(null);

  usePressBeside(anchor, isOpen, () => setOpen(false));

  const run = async (format: ExportFormat) => {
    setBusy(true);
    try {
      // An `onExport` that throws at once ends in the catch just like a promise that rejects, so
      // the button is released either way.
      await onExport(format);
    } catch (failure) {
      showFailure(failure, "Export failed.");
    }
    setBusy(false);
  };
  const formats = FORMATS.map(({ format, label, icon }): Entry => {
    // An empty list counts as entries too: with `[]` the label is "Export CSV", without the prop
    // just "CSV".
    return { label: entries ? `Export ${label}` : label, icon, onSelect: () => run(format) };
  });

  return (
    <div ref={anchor}>
      <Button
        ref={button}
        icon={Download}
        size={size}
        busy={busy}
        disabled={disabled}
        aria-label={name}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        data-shortcut-export
        onClick={() => setOpen(!isOpen)}
      >
        {busy ? "Exporting…" : label}
        <ChevronDown className={classes("transition-transform", isOpen && "rotate-180")} aria-hidden />
      </Button>
      {isOpen && (
        <FloatingPanel role="menu" label="Export format" className="p-1" onClose={() => setOpen(false)}>
          {[...(entries ?? []), ...formats].map(({ label, icon: Icon, onSelect }, index) => (
            <button
              key={label}
              ref={index === 0 ? takeFocus : undefined}
              type="button"
              role="menuitem"
              tabIndex={-1}
              className="menu-entry w-full min-w-36 outline-none focus:bg-soft"
              onMouseMove={(event) => event.currentTarget.focus()}
              onKeyDown={moveFocus}
              onClick={() => {
                // Comes before the closing: the focused entry is removed with the panel, and the
                // keyboard user would lose their place.
                button.current?.focus();
                setOpen(false);
                onSelect();
              }}
            >
              {Icon && <Icon size={16} aria-hidden />}
              {label}
            </button>
          ))}
        </FloatingPanel>
      )}
    </div>
  );
}

/**
 * Stands outside the component to stay the same function: React calls a new ref function after
 * each render, which would pull the focus back to the first entry. On removal it gets null.
 */
const takeFocus = (entry: HTMLButtonElement | null) => entry?.focus({ preventScroll: true });

/** The arrow keys go round the entries. */
function moveFocus(event: KeyboardEvent<HTMLButtonElement>): void {
  const { parentElement, nextElementSibling, previousElementSibling } = event.currentTarget;
  // Down from PDF, which has no next sibling, leads to the parent's first child; so only entries
  // may stand side by side there.
  const targets: Record<string, Element | null | undefined> = {
    ArrowDown: nextElementSibling ?? parentElement?.firstElementChild,
    ArrowUp: previousElementSibling ?? parentElement?.lastElementChild,
  };
  const target = targets[event.key];
  if (!(target instanceof HTMLElement)) return;
  event.preventDefault();
  target.focus();
}
