/*
 * Lists the label's elements as rows that can be reordered, switched on or off, and unfolded for
 * their settings. The order comes from `design.layout` and the looks from `design.elements`;
 * dragging and Alt with an arrow key both end in the designer's `move`, and other changes go
 * through `updateElement`. Nothing is stored here, so each change comes back as a new design from
 * the parent.
 */
import { ChevronDown, GripVertical } from "lucide-react";
import type { KeyboardEvent } from "react";
import type { LabelElementKey } from "../../../shared/records/label";
import { classes, Switch } from "../../kit";
import { ElementSettings } from "./ElementSettings";
import { LABEL_ELEMENTS } from "./elementLooks";
import type { Designer } from "./useBarcodeDesigner";
import { useRowDrag } from "./useRowDrag";

export interface ElementListProps {
  designer: Designer;
  /** The element whose settings are open. */
  open: LabelElementKey | undefined;
  /**
   * The caller decides what is open. As `open` holds a single key, no two rows are unfolded
   * together.
   */
  onToggle(key: LabelElementKey): void;
}

const STEPS: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };

/** What the label prints, in its order. */
export function ElementList({ designer, open, onToggle }: ElementListProps) {
  const { design, move, updateElement } = designer;
  // The rows are rendered in layout order, and `placeOf` only sets their CSS order. A row can thus
  // appear in another place while the layout itself is unchanged.
  const { list, dragged, placeOf, gripOf } = useRowDrag(design.layout, move);
  const moveByKey = (event: KeyboardEvent, key: LabelElementKey) => {
    const step = STEPS[event.key];
    // Other keys have no step, and arrows without Alt keep their usual effect.
    if (!step || !event.altKey) return;
    event.preventDefault();
    // The first row stays where it is on Alt+ArrowUp: 0 - 1 is -1, which becomes 0.
    move(key, Math.max(0, design.layout.indexOf(key) + step));
  };
  return (
    <div ref={list} className="relative grid gap-1.5">
      {design.layout.map((key) => {
        const { name } = LABEL_ELEMENTS[key];
        const { visible, fontSizePx } = design.elements[key];
        // Settings need an element that is both open and visible. Switching it off folds them
        // away, and switching it on again brings them back, because `open` was not touched.
        const isOpen = key === open;
        return (
          <div
            key={key}
            style={{ order: placeOf(key) }}
            className={classes(
              "rounded-lg border border-line bg-card",
              isOpen && "border-focus!",
              key === dragged && "opacity-60 ring-2 ring-focus",
            )}
          >
            <div className="flex items-center gap-1.5 px-2">
              <span {...gripOf(key)} title="Drag to reorder" className="flex-none cursor-grab touch-none py-2">
                <GripVertical size={14} className="text-muted" aria-hidden />
              </span>
              <button
                type="button"
                aria-label={`${name} settings`}
                aria-expanded={isOpen}
                aria-keyshortcuts="Alt+ArrowUp Alt+ArrowDown"
                title="Drag, or press Alt with an arrow key, to reorder"
                onClick={() => onToggle(key)}
                onKeyDown={(event) => moveByKey(event, key)}
                className="flex h-8 min-w-0 flex-1 items-center gap-1.5 font-medium"
              >
                <span className={classes("flex-1 truncate text-left", !visible && "text-muted line-through")}>
                  {name}
                </span>
                {key !== "barcodeImage" && <span className="text-sm text-muted">{`${Math.round(fontSizePx)}px`}</span>}
                <ChevronDown size={15} className={isOpen ? "rotate-180 text-accent" : "text-muted"} aria-hidden />
              </button>
              <Switch
                label={`Print ${name}`}
                hideLabel
                checked={visible}
                onChange={(isShown) => updateElement(key, { visible: isShown })}
              />
            </div>
            {isOpen && visible && (
              <div className="grid gap-2 border-t border-line p-2">
                <ElementSettings design={design} element={key} onChange={(fields) => updateElement(key, fields)} />
              </div>
            )}
          </div>
        );
      })}
    </div>
  );
}
