import { ChevronDown, GripVertical } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { Checkbox } from "../../../kit";

interface Props {
  name: string;
  isOpen: boolean;
  onToggle(): void;
  /** Whether the receipt shows the element, where that can be chosen. */
  shown?: { checked: boolean; onChange(checked: boolean): void };
  /** For one that can be moved: the handlers of its row, and its keys. */
  dragging?: Pick<ComponentProps<"div">, "draggable" | "onDragStart" | "onDragEnd" | "onDragOver" | "onDrop">;
  onKeyDown?: ComponentProps<"button">["onKeyDown"];
  children: ReactNode;
}

/** An element of the receipt, with its settings while it is open. */
export function ElementAccordionItem({ name, isOpen, onToggle, shown, dragging, onKeyDown, children }: Props) {
  return (
    <div className="rounded-lg border border-line">
      <div {...dragging} className="flex items-center gap-2 px-2">
        {dragging && <GripVertical size={14} className="flex-none cursor-grab text-muted" aria-hidden />}
        {shown && <Checkbox label={<span className="sr-only">{`Show ${name}`}</span>} {...shown} />}
        <button
          type="button"
          aria-label={`${name} settings`}
          aria-expanded={isOpen}
          aria-keyshortcuts={onKeyDown && "Alt+ArrowUp Alt+ArrowDown"}
          title={onKeyDown && "Drag, or press Alt with an arrow key, to reorder"}
          onClick={onToggle}
          onKeyDown={onKeyDown}
          className="flex h-8 flex-1 items-center justify-between font-medium"
        >
          {name}
          <ChevronDown size={15} className={isOpen ? "rotate-180 text-accent" : "text-muted"} aria-hidden />
        </button>
      </div>
      {isOpen && <div className="grid gap-2 border-t border-line p-2">{children}</div>}
    </div>
  );
}
