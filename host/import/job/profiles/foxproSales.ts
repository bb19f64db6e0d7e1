import { fromPaisa, wholePaisa } from "../../../../shared/money/money";
import { Refusal } from "../../../../shared/refusal";
import type { Fields, RowContext } from "../importProfile";
import { paisa } from "./foxproAccounts";

const DAY = /^\d{4}-\d\d-\d\d/;
const TIME = /^(\d{1,2}):(\d\d)(?::(\d\d))?\s*(AM|PM)?$/i;

/** The day of a date or a time; nothing where there is none. */
export const dayOf = (value: unknown): string | undefined => DAY.exec(String(value ?? ""))?.[0];

/** A time as people wrote it, such as "2:05 PM", on 24 hours; midnight for anything else. */
export function clockTime(written: unknown): string {
  const [, hours = "24", minutes = "", seconds = "00", half] = TIME.exec(String(written ?? "").trim()) ?? [];
  const hour = half ? (Number(hours) % 12) + (half.toUpperCase() === "PM" ? 12 : 0) : Number(hours);
  const isTime = hour < 24 && Number(minutes) < 60 && Number(seconds) < 60;
  return isTime ? `${String(hour).padStart(2, "0")}:${minutes}:${seconds}` : "00:00:00";
}

export function saleFields(fields: Fields, { read, issue }: RowContext, isWalkIn: boolean, fileDay: string): Fields {
  const day = dayOf(read("DATE"));
  if (!day) issue("Invalid sale date: file date used; original retained");
  const discount = fields.discount ?? read("IDIS") ?? "0.00";
  const { customerId, ...rest } = fields;
  return {
    ...rest,
    // Who pays at the counter has no account.
    ...(!isWalkIn && { customerId }),
    ...(!day && { legacyFlags: ["invalidSourceDate"] }),
    time: `${day ?? fileDay}T${clockTime(read("TIME"))}+05:00`,
    subtotal: fields.total,
    discount,
    total: fromPaisa(paisa(fields.total) - paisa(discount) + paisa(fields.tax)),
    paymentMethod: String(read("CCR") ?? "").trim() || "Imported",
  };
}

/** The old program takes discounts off whole lines, by an amount or by percent; the shop's lines have one for each unit. */
export function lineFields(fields: Fields, { read }: RowContext): Fields {
  const quantity = Number(fields.quantity ?? 0);
  if (!(quantity >= 0)) throw new Refusal("Invalid sale quantity");
  const off = paisa(read("DAMT"));
  const perUnit =
    off !== 0 && quantity !== 0 ? off / quantity : (paisa(fields.price) * Number(read("DISC") ?? 0)) / 100;
  return { ...fields, discount: fromPaisa(wholePaisa(perUnit / 100)) };
}
