/*
 * Warns the cashier about up to three kinds of things the bill lacks: refused goods, terms that
 * the role or the settings withhold, and payments typed before the order was held. Each list is
 * worked out from the sale draft when the drafts behind it change, so a warning goes away by
 * itself once the sale no longer lacks the thing.
 */
import { useSyncExternalStore } from "react";
import { useDrafts } from "../../core/posDrafts";
import { useSaleNow } from "../draft/saleDraft";
import { refusedNames } from "../scan/refusedGoods";
import { droppedNames, lostPayments } from "./droppedTerms";

const SEPARATOR = " · ";

/** Names what the customer may have, or has agreed on, and isn't on the bill. */
export function DroppedNote() {
  const sale = useSaleNow();
  const { subscribe } = useDrafts("cart");
  // The list is joined to a string because useSyncExternalStore compares snapshots by identity: a
  // new array at every read would count as a change and render without end.
  const names = useSyncExternalStore(subscribe, () => droppedNames(sale).join(SEPARATOR));
  const payments = useSyncExternalStore(subscribe, () => lostPayments(sale).join(SEPARATOR));
  const goods = useSyncExternalStore(subscribe, () => refusedNames(sale).join(". "));
  if (!names && !payments && !goods) return null;
  return (
    <section aria-label="Not on this bill" className="grid gap-1 rounded-lg bg-warn-soft p-2.5 text-warn wrap-anywhere">
      {goods && (
        <p>
          Not on this bill: <strong className="font-strong">{goods}</strong>.
        </p>
      )}
      {names && (
        <p>
          Not on this bill: <strong className="font-strong">{names}</strong>. Your role or the shop's settings don't
          allow it.
        </p>
      )}
      {payments && (
        <p>
          Typed before the order was held, and not on this bill: <strong className="font-strong">{payments}</strong>.
          What was received since stands on the customer's account.
        </p>
      )}
    </section>
  );
}
