/*
 * Draws a small table of example goods from a list, each heading naming the file columns its
 * values were taken from. ExampleTable builds the columns from the mapping, and Price fills the
 * cell for the selling price. It keeps no state, so a changed mapping or changed goods show at
 * once.
 */
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import type { ExampleGoods } from "../../../shared/catalogue/import/exampleGoods";
import { type ColumnMapping, columnFor } from "../../../shared/import/matchColumns";
import { formatQty } from "../../../shared/money/quantities";
import { itemTitle } from "../../catalogue";
import { rupees } from "../../core/text/rupees";
import { type Column, LongText, Table } from "../../kit";

interface Props {
  goods: ExampleGoods;
  mapping: ColumnMapping;
}

/** A few goods of a list as the till will have them: nothing shows sooner what a column was taken for. */
export function ExampleTable({ goods: { items, areNew }, mapping }: Props) {
  if (items.length === 0) return null;
  const column = (
    title: string,
    fields: readonly string[],
    cell: Column<CatalogueItem>["cell"],
    width?: string,
  ): Column<CatalogueItem> => {
    // Fields without a column fall out before joining. With price mapped to "MRP" and discount to
    // "Off" the heading reads "MRP − Off", with price alone just "MRP", and with neither a dash.
    const names = fields.flatMap((field) => columnFor(mapping, field) ?? []).join(" − ");
    const head = (
      <>
        {title}
        <span title={names} dir="auto" className="line-clamp-2 text-left font-normal whitespace-normal">
          {names || "—"}
        </span>
      </>
    );
    return { key: title, title, head, cell, width };
  };
  // Zero prices, costs and stocks show as a dash. When the goods are not new, the stock heading
  // names no file column, though the cell still shows the stock the item has.
  const columns = [
    column("Name", ["name"], (item) => <LongText>{itemTitle(item)}</LongText>),
    column("Sells for", ["price", "discount"], (item) => (item.price > 0 ? <Price item={item} /> : "—"), "11rem"),
    column("Costs", ["cost"], ({ cost }) => (cost > 0 ? rupees(cost) : "—"), "9rem"),
    column(
      "In stock",
      areNew ? ["stock"] : [],
      ({ stock, unit, loose }) => (stock ? formatQty(stock, unit, loose) : "—"),
      "9rem",
    ),
    column("Barcode", ["sku"], ({ barcode }) => barcode || "—", "11rem"),
  ];
  return (
    <section className="mt-3">
      <h3 className="mb-1.5 font-strong">{`New ${areNew ? "products" : "prices"}, as they will be in the shop`}</h3>
      <Table label="Examples" columns={columns} rows={items} rowKey={({ id }) => id} />
    </section>
  );
}

/** What a whole pack comes to tells at once whether the price of a strip was taken for that of a tablet. */
function Price({ item: { price, discount, loose, unit, cartonQty, packName } }: { item: CatalogueItem }) {
  // Both amounts are after the discount. A price of 12 less 2 with 10 in a pack gives 10 for one
  // and 100 for the pack.
  return (
    <>
      {rupees(price - discount) + (loose && unit ? ` per ${unit.toLowerCase()}` : "")}
      {cartonQty && (
        <span className="block text-muted">
          {`${rupees((price - discount) * cartonQty)} for a ${packName} of ${cartonQty}`}
        </span>
      )}
    </>
  );
}
