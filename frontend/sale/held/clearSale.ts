import { itemCount } from "../../../shared/money/quantities";
import { READ_MS, showToast } from "../../core/showToast";
import { howMany } from "../../core/text/format";
import { renewSale } from "../draft/renewSale";
import { EMPTY_SALE, isSaleBegun, type SaleDraft, type SaleNow, takeSearch } from "../draft/saleDraft";
import { refusedNames } from "../scan/refusedGoods";
import { mayComeBack } from "./fromHold";
import type { Undo } from "./useUndo";

interface Inputs {
  sale: SaleNow;
  emptySale(): void;
  undo: Undo;
}

/** Clears the sale without a question, and offers it back until the next one begins. */
export function clearSale({ sale, emptySale, undo }: Inputs): void {
  for (const key of UNDER_WAY) sale.set(key, EMPTY_SALE[key]);
  const hadAnything = isSaleBegun(sale);
  const name = nameOf(sale);
  const [heldId, borrowed] = [sale.get("heldId"), sale.get("borrowed")];
  const putBack = takeSale(sale, emptySale);
  if (!hadAnything) return;
  undo.offer({
    name,
    isWholeSale: true,
    undo() {
      if (mayComeBack({ heldId }, borrowed)) putBack();
      undo.dismiss();
    },
  });
}

/**
 * It doesn't come back: a customer who was being stored would hold up the till for good, and a press of Complete Sale that
 * waited for the catalogue would sell.
 */
const UNDER_WAY = ["addingCustomer", "early", "typedQuantity"] as const;

const nameOf = ({ get }: SaleNow): string =>
  get("cart").length > 0
    ? howMany(itemCount(get("cart")), "item")
    : (get("account")?.name ?? (refusedNames({ get }).length > 0 ? "What was refused" : "Payment details"));

/** Takes all that is on the sale off it; answers what puts it back. */
function takeSale(sale: SaleNow, emptySale: () => void): () => void {
  const keys = [...(Object.keys(EMPTY_SALE) as (keyof SaleDraft)[]), "goodsOf"] as const;
  const before = keys.map((key) => [key, sale.get(key)] as const);
  const putSearchBack = takeSearch(sale);
  emptySale();
  return () => {
    for (const [key, value] of before) sale.set(key, value);
    putSearchBack();
    // The shop can have been copied anew since.
    const news = renewSale(sale);
    if (news) showToast.warning(news, READ_MS);
  };
}
