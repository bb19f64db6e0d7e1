/*
 * Shows one item field as a folded block with its order, heading, position, width, font, alignment
 * and weight. The block holds no copy of the field: each control builds a complete new list of
 * fields and gives it to onArrange, and the next render brings the result back. Changes to the
 * field itself go through change, moves within the list through swapWith. Which controls appear or
 * are disabled follows from the paper, the field's key and its placement.
 */
import { ArrowDown, ArrowUp, ChevronDown, GripVertical, RotateCcw } from "lucide-react";
import type { ComponentProps } from "react";
import type { Alignment, ItemColumn, ItemField } from "../../../../shared/records/receipt";
import { Checkbox, IconButton, MeasureRow, SelectField, TextField } from "../../../kit";
import { ITEM_FIELD_LABELS } from "../../receipt/itemColumns";
import { dropField, resetField } from "../arrangement";
import { SIDES } from "./words";

interface Props {
  /**
   * The whole list is needed, not just the one field, because an edit returns the full list and
   * the anchors are chosen from the other fields.
   */
  fields: readonly ItemColumn[];
  /** Which of them this is. */
  place: number;
  /** On the narrow roll, where fields have no places to choose from. */
  isNarrow: boolean;
  /**
   * Receives the complete new list; the one passed in as fields is left unchanged.
   */
  onArrange(fields: readonly ItemColumn[]): void;
  /**
   * The drag handlers come from the parent, since a drag runs between two blocks. They are spread
   * on the summary, so only the folded line can be grabbed or dropped on.
   */
  dragging: Pick<ComponentProps<"summary">, "draggable" | "onDragStart" | "onDragEnd" | "onDragOver" | "onDrop">;
}

/**
 * "inline", "above" and "below" need another field to go with, so the "Place with" choice is drawn
 * for these three alone.
 */
const PLACEMENTS: readonly { value: ItemColumn["placement"]; text: string }[] = [
  { value: "column", text: "Separate column · same row" },
  { value: "inline", text: "Beside a field" },
  { value: "above", text: "Above a field" },
  { value: "below", text: "Below a field" },
  { value: "hidden", text: "Hide" },
];
/**
 * On the narrow roll these fields have their whole fieldset disabled, though their block can still
 * be unfolded and dragged.
 */
const NOT_ON_NARROW: readonly ItemField[] = ["serial", "barcode", "discount"];

/** One field of the bought items, folded until somebody arranges it. */
export function ItemFieldBlock({ fields, place, isNarrow, onArrange, dragging }: Props) {
  const field = fields[place];
  // A place outside the list gives undefined, and the block then draws nothing.
  if (!field) return null;
  const name = ITEM_FIELD_LABELS[field.key];
  const isUnavailable = isNarrow && NOT_ON_NARROW.includes(field.key);
  // Copies the list with one entry replaced. Later keys win, so { bold: true } alters just that. A
  // width that arrives as undefined falls back to the present width before it gets here, while an
  // undefined font size is stored as such and means automatic.
  const change = (changes: Partial<ItemColumn>) => onArrange(fields.with(place, { ...field, ...changes }));
  // The possible anchors: fields that are columns themselves, without this one, so that a field
  // can't be placed with itself. If serial, product and price are columns and barcode is "above",
  // barcode may choose among those three.
  const columns = fields.filter(({ key, placement }) => key !== field.key && placement === "column");
  // Treats an arrow press as a drop on the neighbour, so buttons and dragging share dropField.
  // From place 2, "earlier" drops the field on the one at place 1. Past the ends other is
  // undefined and nothing is sent.
  const swapWith = (other: ItemColumn | undefined) => other && onArrange(dropField(fields, field.key, other.key));

  return (
    <details className="group/field rounded-lg border border-line">
      <summary {...dragging} className="flex h-8 items-center gap-2 px-2">
        <GripVertical size={14} className="flex-none cursor-grab text-muted" aria-hidden />
        <span className="font-medium">{name}</span>
        <span className="flex-1 text-sm text-muted">{`· ${field.placement}`}</span>
        <ChevronDown
          size={15}
          className="text-muted group-open/field:rotate-180 group-open/field:text-accent"
          aria-hidden
        />
      </summary>
      <fieldset disabled={isUnavailable} className="grid gap-2 border-t border-line p-2 disabled:opacity-60">
        {isUnavailable && <p className="text-sm text-muted">Unavailable on 58mm receipts.</p>}
        <div className="flex gap-1">
          <IconButton
            icon={ArrowUp}
            label={`Move ${name} earlier`}
            disabled={place === 0}
            onClick={() => swapWith(fields[place - 1])}
          />
          <IconButton
            icon={ArrowDown}
            label={`Move ${name} later`}
            disabled={place === fields.length - 1}
            onClick={() => swapWith(fields[place + 1])}
          />
          <IconButton icon={RotateCcw} label={`Reset ${name} field`} onClick={() => change(resetField(field))} />
        </div>
        <TextField
          label="Column heading"
          aria-label={`${name} column heading`}
          maxLength={40}
          value={field.label}
          onChange={(label) => change({ label })}
        />
        <SelectField<ItemColumn["placement"]>
          label="Position"
          aria-label={`${name} field position`}
          disabled={isNarrow || field.key === "product"}
          value={field.placement}
          onChange={(placement) => change({ placement })}
        >
          {PLACEMENTS.map(({ value, text }) => (
            <option key={value} value={value}>
              {text}
            </option>
          ))}
        </SelectField>
        {field.placement !== "column" && field.placement !== "hidden" && (
          <SelectField<ItemField>
            label="Place with"
            aria-label={`${name} anchor field`}
            // What goes with a field that is no column itself is printed with the product.
            value={columns.some(({ key }) => key === field.anchor) ? field.anchor : "product"}
            onChange={(anchor) => change({ anchor })}
          >
            {columns.map(({ key }) => (
              <option key={key} value={key}>
                {ITEM_FIELD_LABELS[key]}
              </option>
            ))}
          </SelectField>
        )}
        <MeasureRow
          label="Width weight"
          name={`${name} column width`}
          min={2}
          max={70}
          step={0.5}
          disabled={field.placement !== "column"}
          value={field.width}
          onValueChange={(width = field.width) => change({ width })}
        />
        <MeasureRow
          label="Font px (auto if blank)"
          name={`${name} field font size`}
          min={6}
          max={24}
          step={0.5}
          allowEmpty
          value={field.fontSize}
          onValueChange={(fontSize) => change({ fontSize })}
        />
        {field.key !== "product" && field.key !== "barcode" && (
          <SelectField<Alignment>
            label="Alignment"
            aria-label={`${name} field alignment`}
            value={field.align}
            onChange={(align) => change({ align })}
          >
            {SIDES.map(({ value, text }) => (
              <option key={value} value={value}>
                {text}
              </option>
            ))}
          </SelectField>
        )}
        <Checkbox label="Bold field" checked={field.bold === true} onChange={(bold) => change({ bold })} />
      </fieldset>
    </details>
  );
}
