/*
 * Recognises a Candela source by its table names and fills in what its rows hold only as codes.
 * Preparation reads the lookup tables and the purchased lines into maps, one table after another,
 * and returns an enrich function that closes over them. Enriching then needs no further reading:
 * sizes, colours and account heads are swapped for their names, and a purchase gets its lines,
 * total quantity and a display name.
 */
import { decimalMoney, type MoneyValue } from "../../../../shared/money/money";
import type { StoredRecord } from "../../../../shared/records/common";
import { Refusal } from "../../../../shared/refusal";
import type { ImportSource } from "../../sources/importSource";
import type { ImportOptions } from "../importOptions";
import type { Fields, ImportProfile, Preparation, RowContext } from "../importProfile";
import { numeric } from "../mapping/normalize";
import { readTable } from "../sourceColumns";
import { candelaMappings } from "./candelaMappings";

/**
 * Written in lower case because the score lowers a source's table names before comparing.
 */
const SIGNS = ["tbldefproducts", "tblproductitem", "tblsaleslineitems"];

/** How well a source fits Candela, from 0 to 1. */
export function candelaScore({ tables }: ImportSource): number {
  const names = new Set(tables.map(({ name }) => name.toLowerCase()));
  // Two of the three tables present give 2/3.
  return SIGNS.filter((name) => names.has(name)).length / SIGNS.length;
}

export const candelaProfile: ImportProfile = {
  id: "candela",
  label: "Candela Retail POS",
  mappings: candelaMappings,
  prepare,
};

/** Candela keeps sizes, colours, account heads and what was on an invoice in tables of their own. */
async function prepare(source: ImportSource, options: ImportOptions): Promise<Preparation> {
  // Each call reads one whole table into a map from id to name.
  const names = (table: string, id: string) => readNames(source, table, id, options);
  const sizes = await names("tblDefSizes", "size_id");
  const colours = await names("tblDefCombinitions", "combinition_id");
  const heads = await names("tblDefAccountHeads", "account_id");
  const bought = await readBoughtLines(source, options);

  return {
    enrich(entity, fields, resolve) {
      // An id that the list lacks stays as it is, so the code survives where no name is known.
      // Keys are strings, so a numeric 3 finds the entry "3".
      const named = (list: ReadonlyMap<string, string>, value: unknown) => list.get(String(value)) ?? value;
      switch (entity) {
        case "variant":
          return { ...fields, size: named(sizes, fields.size), color: named(colours, fields.color) };
        case "cashTxn":
          return { ...fields, head: named(heads, fields.head) };
        case "purchase":
          return withLines(fields, bought.get(String(fields.batchNo)) ?? [], resolve);
        default:
          return fields;
      }
    },
  };
}

async function readNames(source: ImportSource, table: string, id: string, { checkCancelled }: ImportOptions) {
  const names = new Map<string, string>();
  for await (const read of readTable(source, table, checkCancelled)) {
    // A missing name is stored as an empty string, which then replaces the id, since the fallback
    // in enrich acts only on ids that are not in the map.
    names.set(String(read(id)), String(read("field_name") ?? ""));
  }
  return names;
}

interface BoughtLine {
  id: unknown;
  item: unknown;
  quantity: unknown;
  price: unknown;
}

/** What the branch has bought, by the number of the delivery. */
async function readBoughtLines(source: ImportSource, options: ImportOptions): Promise<Map<string, BoughtLine[]>> {
  const lines = new Map<string, BoughtLine[]>();
  // The lines serve purchases alone, so the table is not read unless supplier invoices were
  // selected.
  if (!options.selected.includes("tblSupplierInvoice")) return lines;
  for await (const read of readTable(source, "tblProductionInventory", options.checkCancelled)) {
    if (String(read("shop_id")) !== options.shopId || read("batch_type") !== "Purchase") continue;
    // The key must be text, as enrich looks it up with the purchase's batchNo turned into text.
    const batch = String(read("Batch_No"));
    const line = {
      id: read("production_inventory_id"),
      item: read("Product_Item_ID"),
      quantity: read("transfer_quantity"),
      price: read("price"),
    };
    const others = lines.get(batch);
    if (others) others.push(line);
    else lines.set(batch, [line]);
  }
  return lines;
}

function withLines(purchase: Fields, lines: readonly BoughtLine[], resolve: RowContext["resolve"]): Fields {
  const items = lines.map(({ id, item, quantity, price }): StoredRecord => {
    const variant = resolve("tblProductItem", item);
    // One unresolved variant refuses the whole purchase, not just its line, so no purchase comes
    // out with part of its goods.
    if (!variant) throw new Refusal("Purchase line variant has not been imported");
    return {
      externalId: `candela:tblProductionInventory:${id}`,
      variantId: variant.id,
      productId: variant.productId,
      sku: variant.sku,
      qty: numeric(quantity),
      purchasePrice: decimalMoney(price as MoneyValue),
    };
  });
  // Three lines on invoice 12 give "Invoice 12: 3 product lines"; with no lines it is just
  // "Invoice 12" and the quantity is 0.
  const count = items.length > 0 ? `: ${items.length} product lines` : "";
  return {
    ...purchase,
    items,
    qty: items.reduce((sum, { qty }) => sum + Number(qty), 0),
    productName: `Invoice ${purchase.invoice ?? ""}${count}`.trim(),
  };
}
