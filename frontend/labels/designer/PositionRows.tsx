/*
 * Lets the user shift one element along each axis by buttons or by dragging the number, and put it
 * back in place. Both axes share one control, which clamps a new offset to the travel worked out
 * from the current design before handing it up. Offsets live in the design alone; the only thing
 * kept here is where a running drag began.
 */
import { ChevronDown, ChevronLeft, ChevronRight, ChevronUp, type LucideIcon, RotateCcw } from "lucide-react";
import { type PointerEvent, useRef } from "react";
import type { LabelElement, LabelElementKey, LabelTemplate } from "../../../shared/records/label";
import { Button, classes, IconButton, SettingRow } from "../../kit";
import { elementTravel, type Travel, within } from "./elementTravel";

interface Props {
  design: LabelTemplate;
  element: LabelElementKey;
  /**
   * Gets just the fields that change, so moving along one axis leaves the other offset alone.
   */
  onChange(fields: Partial<LabelElement>): void;
}

/** Moves an element from the place that the layout gives it. */
export function PositionRows({ design, element, onChange }: Props) {
  const { xOffsetPx, yOffsetPx } = design.elements[element];
  // Worked out anew on each render, because the range depends on the label's size, margins and the
  // element's font.
  const travel = elementTravel(design, element);
  const isMoved = xOffsetPx !== 0 || yOffsetPx !== 0;
  return (
    <SettingRow label="Position">
      <div className="flex flex-wrap items-center gap-x-3">
        <Offset
          axis="X"
          icons={[ChevronLeft, ChevronRight]}
          travel={travel.x}
          value={xOffsetPx}
          onChange={(offset) => onChange({ xOffsetPx: offset })}
        />
        <Offset
          axis="Y"
          icons={[ChevronUp, ChevronDown]}
          travel={travel.y}
          value={yOffsetPx}
          onChange={(offset) => onChange({ yOffsetPx: offset })}
        />
        {isMoved && (
          <Button size="sm" variant="quiet" icon={RotateCcw} onClick={() => onChange({ xOffsetPx: 0, yOffsetPx: 0 })}>
            Reset
          </Button>
        )}
      </div>
    </SettingRow>
  );
}

interface OffsetProps {
  axis: "X" | "Y";
  /**
   * First the icon for less, then the one for more.
   */
  icons: readonly [LucideIcon, LucideIcon];
  travel: Travel;
  value: number;
  onChange(value: number): void;
}

/** Canvas pixels for each pixel that the pointer is dragged. */
const DRAG_PACE = 0.5;

function Offset({ axis, icons: [less, more], travel, value, onChange }: OffsetProps) {
  // Null while no drag is running. A ref is enough, since nothing drawn depends on it.
  const start = useRef<{ at: number; value: number }>(null);
  const pointer = (event: PointerEvent) => (axis === "X" ? event.clientX : event.clientY);
  // Buttons and drags both pass through here, so neither can leave the range.
  const move = (offset: number) => onChange(within(travel, offset));
  // Resizing a label can leave a fraction in the offset. It is rounded for show only: 12.5 reads
  // +13, and a step up then gives 13.5.
  const shown = Math.round(value);
  return (
    <fieldset aria-label={`${axis} position`} className="flex items-center">
      <span className="mr-0.5 text-sm text-muted">{axis}</span>
      <IconButton icon={less} label={`${axis} less`} onClick={() => move(value - 1)} />
      <output
        title="Drag to change value"
        onPointerDown={(event) => {
          // With the pointer captured, moves keep arriving after it leaves the small number.
          event.currentTarget.setPointerCapture(event.pointerId);
          start.current = { at: pointer(event), value };
        }}
        onPointerMove={(event) => {
          // Counted from the start of the drag and not from the last move, so rounding doesn't add
          // up: from 4, a drag of 30 px gives 4 + 15 = 19.
          if (start.current) move(start.current.value + Math.round(DRAG_PACE * (pointer(event) - start.current.at)));
        }}
        onLostPointerCapture={() => {
          // Capture is lost on release as well as on a cancelled pointer, so this one handler ends
          // the drag in both cases.
          start.current = null;
        }}
        className={classes(
          "min-w-9 touch-none text-center select-none",
          axis === "X" ? "cursor-ew-resize" : "cursor-ns-resize",
          value !== 0 && "font-semibold text-accent",
        )}
      >
        {shown > 0 ? `+${shown}` : shown}
      </output>
      <IconButton icon={more} label={`${axis} more`} onClick={() => move(value + 1)} />
    </fieldset>
  );
}
