/*
 * Draws one variant as a table row, with a field for each attribute shown and then the fixed
 * columns, and a second row below it for a warning. It keeps no state: values come from the row,
 * and each keystroke goes out as an edit under the row's key. The same cells serve the wide table
 * and the stacked form, which differ in how the fields are labelled. As it is memoized, the look,
 * the edits and the removal callback have to stay the same objects between drawings, or every row
 * is drawn at each keystroke.
 */
import { Trash2 } from "lucide-react";
import { memo, type ReactNode } from "react";
import type { AttributeField, ColorOption } from "../../../../shared/catalogue/businessTypes";
import { classes, DateField, IconButton, NumberField, SelectField, TextField } from "../../../kit";
import type { VariantRow } from "../formTypes";
import { LOOSE_OFF } from "../looseSale";
import { NOT_CHOSEN } from "../typedProduct";
import type { FormEdits } from "../useTypedProduct";

/** What all rows of the table have in common. */
export interface RowLook {
  /** The attributes that this product has, and which of them it can't be without. */
  fields: readonly AttributeField[];
  required: readonly string[];
  /** What stands over the other columns. */
  titles: Readonly<Record<"barcode" | "cost" | "price" | "discount" | "stock" | "lowStock", string>>;
  /** What each choice list offers, by attribute. */
  choices: ReadonlyMap<string, readonly string[]>;
  colors: readonly ColorOption[];
  /**
   * Empties and disables the fields that LOOSE_OFF names.
   */
  isLoose: boolean;
  /** A purchase brings their stock. */
  isPurchased: boolean;
}

interface Props {
  row: VariantRow;
  /** Counted from 1. */
  place: number;
  /**
   * Blocks the removal button, so that the table keeps at least one row.
   */
  isOnly: boolean;
  warning?: string;
  look: RowLook;
  /** In two lines, whose fields have labels of their own. */
  isStacked: boolean;
  edits: Pick<FormEdits, "patchRow" | "setAttribute">;
  onRemove(key: string): void;
}

/**
 * These three leave the number of decimals to NumberField, whereas the stock fields ask for 3.
 */
const FIGURES = [
  { name: "cost", label: "Cost" },
  { name: "price", label: "Selling price" },
  { name: "discount", label: "Discount" },
] as const;

/** One sellable variant. Its fields are named, so that the keyboard can go down a column. */
export const VariantTableRow = memo(function VariantTableRow(props: Props) {
  const { row, place, isOnly, warning, look, edits, onRemove } = props;
  // The name is the key of the column's title as well as of the value in the row. In the stacked
  // form the title is what is seen, such as "Price per kg", while "Selling price, row 2" is what a
  // screen reader gets.
  const named = (label: string, column: keyof RowLook["titles"]) => ({
    ...labelled(props, label, look.titles[column]),
    name: column,
    className: "control-sm",
  });
  // The warning has to span the attributes and the seven fixed columns: barcode, three figures,
  // stock, low stock and the removal button. With 2 attributes that makes 9; a further column has
  // to be counted there too.
  return (
    <>
      <tr
        id={`variant-row-${row.key}`}
        data-variant-row
        aria-invalid={warning ? true : undefined}
        className={classes("variant-row", warning && "bg-bad-soft")}
      >
        {look.fields.map((field) => (
          <td key={field.key}>
            <AttributeCell field={field} {...props} />
          </td>
        ))}
        <td className="variant-code">
          <TextField
            {...named("Barcode", "barcode")}
            placeholder="Scan or type"
            value={row.barcode}
            onChange={(barcode) => edits.patchRow(row.key, { barcode })}
          />
        </td>
        {FIGURES.map(({ name, label }) => (
          <td key={name}>
            <NumberField
              {...named(label, name)}
              placeholder="0"
              value={row[name]}
              onChange={(value) => edits.patchRow(row.key, { [name]: value })}
            />
          </td>
        ))}
        <td title="Use Purchases or Stock Adjustment for existing stock">
          <NumberField
            {...named("Stock", "stock")}
            decimals={3}
            placeholder="0"
            readOnly={row.id !== undefined || look.isPurchased}
            value={row.stock}
            onChange={(stock) => edits.patchRow(row.key, { stock })}
          />
        </td>
        <td>
          <NumberField
            {...named("Low stock", "lowStock")}
            decimals={3}
            placeholder="5"
            value={row.lowStock}
            onChange={(lowStock) => edits.patchRow(row.key, { lowStock })}
          />
        </td>
        <td>
          <IconButton icon={Trash2} label="Remove variant" disabled={isOnly} onClick={() => onRemove(row.key)} />
        </td>
      </tr>
      {warning && (
        <tr className="variant-warning">
          <td colSpan={look.fields.length + 7} role="alert" className="px-2.5 pb-2 text-sm text-bad">
            {warning.startsWith(`Variant ${place}`) ? warning : `Variant ${place}: ${warning}`}
          </td>
        </tr>
      )}
    </>
  );
});

