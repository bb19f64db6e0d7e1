import type { ReadColumn } from "../importProfile";

const trimmed = (value: unknown) =>
  String(value ?? "")
    .trim()
    .toLowerCase();

/** Whether a supplier's invoice only stands for the stock at the end of a year: nobody has sold anything. */
export function isClosingInvoice(read: ReadColumn): boolean {
  const amount = read("invoice_amount");
  return (
    String(read("shop_id")) === "-99" &&
    trimmed(read("invoice_no")) === "closinginv" &&
    trimmed(read("bill_no")) === "dummbill" &&
    amount != null &&
    Number(amount) === 0
  );
}
