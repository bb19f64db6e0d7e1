import { BUSINESS_DAY, businessDays } from "../../../shared/day/businessDays";
import { sameId } from "../../../shared/ids";
import { money } from "../../../shared/money/money";
import { isLoose, isValidQuantity, roundQty } from "../../../shared/money/quantities";
import type { Variant } from "../../../shared/records/product";
import type { LineColor } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import { Refusal } from "../../../shared/refusal";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";
import { refuseSecondExchange } from "./exchangeCredit";
import { newReturnId, type ReturnEvent, restock } from "./restock";
import { type SavedReturn, saveReturn } from "./saveReturn";

/** Goods that a customer brings back without a bill. */
export interface ReceiptlessLine {
  variantId: number;
  qty: number;
  name: string;
  size?: string;
  colors?: LineColor[];
  unit?: string;
  loose?: boolean;
}

interface ReceiptlessRequest {
  lines: readonly ReceiptlessLine[];
  reason: string;
  user: string;
  /** The value becomes credit for the next sale. */
  exchanging?: boolean;
}

/** Takes goods back without a bill, at their price of today. An id is saved once, as with a bill. */
export async function processReceiptlessReturn(request: ReceiptlessRequest, id = newReturnId()): Promise<SavedReturn> {
  const asked = { returns: "pos_returns", variants: "pos_variants", ...BUSINESS_DAY } as const;
  return saveReturn(id, (sending) =>
    withSerializedDataWrite(asked, ({ returns = [], variants = [], ...dayRecords }) => {
      const known = returns.find((record) => record.id === id);
      if (known) return { record: known };
      const now = new Date();
      const { open, today } = businessDays(dayRecords, now.getTime());
      if (request.exchanging) refuseSecondExchange(returns);
      const { record, ...stock } = receiptlessRows(request, variants, { id, day: today, now });
      sending();
      return {
        record,
        changes: {
          pos_variants: { upsert: stock.variants },
          pos_stock_moves: { upsert: stock.moves, front: true },
          pos_returns: { upsert: [record], front: true },
        },
        sets: { pos_business_day: open },
      };
    }),
  );
}

function receiptlessRows(
  { lines, user, exchanging, ...request }: ReceiptlessRequest,
  variants: readonly Variant[],
  { id, day, now }: Pick<ReturnEvent, "id" | "day" | "now">,
) {
  const reason = request.reason.trim();
  if (!reason) throw new Refusal("Enter a return reason.");
  const goods = lines.map((line) => ({ ...line, variant: returnedVariant(line, variants), qty: roundQty(line.qty) }));
  if (goods.length === 0) throw new Refusal("Scan at least one item to return.");

  const { inventoryLog, ...stock } = restock(goods, "no receipt", { id, day, now, reason, user });
  const items = goods.map(({ variant, qty, variantId, ...shown }, index) => {
    const price = Number.isFinite(variant.price) ? variant.price : 0;
    const { sku, barcode, cost } = variant;
    const prices = { price, originalPrice: price, discount: 0, cost };
    return {
      ...shown,
      cartId: `${id}:${index}`,
      productId: variant.id,
      sku,
      barcode,
      ...prices,
      quantity: qty,
      returnQty: qty,
    };
  });
  const refundTotal = money(items.reduce((sum, { price, quantity }) => sum + price * quantity, 0));
  const record: SaleReturn = {
    id,
    originalOrderId: "",
    noReceipt: true,
    type: "partial",
    items,
    returnedSubtotal: refundTotal,
    returnedDiscount: 0,
    returnedTax: 0,
    refundTotal,
    reason,
    reasonCategory: reason,
    returnedBy: user,
    time: now.toISOString(),
    businessDate: day,
    inventoryLog,
    ...(exchanging ? { cashRefund: 0, exchangeCredit: refundTotal } : { cashRefund: refundTotal }),
  };
  return { record, ...stock };
}

function returnedVariant(line: ReceiptlessLine, variants: readonly Variant[]): Variant {
  const variant = variants.find(({ id }) => sameId(id, line.variantId));
  if (!variant) throw new Refusal(`${line.name} no longer exists.`);
  if (!isValidQuantity(line.qty, isLoose(line))) throw new Refusal(`Enter a valid quantity for ${line.name}.`);
  return variant;
}
