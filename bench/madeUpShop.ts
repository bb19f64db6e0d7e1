/*
 * Makes shops of a given size for the benchmarks and hands out copies of them. openableCopy takes
 * a kept shop, or has it filled first: goods and customers go in as whole lists, then the sales
 * one by one with their stock moves and account rows. Every row follows from its number and from
 * NOW, without chance, so that runs can be compared and other benchmarks can name a bill or a
 * phone in advance. They also build further rows with bill and accountRow.
 */
import { createHash } from "node:crypto";
import { constants, copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { collections, rowId } from "../host/database/engine/collections";
import { createRows } from "../host/database/engine/rows";
import type { OpenedShop } from "../host/database/engine/types";
import { openShopDatabase } from "../host/database/open";
import { localDay } from "../shared/day/businessDay";
import { SALES_KEY } from "../shared/day/salesWindow";
import type { LedgerEntry } from "../shared/records/ledger";
import type { Customer } from "../shared/records/party";
import type { ProductHeader, Variant } from "../shared/records/product";
import type { CartLine, SaleOrder } from "../shared/records/sale";
import type { StockMove } from "../shared/records/stock";

/** The shop's clocks start here: its last 90 days are always the same. */
export const NOW = Date.parse("2026-03-14T18:00:00+05:00");
const DAY = 86_400_000;
/**
 * One bill every 288,000 ms, or 4.8 minutes, by day and by night.
 */
const SALES_A_DAY = 300;

/**
 * The number of variants must be even, as two belong to each product. Folders are named by the
 * sales alone, so two sizes need different numbers of sales or they would share a folder.
 */
export interface Size {
  variants: number;
  customers: number;
  sales: number;
}

export const SMALL: Size = { variants: 200, customers: 30, sales: 0 };
export const LARGE: Size = { variants: 20_000, customers: 3_000, sales: 330_000 };

/** What the made-up rows depend on: another schema, or another way of writing rows, needs a new shop. */
const SOURCES = [
  "schema/tables.ts",
  "schema/indexes.ts",
  "engine/rows.ts",
  "engine/childRows.ts",
  "engine/collections.ts",
  "engine/codec.ts",
];

/** A folder with a shop of this size, to be written to at will. The shop itself is made once and kept. */
export function openableCopy(size: Size): string {
  const kept = keptShop(size);
  const folder = join(workFolder(), `copy-${size.sales}`);
  mkdirSync(folder, { recursive: true });
  // Shares the blocks of the file where the file system can, and copies them otherwise. A second
  // call for the same size in this process overwrites the first copy with all that was written to
  // it.
  copyFileSync(join(kept, "pos.db"), join(folder, "pos.db"), constants.COPYFILE_FICLONE);
  return folder;
}

const PREFIX = "kavro-bench-";
/**
 * The process id keeps runs at the same time apart. The kept shops lie outside this folder, so
 * removeCopies leaves them alone.
 */
const workFolder = () => join(tmpdir(), `${PREFIX}run-${process.pid}`);

export const removeCopies = () => rmSync(workFolder(), { recursive: true, force: true });

function keptShop(size: Size): string {
  // The paths are relative, so the process must run in the project's root. This file is among
  // them: another price or name here leads to a new shop as well.
  const files = ["bench/madeUpShop.ts", ...SOURCES.map((file) => join("host/database", file))];
  const version = createHash("sha256");
  for (const file of files) version.update(readFileSync(file));
  const shops = join(tmpdir(), `${PREFIX}shops`);
  const name = `${size.sales}-${version.digest("hex").slice(0, 12)}`;
  const folder = join(shops, name);
  // A folder of this name is complete, for it gets the name only after it has been filled and
  // closed.
  if (existsSync(folder)) return folder;

  mkdirSync(shops, { recursive: true });
  // Shops of this size from other versions go, together with folders that a broken-off run left
  // unfinished. Those of other sizes stay.
  for (const older of readdirSync(shops)) {
    if (older.startsWith(`${size.sales}-`)) rmSync(join(shops, older), { recursive: true, force: true });
  }
  console.log(`Making up a shop with ${size.sales.toLocaleString("en")} sales.`);
  const unfinished = `${folder}.${process.pid}`;
  const database = openShopDatabase(unfinished, { clock: () => NOW });
  fill(database, size);
  database.close();
  renameSync(unfinished, folder);
  return folder;
}

/** Who signs in to the made-up shop. */
export const ADMIN = { username: "admin", password: "made-up" };

function fill(database: OpenedShop, size: Size): void {
  const connection = database.importConnection;
  // All of it stays in memory until the end.
  connection.pragma("cache_size = -4000000");
  // One transaction around everything spares a commit for each record, and a failure leaves none
  // of it behind.
  connection.transaction(() => {
    database.restoreImport(
      {
        pos_setup_complete: "true",
        biz_name: "Karachi Corner Store",
        biz_type: "grocery",
        pos_invoice_counter: String(size.sales + 1),
        pos_setup_admin: JSON.stringify({ id: "setup-admin", name: "Amina Khan", role: "admin", ...ADMIN }),
        pos_products: JSON.stringify(Array.from({ length: size.variants / 2 }, (_, index) => product(index + 1))),
        pos_variants: JSON.stringify(Array.from({ length: size.variants }, (_, index) => variant(index + 1))),
        pos_customers: JSON.stringify(Array.from({ length: size.customers }, (_, index) => customer(index + 1))),
        pos_ledger_txns: "[]",
        pos_stock_moves: "[]",
        [SALES_KEY]: "[]",
      },
      () => {},
      { auditRows: false },
    );
    addSales(database, size);
  })();
}

/** A history doesn't fit into one text, so it is written record by record, the newest at the head of its list. */
function addSales(database: OpenedShop, size: Size): void {
  const rows = createRows(database.importConnection, () => NOW);
  const positions = new Map<string, number>();
  const add = (key: string, record: { id: string }) => {
    // Each list counts down by itself: the first bill gets -1 and the last of 330,000 gets
    // -330,000. The lowest position is the head, so the bills have to be added from the oldest to
    // the newest.
    const position = (positions.get(key) ?? 0) - 1;
    positions.set(key, position);
    const entity = collections.get(key);
    if (entity) rows.insert(key, entity, { id: rowId(key, record.id), record: { ...record }, position });
  };
  for (let number = 1; number <= size.sales; number += 1) {
    // The last bill falls on NOW itself, the one before it 4.8 minutes earlier, and the first of
    // 330,000 about 1,100 days back.
    const { sale, moves, ledger } = bill(number, NOW - (size.sales - number) * (DAY / SALES_A_DAY), size);
    add(SALES_KEY, sale);
    for (const move of moves) add("pos_stock_moves", move);
    if (ledger) add("pos_ledger_txns", ledger);
  }
}

const GOODS = [
  "Basmati Rice",
  "Cooking Oil",
  "Black Tea",
  "Washing Powder",
  "Lemon Biscuits",
  "چاول باسمتی",
  "Red Lentils",
];
const BRANDS = ["Sunrise", "Meadow", "Blue Hill", "Golden Leaf"];
const CUSTOMERS = ["Ahmed Raza", "Fatima Noor", "Usman Tariq", "Zainab Bibi", "Hamza Siddiqui"];
const STAMPS = { createdAt: "2025-01-05T06:00:00.000Z", updatedAt: "2026-02-11T09:30:00.000Z" };

const pick = (list: readonly string[], number: number) => list[number % list.length] ?? "";
const nameOf = (header: number) => `${pick(BRANDS, header)} ${pick(GOODS, header)} ${header}`;
/**
 * Variants 1 and 2 belong to product 1, variants 3 and 4 to product 2.
 */
const headerOf = (variantId: number) => Math.ceil(variantId / 2);
/**
 * Between 40 and 2,439: variant 1 costs 77, and variant 100 costs 40 + 3,700 % 2,400 = 1,340.
 */
const priceOf = (variantId: number) => 40 + ((variantId * 37) % 2_400);

const product = (id: number): ProductHeader => ({
  id,
  name: nameOf(id),
  category: "Grocery",
  brand: pick(BRANDS, id),
  supplierId: null,
  taxRate: null,
  image: "",
  status: "Active",
  description: "",
  attributes: {},
  ...STAMPS,
});

/**
 * The sku, barcode, price and cost are worked out as in cartLine, so that the lines of a bill
 * match the goods. A change here has to be made there too.
 */
const variant = (id: number): Variant => ({
  id,
  productId: headerOf(id),
  sku: `SKU-${id}`,
  barcode: String(8_964_000_000_000 + id),
  price: priceOf(id),
  cost: priceOf(id) * 0.85,
  discount: 0,
  stock: 500,
  lowStockLimit: 10,
  attributes: { size: id % 2 ? "500 g" : "1 kg" },
  ...STAMPS,
});

const customer = (id: number): Customer => ({
  id,
  name: `${pick(CUSTOMERS, id)} ${id}`,
  phone: `0300${String(id).padStart(7, "0")}`,
  customerCode: `C-${id}`,
  address: "Shahrah-e-Faisal, Karachi",
  status: "Active",
  creditLimit: 0,
  ...STAMPS,
});

/** Sold once, three years ago in a shop of full size. */
export const BILL_OF_OLD_PHONE = "INV-0001001";
export const OLD_IMEI = "356938035643809";
/**
 * Laid over the first line of one bill. The productId, price and quantity stay those of the
 * variant that was there.
 */
const OLD_PHONE = { name: "Galaxy A15", sku: OLD_IMEI, barcode: OLD_IMEI };

/** One sale of three lines with all that is stored with it; every tenth goes to a customer's account. */
export function bill(number: number, time: number, size: Size) {
  const id = `INV-${String(number).padStart(7, "0")}`;
  const at = new Date(time).toISOString();
  // The two factors scatter the lines over the goods, and the 1 keeps the ids from 1 to
  // size.variants. With 20,000 variants, bill 1 gets 112,648 % 20,000 + 1 = 12,649 on its first
  // line, then 17,378 and 2,107.
  const items = [1, 2, 3].map((line) => cartLine(id, line, 1 + ((number * 7_919 + line * 104_729) % size.variants)));
  if (id === BILL_OF_OLD_PHONE) Object.assign(items[0] ?? {}, OLD_PHONE);
  const total = items.reduce((sum, { price, quantity }) => sum + price * quantity, 0);
  const onAccount = number % 10 === 0;
  // With 3,000 customers, bill 10 goes to customer 2 and bill 30,000 to customer 1. For a number
  // that isn't a multiple of ten this is a fraction, but then nothing uses it.
  const customerId = String(1 + ((number / 10) % size.customers));
  const sale: SaleOrder = {
    id,
    cashier: "Sana Malik",
    items,
    subtotal: total,
    discount: 0,
    tax: 0,
    total,
    paymentMethod: onAccount ? "Credit" : "Cash",
    payments: { cash: onAccount ? 0 : total, card: 0, bank: 0, easypaisa: 0 },
    time: at,
    businessDate: localDay(time),
    status: "completed",
    ...(onAccount && {
      customerId,
      customerName: `${pick(CUSTOMERS, number / 10)} ${customerId}`,
      khata: { previous: 0, paid: 0, onKhata: total, balance: total },
    }),
  };
  // Goods leave the shop, so the quantity is negative. The index keeps the ids of one bill's moves
  // apart.
  const moves = items.map(
    ({ productId, quantity }, index): StockMove => ({
      id: `SM-${id}-${index}`,
      date: localDay(time),
      productId: Number(productId),
      type: "sale",
      qty: -quantity,
      reason: id,
      note: "",
      user: "Sana Malik",
      documentId: id,
      createdAt: at,
      updatedAt: at,
    }),
  );
  return { sale, moves, ledger: onAccount ? accountRow(sale, customerId) : undefined };
}

/**
 * Quantities run from 1 to 3 by the id: variant 7 is sold by 1 + 7 % 3 = 2.
 */
const cartLine = (sale: string, line: number, variantId: number): CartLine => ({
  cartId: `${sale}-${line}`,
  productId: variantId,
  name: nameOf(headerOf(variantId)),
  sku: `SKU-${variantId}`,
  barcode: String(8_964_000_000_000 + variantId),
  brand: pick(BRANDS, headerOf(variantId)),
  category: "Grocery",
  unit: "pcs",
  quantity: 1 + (variantId % 3),
  price: priceOf(variantId),
  originalPrice: priceOf(variantId),
  discount: 0,
  cost: priceOf(variantId) * 0.85,
  lineNo: line,
});

/**
 * The customer is given apart from the sale, so that a caller can book it to another account than
 * the bill names, as the long account of customer 1 needs. The whole total is owed, with nothing
 * paid yet.
 */
export const accountRow = (sale: SaleOrder, customerId: string): LedgerEntry => ({
  id: `LT-${sale.id}`,
  documentId: sale.id,
  party: "customer",
  partyId: customerId,
  date: localDay(Date.parse(sale.time)),
  type: "sale",
  refNo: sale.id,
  description: "Credit sale",
  debit: sale.total,
  credit: 0,
});
