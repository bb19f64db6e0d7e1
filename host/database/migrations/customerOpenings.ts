import type { RepositoryCore } from "../engine/core";
import { recordsOf } from "../engine/jsonValues";
import { once } from "./once";
import { LEDGER_KEY } from "./openings";

/** An earlier upgrade wrote what customers owed on the side of what they had paid. */
export function upgradeCustomerOpenings(core: RepositoryCore): void {
  once(core, "customer_opening_side_v1", () => {
    const ledger = recordsOf(JSON.parse(core.get(LEDGER_KEY) ?? "[]"));
    const isWrong = (entry: (typeof ledger)[number]) =>
      entry.party === "customer" && entry.refNo === "balance-migration";
    if (!ledger.some(isWrong)) return;
    const corrected = ledger.map((entry) =>
      isWrong(entry) ? { ...entry, debit: entry.credit, credit: entry.debit } : entry,
    );
    core.write(LEDGER_KEY, JSON.stringify(corrected));
  });
}
