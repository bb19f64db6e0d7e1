import type { StoredRecord } from "../../../shared/records/common";
import type { LedgerEntry, LedgerParty } from "../../../shared/records/ledger";
import type { ListKey } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import { isRecord } from "../engine/jsonValues";
import type { Entries } from "../engine/plainTypes";

export const LEDGER_KEY = "pos_ledger_txns" satisfies ListKey;

const PARTY_KEYS: [key: ListKey, party: LedgerParty][] = [
  ["pos_suppliers", "supplier"],
  ["pos_customers", "customer"],
];

/** The ledger sides of what a customer owes the shop, or of what the shop owes a supplier. */
function openingSides(party: LedgerParty, balance: number): { debit: number; credit: number } {
  const owed = Math.max(balance, 0);
  const advance = Math.max(-balance, 0);
  return party === "customer" ? { debit: owed, credit: advance } : { debit: advance, credit: owed };
}

/** The ledger row that stands for the balance an older version kept in the party's own record. */
export function openingEntry(party: LedgerParty, partyId: unknown, balance: number, now: number): LedgerEntry {
  const time = new Date(now).toISOString();
  return {
    id: `migrated-opening-${party}-${partyId}`,
    party,
    partyId: String(partyId),
    date: time.slice(0, 10),
    type: "opening",
    refNo: "balance-migration-v2",
    description: "Opening balance preserved from legacy party record",
    ...openingSides(party, balance),
    createdAt: time,
    updatedAt: time,
  };
}

/** The parties that have an account in this ledger, as `customer:17`. */
export function partiesInLedger(ledger: readonly StoredRecord[]): Set<string> {
  return new Set(ledger.map((entry) => `${entry.party}:${entry.partyId}`));
}

function listUnder(key: string, text: string): StoredRecord[] {
  const list: unknown = JSON.parse(text);
  if (!Array.isArray(list)) throw new Refusal(`${key} must contain an array`);
  return list.filter(isRecord);
}

/** A party's balance in rupees, which older versions kept as it was typed: "1,200" or "Rs. 1,200/-". */
function balanceOf({ name, balance }: StoredRecord): number {
  if (balance == null || balance === "") return 0;
  const typed = String(balance).trim();
  const amount = Number(typed.replace(/^rs\.?|\/-$/gi, "").replace(/[,\s]/g, ""));
  if (Number.isFinite(amount)) return amount;
  throw new Refusal(`The balance "${typed}" of ${name || "an account"} is no amount. Correct it where it comes from.`);
}

/**
 * The values with an opening ledger row for every party whose balance would be lost: the store keeps no balance
 * in a party's record, it sums the ledger.
 */
export function preserveLegacyBalances(values: Entries, get: (key: string) => string | null, now: number): Entries {
  const withBalance = PARTY_KEYS.flatMap(([key, party]) =>
    (values[key] ? listUnder(key, values[key]) : [])
      .filter(({ balance }) => balance != null && balance !== "" && balance !== 0)
      .map((record) => ({ party, record })),
  );
  // A ledger of many years is not read for nothing.
  if (withBalance.length === 0) return { ...values };
  const ledger = JSON.parse(values[LEDGER_KEY] || get(LEDGER_KEY) || "[]") as StoredRecord[];
  const known = partiesInLedger(ledger);
  const openings = withBalance
    .filter(({ party, record }) => !known.has(`${party}:${record.id}`) && balanceOf(record) !== 0)
    .map(({ party, record }) => openingEntry(party, record.id, balanceOf(record), now));
  if (openings.length === 0) return { ...values };
  return { ...values, [LEDGER_KEY]: JSON.stringify([...ledger, ...openings]) };
}
