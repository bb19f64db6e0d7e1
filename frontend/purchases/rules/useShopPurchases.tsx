import { type ReactNode, useEffect, useState, useSyncExternalStore } from "react";
import { Button } from "../../kit";
import { PurchaseLink, type PurchaseLinkState } from "./purchaseLink";

export interface ShopPurchases {
  /** Saves, cancels or returns a purchase. It has worked once the records here show it. */
  submit: PurchaseLink["submit"];
  /** Changes a supplier or its account; after a payment the answer tells the balance. */
  supplier: PurchaseLink["supplier"];
  /** Stands above the screen's content for whoever signed in at the shop server; else null. */
  panel: ReactNode;
  /** Nothing may be changed now: the screen disables its content. */
  blocked: boolean;
}

/**
 * Purchases and supplier accounts of a shop with several counters: they are changed on the shop server. Does nothing
 * while it isn't `active`. `recovered` is called after an interrupted change was finished.
 */
export function useShopPurchases(active: boolean, recovered: () => void = () => undefined): ShopPurchases {
  const [link] = useState(() => new PurchaseLink());
  const state = useSyncExternalStore(link.subscribe, link.state);
  useEffect(() => {
    if (active) void link.refresh();
  }, [active, link]);

  return {
    submit: link.submit,
    supplier: link.supplier,
    blocked: active && link.blocked,
    panel: active ? (
      <div className="card flex flex-wrap items-center justify-between gap-3 px-3 py-2">
        <p role="status" className={state.checked && !state.pending && !state.more ? "text-muted" : "text-warn"}>
          {statusLine(state)}
        </p>
        <Button
          size="sm"
          disabled={state.busy}
          onClick={() => (state.pending ? link.retry(recovered) : link.refresh())}
        >
          {buttonText(state)}
        </Button>
      </div>
    ) : null,
  };
}

function statusLine({ pending, problem, checked, more }: PurchaseLinkState): string {
  if (pending) return `${pending.invoice} needs recovery. Recover it before saving another account change.`;
  if (problem) return problem;
  if (!checked) return "Checking shared accounts…";
  if (more) return "More shop account history is available. Load it to finish refreshing totals.";
  return "Purchases and supplier accounts use the shared shop server.";
}

function buttonText({ busy, pending, more }: PurchaseLinkState): string {
  if (busy) return "Please wait…";
  if (pending) return "Recover account change";
  return more ? "Load more history" : "Refresh accounts";
}
