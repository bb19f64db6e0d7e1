import type { Database } from "better-sqlite3";
import { SALES_KEY } from "../../../shared/day/salesWindow";
import type { StoredRecord } from "../../../shared/records/common";
import { inRupees, unpack } from "./codec";
import { collections, type Entity, rowId, tables } from "./collections";
import type { History } from "./history";
import { parseOrNull } from "./jsonValues";
import { fieldSetter } from "./recordText";
import { packedMoney, type SaleReader } from "./sales";
import { statementCache } from "./statements";
import type { Entries, MediaStore } from "./types";

/** A stored row as a write finds it. */
export interface StoredRow {
  position: number;
  payload: string;
  /** The record as it reads, except for what is only worked out on reading. */
  text: string;
}

type VariantRow = [
  payload: string,
  price: number | null,
  cost: number,
  discount: number,
  stock: number | null,
  low: number,
];

const ALL = "record.source_key = ? ORDER BY record.position";
const ONE = "record.id = ?";

const VARIANTS = `
  SELECT record.payload, price_paisa, cost_paisa, discount_paisa, quantity, low_stock_limit
  FROM variants AS record LEFT JOIN prices ON prices.id = record.id LEFT JOIN stock ON stock.id = record.id`;

/** What a party owes the shop counts as negative here; the ledger alone knows it. */
const partiesWithBalance = (table: string, party: string) => `
  SELECT record.payload,
    (SELECT sum(amount_paisa) FROM ledger WHERE party_type = '${party}' AND party_id = record.id)
  FROM ${table} AS record`;

const setPrices = fieldSetter("price", "cost", "discount");
const setStock = fieldSetter("stock", "lowStockLimit");
const setBalance = fieldSetter("balance");

const JSON_SETTING = '{"isJson":true,"data":';

/** Reads the rows of the business tables as the texts that were stored under their keys. */
export function createReads(
  connection: Database,
  media: MediaStore,
  hasKey: (key: string) => boolean,
  keys: () => string[],
  sales: SaleReader,
  history: History,
) {
  const column = statementCache(connection, (statement) => statement.pluck());
  const rows = statementCache(connection, (statement) => statement.raw());

  function variants(where: string, value: string): string[] {
    const found = rows(`${VARIANTS} WHERE ${where}`).all(value) as VariantRow[];
    return found.map(([payload, price, cost, discount, stock, lowStockLimit]) => {
      const text =
        price === null ? payload : setPrices(payload, packedMoney(price), packedMoney(cost), packedMoney(discount));
      return stock === null ? text : setStock(text, JSON.stringify(stock), JSON.stringify(lowStockLimit));
    });
  }

  function parties(entity: "customers" | "suppliers", where: string, value: string): string[] {
    const party = entity === "customers" ? "customer" : "supplier";
    const found = rows(`${partiesWithBalance(entity, party)} WHERE ${where}`).all(value) as [string, number | null][];
    return found.map(([payload, owed]) => setBalance(payload, packedMoney(-(owed ?? 0))));
  }

  /** The packed texts of the matching records of any collection but the sales. */
  function records(entity: Entity, where: string, value: string): string[] {
    if (entity === "variants") return variants(where, value);
    if (entity === "customers" || entity === "suppliers") return parties(entity, where, value);
    return column(`SELECT payload FROM ${tables[entity]} AS record WHERE ${where}`).all(value) as string[];
  }

  function collection(key: string, entity: Entity, app: boolean): string {
    if (key === SALES_KEY) {
      if (app) return history.heldSales();
      return sales.list(
        key,
        column("SELECT id FROM sales WHERE source_key = ? ORDER BY position").all(key) as string[],
      );
    }
    if (key === "pos_stock_moves" && app) return history.heldMoves();
    if (key === "pos_categories") {
      const names = column("SELECT name FROM categories WHERE source_key = ? ORDER BY position").all(key);
      return JSON.stringify([...new Set(names)]);
    }
    return inRupees(`[${records(entity, ALL, key).join(",")}]`);
  }

  function setting(key: string): string | null {
    const value = column("SELECT value FROM settings WHERE source_key = ?").get(key) as string | undefined;
    if (value === undefined) return null;
    if (value.startsWith(JSON_SETTING)) return inRupees(value.slice(JSON_SETTING.length, -1));
    const { isJson, data } = unpack(value) as { isJson: boolean; data: unknown };
    return isJson ? JSON.stringify(data) : String(data);
  }

  function get(key: string, app = false): string | null {
    if (!hasKey(key)) return null;
    const entity = collections.get(key);
    return entity ? collection(key, entity, app) : setting(key);
  }

  function rowJson(key: string, id: unknown, app = false): string | null {
    const entity = collections.get(key);
    if (!entity) return null;
    const row = rowId(key, id);
    if (entity === "sales") {
      const list = sales.list(key, [row], app);
      return list === "[]" ? null : list.slice(1, -1);
    }
    const [text] = records(entity, ONE, row);
    return text === undefined ? null : inRupees(text);
  }

  /** A row of a collection by its row id, to be compared with what is written. */
  function storedRow(key: string, entity: Entity, row: string): StoredRow | undefined {
    const [found] = rows(`SELECT position, payload FROM ${tables[entity]} WHERE id = ?`).all(row) as [number, string][];
    if (!found) return undefined;
    const [position, payload] = found;
    if (entity === "sales") return { position, payload, text: sales.list(key, [row]).slice(1, -1) };
    const [text = payload] = entity === "variants" ? variants(ONE, row) : [];
    return { position, payload, text: inRupees(text) };
  }

  /** The text with its pictures inside instead of references to them. */
  function portable(text: string): string {
    if (!text.includes("pos-media://")) return text;
    const value = parseOrNull(text);
    return value === null ? media.toPortable(text) : JSON.stringify(media.toPortable(value));
  }

  return {
    get,
    rowJson,
    storedRow,

    entries(carriesPictures = false, skip: ReadonlySet<string> = new Set(), app = false): Entries {
      if (carriesPictures) media.resetPortableBudget();
      const entries: Entries = {};
      for (const key of keys()) {
        const text = skip.has(key) ? null : get(key, app);
        if (text !== null) entries[key] = carriesPictures ? portable(text) : text;
      }
      return entries;
    },

    rows(key: string, ids: readonly (string | number)[]): StoredRecord[] {
      const texts = [...new Set(ids.map(String))].map((id) => rowJson(key, id));
      return texts.filter((text) => text !== null).map((text) => JSON.parse(text) as StoredRecord);
    },
  };
}

export type Reads = ReturnType<typeof createReads>;
