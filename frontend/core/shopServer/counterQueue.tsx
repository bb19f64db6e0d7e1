import { type ReactNode, useCallback, useEffect, useState, useSyncExternalStore } from "react";
import { Link } from "react-router";
import { Refusal } from "../../../shared/refusal";
import { useAuth } from "../auth";
import { showFailure } from "../showFailure";
import { showToast } from "../showToast";
import { askShop, lookUpSale, ShopLink, type ShopLinkState, type ShopResult } from "./shopLink";

/** Whose settings the panel speaks of; false for customer accounts, true for taxes. */
type SettingsKind = boolean | "settings" | "permissions";

/**
 * The records that a shop with several counters keeps on its server: how to change them, and a panel that shows how the
 * link stands. Does nothing while it isn't `active`. `recovered` gets the result of a change that was interrupted;
 * `creditRecovery` says that this screen can take an interrupted credit sale back.
 */
export function useShopCustomers(
  active: boolean,
  recovered: (result: ShopResult) => void = () => undefined,
  creditRecovery = false,
  taxSettings: SettingsKind = false,
  office = false,
) {
  const [link] = useState(() => new ShopLink());
  const state = useSyncExternalStore(link.subscribe, link.state);
  const refresh = useCallback(() => link.refresh(office), [link, office]);
  useEffect(() => {
    if (active) void refresh();
  }, [active, refresh]);

  const { pending, taxPolicy, cashierPolicy, shopSettings, counterId } = state;
  const blocked = active && link.blocked;
  const panel = active && (
    <div className="card flex flex-wrap items-center justify-between gap-3 px-3 py-2">
      <p role="status" className={state.problem || pending ? "text-warn" : "text-muted"}>
        {statusLine(state, taxSettings, office)}
      </p>
      {pending?.kind === "credit" && !creditRecovery && !state.busy ? (
        <Link to="/pos" className="btn btn-sm">
          Open POS for sale recovery
        </Link>
      ) : (
        <button
          type="button"
          className="btn btn-sm"
          disabled={state.busy}
          onClick={() => void (pending ? link.retry(recovered) : refresh())}
        >
          {buttonText(state, taxSettings)}
        </button>
      )}
    </div>
  );
  return {
    submit: link.submit,
    lookup: lookUpSale,
    refresh,
    blocked,
    panel: panel || null,
    pending,
    taxPolicy,
    cashierPolicy,
    shopSettings,
    counterId,
  };
}

function statusLine(state: ShopLinkState, taxSettings: SettingsKind, office: boolean): string {
  if (state.pending) return `A shop ${state.pending.kind} change needs recovery before another change.`;
  if (state.problem) return state.problem;
  if (!state.checked) return "Checking shop records…";
  if (state.more) return "Load remaining shop history to finish refreshing.";
  if (taxSettings === "permissions") return "Cashier POS permissions use the shared shop server.";
  if (taxSettings === "settings") return "These settings apply to every counter through the shop server.";
  if (taxSettings) return "Tax settings use the shared shop server.";
  return office ? "Office records use the shared shop server." : "Customer accounts use the shared shop server.";
}

function buttonText(state: ShopLinkState, taxSettings: SettingsKind): string {
  if (state.busy) return "Please wait…";
  if (state.pending) return "Recover change";
  if (state.more) return "Load more history";
  return taxSettings ? "Refresh settings" : "Refresh accounts";
}

interface OfficeRecord {
  id?: string | number;
  serverOfficeRevision?: number;
  serverOfficeArchived?: boolean;
}

interface ShopOffice {
  /** The shop server keeps the office records: `save` takes the place of the local write. */
  active: boolean;
  canView: boolean;
  /** Answers whether the record was stored; why not has been said. */
  save(entity: string, old: OfficeRecord | null | undefined, data: object, voided?: boolean): Promise<boolean>;
  panel: ReactNode;
}

/** Staff, payroll and cash records of a shop with several counters: only the administrator changes them. */
export function useShopOffice(): ShopOffice {
  const { user } = useAuth();
  const active = user?.multiCounter === true;
  const isAdmin = user?.role === "admin";
  const { submit, blocked, panel } = useShopCustomers(active && isAdmin, undefined, false, false, true);

  const save = useCallback<ShopOffice["save"]>(
    async (entity, old, data, voided = false) => {
      if (!active) return false;
      if (!isAdmin || blocked) {
        showToast.error("Only the server administrator may change office records after refresh or recovery.");
        return false;
      }
      if (old?.serverOfficeArchived) {
        showToast.error("Archived employees are retained for history and cannot be changed.");
        return false;
      }
      const expectedRevision = old?.serverOfficeRevision ?? null;
      try {
        await submit({ kind: "office", entity, id: old?.id ?? null, expectedRevision, voided, data });
      } catch (error) {
        showFailure(error, "Office change needs recovery.");
        return false;
      }
      showToast.success("Shared office record saved.");
      return true;
    },
    [active, isAdmin, blocked, submit],
  );

  return {
    active,
    canView: !active || isAdmin,
    save,
    panel: active ? (
      <div className="flex flex-col gap-2">
        {panel}
        <p className="text-sm text-muted">
          Office records are shared through the server administrator. Existing local records are preserved separately.
          Payroll records do not automatically post cash payments.
        </p>
      </div>
    ) : null,
  };
}

/** How many bags a farmer has bought at all counters in a period. */
export async function shopAgriBags(cnic: string, from: Date, to: Date): Promise<number> {
  const { agriBags } = await askShop<{ agriBags?: unknown }>("agriBags", {
    cnic,
    from: from.toISOString(),
    to: to.toISOString(),
  });
  if (typeof agriBags !== "number" || !Number.isFinite(agriBags) || agriBags < 0) {
    throw new Refusal("Bag count unavailable.");
  }
  return agriBags;
}
