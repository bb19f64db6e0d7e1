/*
 * Draws the table of a product's variants with the tools around it, and keeps the cursor in a
 * sensible place when rows come and go. The rows themselves belong to the form's state: each
 * change goes out through the edits or callbacks given, and comes back as new rows. What the rows
 * share is gathered in one memoized object, so that typing in one row needn't draw the others.
 * Where the cursor has to move into a changed table, the change is flushed first, because the
 * fields are looked up in the document.
 */
import { Barcode, Plus } from "lucide-react";
import { useEffect, useMemo, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { type BusinessType, isFieldRequired, isFieldShown } from "../../../../shared/catalogue/businessTypes";
import { howMany } from "../../../core/text/format";
import { Badge, Button, Card, classes } from "../../../kit";
import { useAttributes } from "../../provider/attributes";
import type { FormProblem, TypedProduct } from "../formTypes";
import { isSoldLoose, productValues } from "../looseSale";
import { useSteadyCallback } from "../useSteadyCallback";
import type { FormEdits } from "../useTypedProduct";
import { ApplyToAll } from "./ApplyToAll";
import { SerialPaste } from "./SerialPaste";
import { focusCell, pressTableKey } from "./tableKeys";
import { VariantOptionAdders } from "./VariantOptionAdders";
import { type RowLook, VariantTableRow } from "./VariantTableRow";
import { useVariantColumns } from "./variantColumns";

interface Props {
  type: BusinessType;
  typed: TypedProduct;
  /**
   * Decides between "Opening Stock" and "Stock" as the column's title, and which hints stand below
   * the table.
   */
  isNew: boolean;
  /** A purchase brings the stock. */
  isPurchased: boolean;
  /** Whether the role may add variants. */
  canAdd: boolean;
  /**
   * Its rows are keys: every row named there shows the same message.
   */
  problem?: FormProblem;
  edits: FormEdits;
  onRemoveRow(key: string): void;
  onFillBarcodes(): void;
}

/** The variants of the product: a row for each, and the tools that make and fill many of them. */
export function VariantCard(props: Props) {
  const { type, typed, isNew, isPurchased, canAdd, problem, edits, onRemoveRow, onFillBarcodes } = props;
  const { rows, header } = typed;
  const table = useRef<HTMLTableElement>(null);
  const isLoose = isSoldLoose(type, typed.extra);
  // Asks the type of business and not the columns now shown, so the serial tools don't come and go
  // with what is typed.
  const hasSerials = type.variantAttributes.some(({ key }) => key === "serial_imei");
  const choiceFields = type.variantAttributes.filter(({ kind }) => kind === "select");
  const [look, addChoice] = useRowLook(type, typed, isNew, isPurchased);
  const { area, isStacked, style } = useVariantColumns(look.fields);

  // It may have been typed before the purchase led here.
  const hasStock = isPurchased && rows.some(({ stock }) => Number(stock) !== 0);
  // Ends by itself: once each row holds "0", hasStock is false and the next run does nothing. An
  // empty stock counts as 0 and doesn't set it off, but is overwritten too when another row has
  // stock. As an edit, it also marks the form as changed and settles its message.
  useEffect(() => {
    if (hasStock) edits.patchRows(() => ({ stock: "0" }));
  }, [hasStock, edits]);

  // Read from the document at each call, since a list kept from before a flush would lack the new
  // row or still hold the removed one. Warning lines don't carry the attribute and aren't counted.
  const drawnRows = () => [...(table.current?.querySelectorAll("[data-variant-row]") ?? [])];

  // The table's keys lead here as well as the button, so hiding the button for loose goods isn't
  // enough and the check stands here.
  const addRow = (column?: string) => {
    if (!canAdd || isLoose) return;
    // Without the flush the copy would not be in the document yet, and the last row found would be
    // the one it was copied from.
    flushSync(edits.copyRow);
    // A column is passed on only if it is one of the attributes shown. From "price", or from the
    // button, which names none, null goes instead.
    focusCell(drawnRows().at(-1), look.fields.some(({ key }) => key === column) ? column : null);
  };
  // The keyboard goes on in the row that has taken the place of the removed one.
  const removeRow = useSteadyCallback((key: string) => {
    // Looked up before the removal, while the row still has a place.
    const place = rows.findIndex((row) => row.key === key);
    flushSync(() => onRemoveRow(key));
    const left = drawnRows();
    // The rows of this drawing still count the removed one, so fewer drawn rows mean that it has
    // really gone; otherwise the cursor stays put. Of 3 rows the last has place 2: 2 are left, and
    // min(2, 1) leads to the new last row.
    if (left.length < rows.length) focusCell(left[Math.min(place, left.length - 1)]);
  });
  const addSerials = (serials: readonly string[], isLeft: boolean) => {
    if (!canAdd) return;
    flushSync(() => edits.addSerials(serials));
    // Whoever left the panel has put the cursor elsewhere already, and it must not be pulled back
    // into the table.
    if (isLeft) return;
    const fields = table.current?.querySelectorAll<HTMLInputElement>('[name="serial_imei"]') ?? [];
    // The first empty serial field is the next to fill. If all are filled the first one is taken,
    // and if the column isn't shown nothing happens.
    ([...fields].find((field) => !field.value) ?? fields[0])?.focus();
  };

  const help = isLoose
    ? `Sold loose: ${rows.length > 1 ? "a row for each batch" : "one row"}. Price and stock are per ${header.unit || "unit"}; the counter asks for the weight or the amount.`
    : type.formHelp.rows || "Each row has its own barcode, price and stock.";
  return (
    <Card title={type.formHelp.rowsTitle || "Product Variants"} subtitle={help}>
      <div className="grid gap-2.5">
        {choiceFields.length > 0 && (
          <VariantOptionAdders fields={choiceFields} choices={look.choices} onAddChoice={addChoice} />
        )}
        {rows.length > 1 && <ApplyToAll onApply={edits.patchRows} />}
        <div ref={area} className="min-w-0">
          <table
            ref={table}
            aria-label="Variants"
            className={classes("variant-table", isStacked && "is-stacked")}
            style={style}
            onKeyDown={(event) => pressTableKey(event, addRow)}
          >
            {!isStacked && <VariantTableHead look={look} />}
            <tbody>
              {rows.map((row, index) => (
                <VariantTableRow
                  key={row.key}
                  row={row}
                  place={index + 1}
                  isOnly={rows.length === 1}
                  warning={problem?.rows?.includes(row.key) ? problem.message : undefined}
                  look={look}
                  isStacked={isStacked}
                  edits={edits}
                  onRemove={removeRow}
                />
              ))}
            </tbody>
          </table>
        </div>
        <div className="flex flex-wrap items-center gap-2">
          {!isLoose && (
            <Button size="sm" icon={Plus} shortcut="Ctrl+Enter" onClick={() => addRow()}>
              Add Variant
            </Button>
          )}
          {hasSerials && !isPurchased && <SerialPaste onAdd={addSerials} />}
          <Button size="sm" icon={Barcode} onClick={onFillBarcodes}>
            Fill missing barcodes
          </Button>
          <span className="ml-auto">
            <Badge>{`${howMany(rows.length, "variant")}${isNew ? " generated" : ""}`}</Badge>
          </span>
        </div>
        <p className="text-sm text-muted">
          {isPurchased ? (
            <strong className="text-warn">The purchase brings the stock of these goods: it stays 0 here.</strong>
          ) : (
            `"Opening Stock" is what you already have on hand — it's logged as its own movement. To receive more later with a supplier and cost recorded, use Purchases instead.`
          )}
          {hasSerials &&
            " For that, save the first IMEI / serial here with stock 0, and scan all of them in Purchases, this one too."}
          {!isNew && " The stock of saved goods is corrected in Inventory, under Actions → Stock Adjustment."}
        </p>
      </div>
    </Card>
  );
}

/** What the rows have in common; it stays the same object while they need not be drawn anew. */
function useRowLook(
  type: BusinessType,
  typed: TypedProduct,
  isNew: boolean,
  isPurchased: boolean,
): [RowLook, (key: string, name: string) => void] {
  const { sizes, colors } = useAttributes();
  // Choices made up for this form, by attribute. They are held here alone, so they are gone when
  // the card is.
  const [added, setAdded] = useState<Readonly<Record<string, readonly string[]>>>({});
  const { variantAttributes } = type;
  const isLoose = isSoldLoose(type, typed.extra);
  const values = productValues(typed);
  const shown = variantAttributes.filter((field) => isFieldShown(field, values)).map(({ key }) => key);
  const required = variantAttributes.filter((field) => isFieldRequired(field, values)).map(({ key }) => key);
  // The lists are new arrays at every drawing, which would defeat the memo below; joined to text
  // they compare by content. A key must therefore hold no comma.
  const [shownKeys, requiredKeys] = [shown.join(), required.join()];
  // Where packs are opened, the price of a strip is easily taken for that of a tablet. A grocer's unit is the size of a pack.
  const isPerUnit = isLoose || (!type.looseChoice && Boolean(typed.extra.carton_qty));
  // Loose goods with the unit "kg" get "Price per kg"; without a unit the plain title stays.
  const priceTitle = isPerUnit && typed.header.unit ? `Price per ${typed.header.unit}` : "Selling Price";

  // The rows are memoized and compare this object by identity. Anything new that is read inside
  // has to join the dependencies, or the rows go on showing the old value.
  const look = useMemo<RowLook>(() => {
    const keys = shownKeys.split(",");
    const fields = variantAttributes.filter(({ key }) => keys.includes(key));
    const lists: Readonly<Record<string, readonly string[]>> = {
      size: ["No Size", ...sizes],
      color: ["No Color", ...colors.map(({ name }) => name)],
    };
    // Sizes and colours come from the shared lists alone; other attributes offer their own options
    // followed by those added here. The set drops duplicates, which would otherwise give two
    // options the same React key.
    const choices = fields
      .filter(({ kind }) => kind === "select")
      .map(({ key, options = [] }) => [key, [...new Set(lists[key] ?? [...options, ...(added[key] ?? [])])]] as const);
    return {
      fields,
      required: requiredKeys.split(","),
      titles: { ...TITLES, price: priceTitle, stock: isNew ? "Opening Stock" : "Stock" },
      choices: new Map(choices),
      colors,
      isLoose,
      isPurchased,
    };
  }, [variantAttributes, shownKeys, requiredKeys, priceTitle, sizes, colors, added, isLoose, isNew, isPurchased]);
  // Builds on the latest known state, so that two choices added in quick succession are both kept.
  return [look, (key, name) => setAdded((known) => ({ ...known, [key]: [...(known[key] ?? []), name] }))];
}

/**
 * The titles that never vary; useRowLook adds those of price and stock.
 */
const TITLES = { barcode: "Barcode", cost: "Cost", discount: "Discount / Unit", lowStock: "Low Stock" };

/**
 * The order of these columns has to match the cells in VariantTableRow, which are written out
 * separately.
 */
function VariantTableHead({ look: { fields, required, titles } }: { look: RowLook }) {
  return (
    <thead>
      <tr>
        {fields.map(({ key, label, requiredWhen }) => {
          // Seen only while the attribute isn't required: it then names the values that would make
          // it so, instead of "Optional".
          const reason = requiredWhen && `Required for ${requiredWhen.values.join(", ")}`;
          return (
            <th key={key} scope="col">
              {required.includes(key) ? `${label} *` : label}
              <small>{required.includes(key) ? "Required" : (reason ?? "Optional")}</small>
            </th>
          );
        })}
        <th scope="col">{titles.barcode}</th>
        <th scope="col">{titles.cost}</th>
        <th scope="col">{titles.price}</th>
        <th scope="col">{titles.discount}</th>
        <th
          scope="col"
          title="The quantity you already have. Recorded as an Opening Stock movement — use Purchases to receive more with supplier & cost tracking."
        >
          {titles.stock}
        </th>
        <th scope="col">{titles.lowStock}</th>
        <th aria-label="Remove" />
      </tr>
    </thead>
  );
}
