/*
 * Builds the table mappings of one FoxPro source from the tables and columns it really has. Small
 * builders go through a shared helper that drops absent columns, and a table that was not found
 * adds no mapping. The transforms close over the lookups and account functions of the shop, which
 * must therefore be read beforehand. One source table can feed several entities: items give
 * products and variants, accounts give parties and opening balances, and invoice lines give sales
 * and purchases. References and requirements tie these together by table name or mapping id.
 */
import type { ImportEntity } from "../../../../shared/import/importProtocol";
import { fromPaisa } from "../../../../shared/money/money";
import type { LedgerParty } from "../../../../shared/records/ledger";
import { Refusal } from "../../../../shared/refusal";
import type { ImportSource, SourceTable } from "../../sources/importSource";
import type { Fields, ReadColumn, RowContext, TableMapping } from "../importProfile";
import { numeric } from "../mapping/normalize";
import { isPresent } from "../sourceColumns";
import { dayOf, lineFields, saleFields } from "./foxproSales";
import { type FoxproShop, purchaseNumber } from "./foxproShop";
import { hasColumn } from "./foxproTables";

/** The mappings for the tables that a source has, in the order in which the screen offers them. */
export function foxproMappings(source: ImportSource, shop: FoxproShop): TableMapping[] {
  const { salesmen, bookers, ranges, products, accounts, sales, lines } = shop.tables;
  const stock = source.tables.find(({ name }) => name === "STOCK");
  // STOCK may be the very table found for the lines. The set then keeps it once, so its purchases
  // are not offered twice under the same id.
  const bought = [...new Set([stock, lines])].filter((table) => table !== undefined);
  return [
    ...(salesmen ? [employees(salesmen, "SMAN", "SNAME", "Salesman")] : []),
    ...(bookers ? [employees(bookers, "BMAN", "BNAME", "Booker")] : []),
    ...(ranges ? [categories(ranges)] : []),
    ...(products ? goods(products, ranges) : []),
    ...(accounts ? parties(shop, accounts, "customer") : []),
    ...(accounts ? parties(shop, accounts, "supplier") : []),
    ...(sales ? [saleHeads(shop, sales)] : []),
    ...(lines ? [saleLines(shop, lines)] : []),
    ...bought.map((table) => purchases(shop, table)),
  ];
}

/** Takes only the columns that the table has. Without an id of its own it is named by table and entity. */
function mappingOf(
  table: SourceTable,
  targetEntity: ImportEntity,
  idColumn: string,
  columns: Record<string, string>,
  more: Partial<TableMapping> = {},
): TableMapping {
  // A dropped column leaves its field out of the mapping, so transforms have to cope with fields
  // that are missing.
  const present = Object.entries(columns).filter(([, column]) => hasColumn(table, column));
  return {
    id: `${table.name}:${targetEntity}`,
    sourceTable: table.name,
    targetEntity,
    idColumn,
    columns: Object.fromEntries(present),
    ...more,
  };
}

/**
 * The Urdu name is looked for in the column with a U added, so SNAME goes with SNAMEU; if the
 * table has no such column, the field is dropped.
 */
const employees = (table: SourceTable, code: string, name: string, designation: string) =>
  mappingOf(
    table,
    "employee",
    code,
    { name, nameUrdu: `${name}U` },
    {
      required: ["name"],
      // Nothing but the code and names comes from the source; the note tells the shop that the
      // other details still have to be filled in.
      transform: (fields) => ({
        ...fields,
        designation,
        notes: "Imported legacy lookup; review employment and salary details before activating",
      }),
    },
  );

const categories = (ranges: SourceTable) =>
  mappingOf(ranges, "category", "RNCODE", { name: "RNNAME", nameUrdu: "RNNAMEU" }, { required: ["name"] });

/**
 * One row gives both a product and its single variant. Both use FCODE as id, and the variant finds
 * its product through that same code. The category is tied to the ranges only if that table
 * exists, and it may stay unresolved.
 */
