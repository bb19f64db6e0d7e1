import type { StoredRecord } from "../../../shared/records/common";
import type { RepositoryCore } from "../engine/core";
import { recordsOf } from "../engine/jsonValues";
import { uniqueReturns } from "../families/returns";
import { settingsRow } from "./settingsRow";

const KEPT_KEY = "pos_returns_before_rows";

/** Turns returns that an older version kept as one text into rows. The old text stays in the file, out of sight. */
export function moveReturnsToRows(core: RepositoryCore): void {
  const old = settingsRow(core, "pos_returns");
  if (!old) return;
  const returns = recordsOf(uniqueReturns(old.value));
  core
    .statement("UPDATE settings SET id = ?, key = ?, source_key = ? WHERE id = ?")
    .run(`${KEPT_KEY}:${core.clock()}`, KEPT_KEY, KEPT_KEY, old.id);
  core.write("pos_returns", JSON.stringify(returns), { auditRows: false });

  const moved = recordsOf(JSON.parse(core.get("pos_returns") ?? "[]"));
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
