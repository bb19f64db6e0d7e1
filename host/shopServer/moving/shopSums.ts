import { godownOf } from "../../../shared/catalogue/godown";
import type { StoredRecord } from "../../../shared/records/common";
import type { Variant } from "../../../shared/records/product";
import { paisa } from "../../database/engine/codec";
import { fields } from "../../database/engine/collections";

/** By these a copied shop is compared with its original: thousandths of a unit, and paisa. */
export type ShopSums = Record<
  "stockMilli" | "godownMilli" | "salesPaisa" | "customersPaisa" | "suppliersPaisa",
  bigint
>;

/** The lists that the sums are made of. */
export const SUMMED_LISTS = ["pos_variants", "pos_completed_orders", "pos_ledger_txns"];

/** Rounded as SQLite does it. */
function milli(quantity: unknown): bigint {
  const thousandths = (Number(quantity) || 0) * 1000;
  return BigInt(Math.trunc(thousandths + (thousandths < 0 ? -0.5 : 0.5)));
}

const owed = (entry: StoredRecord) => BigInt(fields("ledger", entry, "pos_ledger_txns").amount_paisa ?? 0);

/** Adds up records as they are stored on the server. */
export function countShop() {
  const sums: ShopSums = { stockMilli: 0n, godownMilli: 0n, salesPaisa: 0n, customersPaisa: 0n, suppliersPaisa: 0n };
  return {
    sums,
    add(list: string, record: StoredRecord): void {
      if (list === "pos_variants") {
        sums.stockMilli += milli(record.stock);
        sums.godownMilli += milli(godownOf(record as unknown as Variant));
      } else if (list === "pos_completed_orders") sums.salesPaisa += BigInt(paisa(record.total));
      else if (record.party === "supplier") sums.suppliersPaisa -= owed(record);
      else if (record.party === "customer") sums.customersPaisa += owed(record);
    },
  };
}

/** As they travel to the screens, which show sums of any size. */
export const sumTexts = (sums: ShopSums): Record<keyof ShopSums, string> =>
  Object.fromEntries(Object.entries(sums).map(([name, sum]) => [name, String(sum)])) as Record<keyof ShopSums, string>;