function goods(products: SourceTable, ranges: SourceTable | undefined): TableMapping[] {
  return [
    mappingOf(
      products,
      "product",
      "FCODE",
      { name: "FNAME", nameUrdu: "FNAMEU", unit: "UNIT", category: "RNCODE", taxRate: "STAX" },
      {
        required: ["name"],
        ...(ranges && { references: { category: ranges.name } }),
        optionalReferences: ["category"],
      },
    ),
    mappingOf(
      products,
      "variant",
      "FCODE",
      { productId: "FCODE", sku: "FCODE", barcode: "FCODE", price: "RATE", cost: "PRATE", stock: "STOCK" },
      { required: ["productId"], references: { productId: products.name } },
    ),
  ];
}

/** The customers or the suppliers among the accounts, and how each account stood. */
function parties(shop: FoxproShop, table: SourceTable, party: LedgerParty): TableMapping[] {
  const { accounts, salesmen, areas, today } = shop;
  const isParty = party === "customer" ? accounts.isCustomer : accounts.isSupplier;
  const people = mappingOf(
    table,
    party,
    "ACODE",
    { name: "DESC", nameUrdu: "DESCU", phone: "PHNO", contactPerson: "CPERSON", creditLimit: "CLIM" },
    {
      required: ["name"],
      filter: isParty,
      // Empty address parts are left out before joining, so "Main Bazar" and "Lahore" give "Main
      // Bazar Lahore" and a lone part gets no stray space. A code without a name in the lookup
      // gives an empty string.
      transform: (fields, { read }) => ({
        ...fields,
        ...(fields.creditLimit != null && { creditLimit: numeric(fields.creditLimit) }),
        address: [read("ADDR1"), read("ADDR2")].filter(isPresent).join(" "),
        salesman: salesmen.get(String(read("SMAN"))) ?? "",
        area: areas.get(String(read("AREA"))) ?? "",
      }),
    },
  );
  const opening = (fields: Fields, { read, resolve }: RowContext): Fields => {
    // The party is passed along because one account table feeds customers, suppliers and ledger
    // entries under the same ACODE.
    const record = resolve(table.name, read("ACODE"), party);
    if (!record) throw new Refusal(`${party} opening balance not selected or party missing`);
    // Balances are debits less credits. For a supplier the sign is turned: -800 in the old books,
    // a credit, becomes an amount of 800 owed to them.
    const balance = accounts.balance(read);
    return {
      ...fields,
      party,
      partyId: record.id,
      amount: fromPaisa(party === "supplier" ? -balance : balance),
      opening: true,
      date: dayOf(read("OBDATE")) ?? dayOf(table.fileDate) ?? today,
      description: "Opening balance from FoxPro ledger",
      refNo: "foxpro-opening",
    };
  };
  const label = party === "customer" ? "Customer opening balances" : "Supplier opening balances";
  // The people come first and the opening balances require them, since an entry needs the id of
  // its party. Both parties' openings go from the same table to the ledger, so they need ids of
  // their own; the default id would be the same for both.
  return [
    people,
    mappingOf(
      table,
      "ledger",
      "ACODE",
      {},
      {
        id: `${table.name}:opening:${party}`,
        label,
        requires: [`${table.name}:${party}`],
        // An account that stands at zero gets no opening entry.
        filter: (read) => isParty(read) && accounts.balance(read) !== 0,
        transform: opening,
      },
    ),
  ];
}

