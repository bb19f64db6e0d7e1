import { validBusinessDate } from "../day/businessDay";
import type { RecordModule } from "./modules";
import { readNumber } from "./numberText";

/** What a row says, by the keys of its module's fields, trimmed. */
export type RowValues = Readonly<Record<string, string | undefined>>;

/** Quantities are kept in whole thousandths. */
const HIGHEST = Number.MAX_SAFE_INTEGER / 1000;

/** What no row can do without. */
const MAIN_FIELD: Readonly<Record<RecordModule, string>> = {
  Customers: "name",
  Suppliers: "name",
  Sales: "total",
  Purchases: "total",
  Stock: "quantity",
  Ledger: "amount",
  "Cash Book": "amount",
};

const NUMBER_FIELDS: Readonly<Record<RecordModule, readonly string[]>> = {
  Customers: ["balance"],
  Suppliers: ["balance"],
  Sales: ["total", "subtotal", "tax"],
  Purchases: ["total"],
  Stock: ["quantity", "price"],
  Ledger: ["amount", "balance"],
  "Cash Book": ["amount", "balance"],
};

/** The first thing that is wrong with a row of anything but products; empty when it is a good one. */
export function tabularRowIssue(module: RecordModule, values: RowValues): string {
  if (!values[MAIN_FIELD[module]]) return `${MAIN_FIELD[module]} is required.`;
  for (const field of NUMBER_FIELDS[module]) {
    const number = readNumber(values[field]);
    const mayBeNegative = field === "balance";
    if (Math.abs(number) <= HIGHEST && (mayBeNegative || number >= 0)) continue;
    return `${field} must be a valid ${mayBeNegative ? "" : "non-negative "}number within the supported range.`;
  }
  const { date, time, type = "", party = "", partyId, productId, quantity } = values;
  if (date && !validBusinessDate(date)) return "Date must be a valid YYYY-MM-DD date.";
  if (time && !validDateTime(time)) {
    return "Date / Time must be written year first: YYYY-MM-DD, optionally with HH:MM (for example 2026-04-03 14:30).";
  }
  const isBooked = module === "Ledger" || module === "Cash Book";
  if (isBooked && !/^(?:in|out)$/i.test(type)) return "Type must be in or out.";
  if (module === "Ledger" && !(/^(?:customer|supplier)$/i.test(party) && partyId)) {
    return "Ledger records need a customer/supplier and its local Party ID.";
  }
  if (module === "Stock" && !(productId && readNumber(quantity) > 0)) {
    return "Stock records need a local Variant ID and positive quantity.";
  }
  return "";
}

const DATE_TIME = /^(\d{4}-\d{2}-\d{2})(?:[ T]([01]\d|2[0-3]):[0-5]\d(?::[0-5]\d(?:\.\d+)?)?(?:Z|[+-]\d{2}:?\d{2})?)?$/;

/** Whether a text is a day, with or without the time of day and its zone. */
export function validDateTime(text: string): boolean {
  const [, day] = DATE_TIME.exec(text) ?? [];
  return validBusinessDate(day) && !Number.isNaN(Date.parse(text));
}
