/*
 * Offers a list for export as CSV or PDF, either through one button with a menu or as a row of
 * separate buttons. Both layouts start the same `run`, which marks the export as busy, waits for
 * the caller's `onExport` and shows a failure as a message. The menu keeps its own open state and
 * handles focus: the first entry takes it on opening, the arrow keys move it, and the button gets
 * it back after a choice.
 */
import { ChevronDown, Download, FileSpreadsheet, FileText } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { showFailure } from "../core/showFailure";
import { Button, classes, FloatingPanel } from "../frame/kit";

export type ExportFormat = "csv" | "pdf";

const FORMATS = [
  { format: "csv", label: "CSV", icon: FileSpreadsheet },
  { format: "pdf", label: "PDF", icon: FileText },
] as const;

interface Props {
  /**
   * May return a promise; the buttons stay busy until it settles. A rejection is caught and shown
   * here, so the caller need not do so.
   */
  onExport(format: ExportFormat): void | Promise<void>;
  disabled?: boolean;
  /** "items": a button for each format, for a menu of the screen's own. */
  layout?: "menu" | "items";
  /** For the buttons of the layout "items". */
  className?: string;
  /**
   * Text of the menu's button, "Export" when left out. The layout "items" names its buttons by
   * format instead.
   */
  label?: string;
  size?: "sm" | "md";
}

/** Exports a list as a spreadsheet or as a PDF, one at a time. */
export function ExportButtons({ onExport, layout = "menu", className, ...menu }: Props) {
  const [busy, setBusy] = useState(false);
  const run = async (format: ExportFormat) => {
    setBusy(true);
    try {
      await onExport(format);
    } catch (failure) {
      showFailure(failure, "Export failed.");
    }
    // Reached after a failure as well, because the catch above ends it; otherwise the buttons
    // would stay busy.
    setBusy(false);
  };

  if (layout === "menu") return <ExportMenu {...menu} busy={busy} onChoose={run} />;
  return FORMATS.map(({ format, label, icon }) => (
    <Button
      key={format}
      icon={icon}
      size={menu.size}
      busy={busy}
      disabled={menu.disabled}
      className={className}
      onClick={() => run(format)}
    >
      Export {label}
    </Button>
  ));
}

interface MenuProps extends Pick<Props, "disabled" | "label" | "size"> {
  busy: boolean;
  onChoose(format: ExportFormat): void;
}

/**
 * Stands outside the component so that its identity stays the same. React calls a ref function
 * again when it changes, and one made anew on each render would pull the focus back to the first
 * entry.
 */
const takeFocus = (entry: HTMLButtonElement | null) => entry?.focus({ preventScroll: true });

function ExportMenu({ label = "Export", size, disabled, busy, onChoose }: MenuProps) {
  const [isOpen, setOpen] = useState(false);
  const anchor = useRef<HTMLDivElement>(null);
  const button = useRef<HTMLButtonElement>(null);

  // Listens on the document only while the menu is open, and the cleanup takes the listener away
  // again.
  useEffect(() => {
    if (!isOpen) return;
    const closeBeside = (event: MouseEvent) => {
      // The button lies inside the anchor, so pressing it is left to its own click. Closing here
      // first would let that click open the menu again.
      if (!anchor.current?.contains(event.target as Node)) setOpen(false);
    };
    document.addEventListener("mousedown", closeBeside);
    return () => document.removeEventListener("mousedown", closeBeside);
  }, [isOpen]);

  const choose = (format: ExportFormat) => {
    // Moves the focus before the menu goes: the focused entry is about to be removed, and the
    // keyboard user would lose their place.
    button.current?.focus();
    setOpen(false);
    onChoose(format);
  };
  return (
    <div ref={anchor}>
      <Button
        ref={button}
        icon={Download}
        size={size}
        busy={busy}
        disabled={disabled}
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
          {FORMATS.map(({ format, label: name, icon: Icon }, index) => (
            <button
              key={format}
              ref={index === 0 ? takeFocus : undefined}
              type="button"
              role="menuitem"
              tabIndex={-1}
              className="menu-entry w-full min-w-36 outline-none focus:bg-soft"
              onMouseMove={(event) => event.currentTarget.focus()}
              onKeyDown={moveFocus}
              onClick={() => choose(format)}
            >
              <Icon size={16} aria-hidden />
              {name}
            </button>
          ))}
        </FloatingPanel>
      )}
    </div>
  );
}

/** The arrow keys go round the entries. */
function moveFocus(event: KeyboardEvent<HTMLButtonElement>): void {
  const { parentElement, nextElementSibling, previousElementSibling } = event.currentTarget;
  // Past either end the search starts from the other: ArrowDown on PDF, the last entry, finds no
  // next sibling and goes to CSV.
  const targets: Record<string, Element | null | undefined> = {
    ArrowDown: nextElementSibling ?? parentElement?.firstElementChild,
    ArrowUp: previousElementSibling ?? parentElement?.lastElementChild,
  };
  const target = targets[event.key];
  // Other keys have no target and return before `preventDefault`, so Enter, Space and Tab keep
  // their usual effect.
  if (!(target instanceof HTMLElement)) return;
  event.preventDefault();
  target.focus();
}
