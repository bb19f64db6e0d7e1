import { type ReactNode, useEffect, useState, useSyncExternalStore } from "react";
import { Button } from "../../kit";
import { StockLink, type StockLinkState } from "./stockLink";

export interface ShopStock {
  /** Sends a command and answers what became of its lines, once the records here show it. `auditId`: the count it ends. */
  submit: StockLink["submit"];
  /** Stands above the screen's content while stock can't be changed; else null. */
  panel: ReactNode;
  /** Nothing may be changed now: the screen disables its form. */
  blocked: boolean;
}

/**
 * The stock of a shop with several counters: it is changed on the shop server. Does nothing while it isn't `active`.
 * `recovered` is called after an interrupted change was finished.
 */
export function useShopStock(active: boolean, recovered: () => void = () => undefined): ShopStock {
  const [link] = useState(() => new StockLink());
  const state = useSyncExternalStore(link.subscribe, link.state);
  useEffect(() => {
    if (active) void link.check();
  }, [active, link]);

  const isShown = active && (!state.checked || state.pending !== null);
  return {
    submit: link.submit,
    blocked: active && link.blocked,
    panel: isShown ? (
      <div className="card flex flex-wrap items-center justify-between gap-3 px-3 py-2">
        <p role="status" className="text-warn">
          {statusLine(state)}
        </p>
        <Button size="sm" disabled={state.busy} onClick={() => (state.pending ? link.retry(recovered) : link.check())}>
          {buttonText(state)}
        </Button>
      </div>
    ) : null,
  };
}

function statusLine({ pending, problem }: StockLinkState): string {
  if (!pending) return problem || "Checking stock recovery…";
  const reference = pending.reference ? ` (${pending.reference})` : "";
  return `A ${pending.type} stock change${reference} needs recovery. Recover it before saving another change.`;
}

function buttonText({ busy, pending }: StockLinkState): string {
  if (busy) return "Please wait…";
  return pending ? "Recover stock change" : "Check again";
}
