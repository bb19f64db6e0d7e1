/*
 * Draws one text box for each attribute field of the picker and one for the price, and hands each
 * change straight to choose, so the texts live in the picker and not here.
 */
import { TextField } from "../../kit";
import type { LabelPicker } from "./useLabelPicker";

const PRICE_HINT =
  "250: exact price. 200-500: inclusive range. >500 or <1000: above/below. >=500 and <=1000 also work.";

/** Narrows the goods by what the shop's trade tells them apart by, and by their price. */
export function LabelFilterPanel({ picker: { fields, filters, choose } }: { picker: LabelPicker }) {
  // A change hands over all attributes with one key replaced, so the texts in the other boxes
  // stay.
  const { attributes, price } = filters;
  return (
    <div className="grid grid-cols-[repeat(auto-fill,minmax(9.5rem,1fr))] gap-2 rounded-lg bg-soft p-2.5">
      {fields.map(({ key, label }) => (
        <TextField
          key={key}
          label={label}
          value={attributes[key] ?? ""}
          onChange={(text) => choose({ attributes: { ...attributes, [key]: text } })}
        />
      ))}
      <TextField
        label="Price"
        placeholder="250 / 200-500"
        title={PRICE_HINT}
        value={price}
        onChange={(text) => choose({ price: text })}
      />
    </div>
  );
}
