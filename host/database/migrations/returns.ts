import type { StoredRecord } from "../../../shared/records/common";
import type { RepositoryCore } from "../core";
import { recordsOf } from "../jsonValues";
import { settingsRow } from "./settingsRow";

const RETURNS_KEY = "pos_returns";
const KEPT_KEY = "pos_returns_before_rows";

/** Sale returns with an id each: old shops have some without one, or the same one twice. */
export function uniqueReturns(list: unknown): unknown {
  if (!Array.isArray(list)) return list;
  const used = new Set<string>();
  return recordsOf(list).map((entry, index) => {
    const base = String(entry.id ?? "") || `RTN-OLD-${index + 1}`;
    let id = base;
    for (let copy = 2; used.has(id); copy += 1) id = `${base}-${copy}`;
    used.add(id);
    return id === String(entry.id ?? "") ? entry : { ...entry, id };
  });
}

/** Turns returns that an older version kept as one text into rows. The old text stays in the file, out of sight. */
export function moveReturnsToRows(core: RepositoryCore): void {
  const old = settingsRow(core, RETURNS_KEY);
  if (!old) return;
  const returns = recordsOf(uniqueReturns(old.value));
  core
    .statement("UPDATE settings SET id = ?, key = ?, source_key = ? WHERE id = ?")
    .run(`${KEPT_KEY}:${core.clock()}`, KEPT_KEY, KEPT_KEY, old.id);
  core.write(RETURNS_KEY, JSON.stringify(returns), { auditRows: false });

  const moved = recordsOf(JSON.parse(core.get(RETURNS_KEY) ?? "[]"));
  if (JSON.stringify(moved.map(amounts)) !== JSON.stringify(returns.map(amounts))) {
    throw new Error("Sale returns could not be moved safely.");
  }
}

/** What must not change on the way: which return it is, and every amount of money that went back. */
const amounts = (entry: StoredRecord) => [
  entry.id,
  entry.originalOrderId,
  entry.refundTotal,
  entry.cashRefund,
  entry.khataRefund,
  entry.exchangeCredit,
  entry.cashCorrection,
];