/** The field says by itself in which row it stands, whether its label is seen or not. */
const labelled = ({ place, isStacked }: Pick<Props, "place" | "isStacked">, name: string, title: string) =>
  isStacked
    ? { label: title, "aria-label": `${name}, row ${place}` }
    : { label: `${name}, row ${place}`, hideLabel: true };

/**
 * Attributes counted in whole numbers; other number fields among the attributes take two decimals.
 */
const WHOLE: readonly string[] = ["carton_qty", "warranty_months"];

function AttributeCell({ field, ...props }: Props & { field: AttributeField }): ReactNode {
  const { row, look, edits, isStacked } = props;
  const { key, kind, label } = field;
  const value = row.attrs[key] ?? "";
  // Hides the value without deleting it: it stays in the row's attributes, and shows again when
  // the product is no longer sold loose.
  const isOff = look.isLoose && LOOSE_OFF.has(key);
  // The wide table marks what is required in its head, so the fields themselves do so only when
  // stacked.
  const common = {
    ...labelled(props, label, label),
    required: isStacked && look.required.includes(key),
    className: "control-sm",
    name: key,
    value: isOff ? "" : value,
    onChange: (next: string) => edits.setAttribute(row.key, key, next),
  };
  if (kind === "select") {
    // A value that is blank or missing from this list gets an option of its own below, since a
    // select can show only what it offers, and would otherwise seem to hold another choice.
    const names = look.choices.get(key) ?? [];
    const hex = key === "color" ? look.colors.find(({ name }) => name === value)?.hex : undefined;
    return (
      <span className="flex items-center gap-1.5">
        {hex && <span className="size-3.5 flex-none rounded-full border border-border" style={{ background: hex }} />}
        <span className="min-w-0 flex-1">
          <SelectField {...common}>
            {(!value.trim() || !names.includes(value)) && <option value={value}>{value}</option>}
            {names.map((name) => (
              <option key={name}>{name}</option>
            ))}
          </SelectField>
        </span>
      </span>
    );
  }
  // Marks a value that nobody typed in this row: one still equal to what was copied, or to the
  // attribute's entry in NOT_CHOSEN. A copied "A1" is marked until it becomes "A12". The empty
  // text puts the data attribute on the field, and undefined leaves it off.
  const whole = value !== "" && [row.copied?.[key], NOT_CHOSEN[key]].includes(value) ? "" : undefined;
  if (kind === "date") return <DateField {...common} isExpiry={key === "expiry_date"} data-selects-whole={whole} />;
  // The box of a number is too narrow for the words that stand over it.
  const example = key === "pack_size" ? "e.g. 1 / 1.5" : kind === "text" ? label : undefined;
  const box = {
    ...common,
    placeholder: isOff ? "—" : example,
    disabled: isOff,
    title: isOff ? "Not used for a product sold loose" : undefined,
  };
  if (kind === "number") return <NumberField {...box} decimals={WHOLE.includes(key) ? 0 : 2} />;
  return <TextField {...box} data-selects-whole={whole} />;
}
