import type { ShopAnswer } from "../bridge/shopCommands";
import { sameId } from "../ids";
import type { LedgerEntry } from "../records/ledger";
import { Refusal } from "../refusal";
import { shopEvent } from "./event";
import { stockCommand } from "./stockChangeCommand";
import { RETURNED_TO_SUPPLIER } from "./stockChangeReasons";
import { stockChangeRows } from "./stockChangeRows";

interface SupplierReturn {
  /** Made once for each opened form; it ties the movement and the supplier's account together. */
  id: string;
  supplier: { id: string; name: string };
  /** The variant. */
  productId: number;
  /** All of it that was shown. */
  quantity: number;
  /** "Cough Syrup 120 ml · batch B12 · Exp 03/2026". */
  goods: string;
  /** What the shop claims for it, in rupees. */
  value: number;
  /** The calendar day. */
  date: string;
  /** Who does it, by name. */
  user: string;
}

const changeOf = ({ supplier, productId, quantity, goods }: SupplierReturn) => ({
  productId,
  reason: RETURNED_TO_SUPPLIER,
  note: `${goods} → ${supplier.name}`,
  delta: -quantity,
});

const claimOf = ({ date, quantity, goods }: SupplierReturn) => ({
  date,
  description: `Returned ${quantity} × ${goods}`,
});

/**
 * Sends goods back to a supplier, who owes the shop what they have cost. Answers what was claimed; nothing where a shop
 * server of an older version has only taken them out of stock.
 */
export const returnToSupplier = shopEvent({
  asks: ({ id }: SupplierReturn) => ({ claimed: ["pos_ledger_txns", id], variants: "pos_variants" }),

  plan(request, { claimed, variants = [] }, now) {
    if (claimed && !sameId(claimed.partyId, request.supplier.id)) {
      throw new Refusal("These goods were already returned to another supplier.");
    }
    const { id, supplier, value, user } = request;
    const answer: Pick<ShopAnswer, "claimed"> = { claimed: value };
    if (claimed) return { answer };
    const change = { ...changeOf(request), type: "adjustment" as const, user, externalId: id };
    const claim: LedgerEntry = {
      ...claimOf(request),
      id,
      documentId: id,
      refNo: id,
      type: "return",
      party: "supplier",
      partyId: supplier.id,
      debit: value,
      credit: 0,
      createdAt: now.toISOString(),
      updatedAt: now.toISOString(),
    };
    const { changes } = stockChangeRows(variants, [change], { id, now });
    return { changes: { ...changes, pos_ledger_txns: { upsert: [claim] } }, answer };
  },

  inShop: {
    command(request, { variants = [] }) {
      const { delta, ...change } = changeOf(request);
      const line = { ...change, expectedStock: request.quantity, quantity: delta };
      const { id: requestId, supplier, value: amount } = request;
      const entry = { ...claimOf(request), supplierId: Number(supplier.id) };
      const claim = amount > 0 ? { supplier: supplier.name, amount, entry } : undefined;
      const command = stockCommand({ requestId, type: "adjustment", claim }, [line], variants);
      return { to: "stock", request: { op: "submit", command, auditId: null } };
    },
    answer: ({ claimed }, { value }) => ({ claimed: value > 0 ? claimed : 0 }),
  },
});