function saleHeads(
  { tables, accounts, salesmen, bookers, areas, today }: FoxproShop,
  sales: SourceTable,
): TableMapping {
  // This day is used for sales without a readable date: the file's own day, else today.
  const fileDay = dayOf(sales.fileDate) ?? today;
  return mappingOf(
    sales,
    "sale",
    "INV_NO",
    {
      invoiceNo: "INV_NO",
      total: "N_AMT",
      discount: "TOTDI",
      tax: "S_AMT",
      customerId: "ACODE",
      customerName: "PARTY",
      paidAmount: "RECV",
      balanceDue: "BALAM",
    },
    {
      required: ["total"],
      ...(tables.accounts && { references: { customerId: tables.accounts.name } }),
      optionalReferences: ["customerId"],
      // The cash check takes the raw ACODE from the row, as the mapped customerId may have been
      // left unresolved or changed.
      transform: (fields, context) => ({
        ...saleFields(fields, context, accounts.isCash(context.read("ACODE")), fileDay),
        salesman: salesmen.get(String(context.read("SMAN"))) ?? "",
        booker: bookers.get(String(context.read("BMAN"))) ?? "",
        area: areas.get(String(context.read("AREA"))) ?? "",
      }),
    },
  );
}

/** Sales and purchases lie in one table, told apart by a mark. */
const isMarked = (mark: string) => (read: ReadColumn) =>
  String(read("SLPU") ?? "")
    .trim()
    .toUpperCase() === mark;

/**
 * An invoice number repeats over its lines, so a line is identified by SRNO as well, or by item
 * code where that column is absent. The filter for sales is set only if the table has SLPU;
 * without it all lines count as sales. Missing sale headers block the mapping with a reason
 * instead of hiding it.
 */
function saleLines({ tables }: FoxproShop, lines: SourceTable): TableMapping {
  const { sales, products } = tables;
  return mappingOf(
    lines,
    "saleLine",
    "INV_NO",
    { saleId: "INV_NO", variantId: "FCODE", price: "RATE", quantity: "QTY", tax: "SAMT" },
    {
      identityColumns: ["INV_NO", hasColumn(lines, "SRNO") ? "SRNO" : "FCODE"],
      required: ["saleId", "variantId", "price", "quantity"],
      ...(hasColumn(lines, "SLPU") && { filter: isMarked("SL") }),
      references: { saleId: sales?.name ?? "", variantId: products?.name ?? "" },
      ...(!sales && { blockedReason: "Sale headers absent; lines kept as raw data" }),
      transform: lineFields,
    },
  );
}

function purchases({ tables, purchaseHeads }: FoxproShop, table: SourceTable): TableMapping {
  const products = tables.products?.name ?? "";
  // The header, if found, supplies the supplier and the invoice number: SINV first, then INVNO.
  // The line's own INV_NO serves only where there is no header. In a source where delivery 7 has
  // the header V1 and KT-55, the purchase gets V1's supplier and invoice "KT-55".
  const transform = (fields: Fields, { read, resolve }: RowContext): Fields => {
    const head = purchaseHeads.get(purchaseNumber(read));
    // Stays undefined without a header or an accounts table. A purchase with a header then gets a
    // null supplierId, while one without a header gets no supplierId from here.
    const supplier = head && tables.accounts && resolve(tables.accounts.name, head.read("ACODE"), "supplier");
    return {
      ...fields,
      ...(head && {
        legacy: { ...(fields.legacy as Fields), header: { sourceTable: "NPUR", columns: head.columns } },
        supplierId: supplier?.id ?? null,
      }),
      productName: String(resolve(products, read("FCODE"), "product")?.name ?? ""),
      sku: String(read("FCODE") ?? ""),
      invoice: String((head ? (head.read("SINV") ?? head.read("INVNO")) : read("INV_NO")) ?? ""),
    };
  };
  // Marked "PU" lines alone pass, so a table shared with sales gives each line to one side.
  return mappingOf(
    table,
    "purchase",
    "INV_NO",
    { productId: "FCODE", qty: "QTY", purchasePrice: "RATE", total: "AMT", date: "DATE", invoice: "INV_NO" },
    {
      identityColumns: ["INV_NO", "SRNO"],
      filter: isMarked("PU"),
      references: { productId: products },
      transform,
    },
  );
}
