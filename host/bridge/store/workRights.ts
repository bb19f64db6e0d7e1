import { deletionRefusal } from "../../../shared/events/openAccount";
import { billEditRights } from "../../../shared/people/roles";
import type { LedgerParty } from "../../../shared/records/ledger";
import type { ListKey, StoredLists } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import { isOrderCancellation } from "../../../shared/sale/cancellations";
import { requireFeature, requirePos } from "../../access/rights";
import type { HostContext } from "../../context";
import type { StorePatch } from "../../counter/counterWrites";
import { parseOrNull, recordsOf } from "../../database/engine/jsonValues";

/**
 * What of a day's work asks for a right: the same as on the screens, and only where something new is written. All else of
 * it is open to whoever is signed in.
 */
export function checkWork(context: HostContext, patch: StorePatch): void {
  if (closesDay(context, patch)) requireFeature(context, "Day Close", "create");
  for (const record of written(patch, "pos_returns")) {
    if (stored(context, "pos_returns", record.id)) continue;
    const hasBill = !record.noReceipt && stored(context, "pos_completed_orders", record.originalOrderId);
    requirePos(
      context,
      "canProcessReturn",
      ...(hasBill ? [] : (["canReturnWithoutReceipt"] as const)),
      ...(isOrderCancellation(record) ? (["canCancelOrders"] as const) : []),
    );
  }
  for (const edited of written(patch, "pos_completed_orders")) {
    const { id, businessDate, billEdits = [] } = edited;
    const bill = stored(context, "pos_completed_orders", id);
    // A sale of today says so. Any other is from a file, and can lie on a day that was closed.
    if (!bill && !businessDate) requireFeature(context, "Data Import", "create");
    if (billEdits.length <= (bill?.billEdits?.length ?? 0)) continue;
    requireFeature(context, "Orders", "edit");
    requirePos(context, ...billEditRights(bill?.items ?? [], edited));
  }
  refuseOpenAccounts(context, patch, "customer");
  refuseOpenAccounts(context, patch, "supplier");
}

function written<Key extends ListKey>({ changes }: StorePatch, key: Key): StoredLists[Key][] {
  return recordsOf((changes[key]?.upsert ?? []).map(parseOrNull)) as unknown as StoredLists[Key][];
}

const stored = <Key extends ListKey>({ database }: HostContext, key: Key, id: string | number) =>
  database.rows(key, [id])[0];

function closesDay({ database }: HostContext, { sets }: StorePatch): boolean {
  if (sets.pos_day_closes === undefined) return false;
  const idsOf = (text: string | null) => recordsOf(parseOrNull(text)).map(({ id }) => String(id));
  const known = new Set(idsOf(database.get("pos_day_closes")));
  return idsOf(sets.pos_day_closes).some((id) => !known.has(id));
}

/** Whoever is deleted is in no list any more, and nobody asks for what is owed. */
function refuseOpenAccounts(context: HostContext, patch: StorePatch, party: LedgerParty): void {
  const key = party === "customer" ? "pos_customers" : "pos_suppliers";
  const deleted = written(patch, key).filter(({ id, deletedAt }) => deletedAt && !stored(context, key, id)?.deletedAt);
  for (const id of [...deleted.map((record) => record.id), ...(patch.changes[key]?.remove ?? [])]) {
    const record = stored(context, key, id);
    if (!record) continue;
    // What is owed to somebody is stored as positive, whoever it is.
    const { name, balance = 0 } = record as { name: string; balance?: number };
    const refusal = deletionRefusal(party, name, party === "customer" ? 0 - balance : balance);
    if (refusal) throw new Refusal(refusal);
  }
}
