import { rupees } from "../money/rupees";
import type { LedgerEntry, LedgerParty } from "../records/ledger";
import type { Customer, Supplier } from "../records/party";
import { owed } from "./customerAccount";
import type { Account } from "./event";
import type { ListChanges } from "./writes";

/** What is stored where the changes are about to be written: on a PC, or at the shop server. */
export interface StoredAccounts {
  parties(party: LedgerParty): Promise<readonly (Customer | Supplier)[]>;
  row(id: string | number): Promise<LedgerEntry | undefined>;
  rowsOf(account: Account): Promise<readonly LedgerEntry[]>;
}

const LISTS = { customer: "pos_customers", supplier: "pos_suppliers" } as const;

type RowChanges = NonNullable<ListChanges["pos_ledger_txns"]>;

/**
 * No list shows the account of somebody who was deleted. Whose balance changes all the same, as by goods of an old bill
 * that come back, stands in the list again. Answers the changes with that, and what people are told of it.
 */
export async function keepingAccountsListed(
  changes: ListChanges,
  stored: StoredAccounts,
): Promise<{ changes: ListChanges; notices: string[] }> {
  const rows = changes.pos_ledger_txns;
  if (!rows) return { changes, notices: [] };
  const removed = await Promise.all((rows.remove ?? []).map((id) => stored.row(id)));
  const touched = [...(rows.upsert ?? []), ...removed.filter((row) => row !== undefined)];
  const next = { ...changes };
  const notices: string[] = [];
  for (const party of ["customer", "supplier"] as const) {
    const again = await listedAgain(party, touched, rows, stored);
    if (again.length === 0) continue;
    const key = LISTS[party];
    const upsert = [...(changes[key]?.upsert ?? []), ...again.map(({ record }) => record)];
    Object.assign(next, { [key]: { ...changes[key], upsert } });
    notices.push(...again.map(({ notice }) => notice));
  }
  return { changes: next, notices };
}

interface ListedAgain {
  record: Customer | Supplier;
  notice: string;
}

async function listedAgain(
  party: LedgerParty,
  touched: readonly LedgerEntry[],
  { upsert = [], remove = [] }: RowChanges,
  stored: StoredAccounts,
): Promise<ListedAgain[]> {
  const ids = new Set(touched.filter((row) => row.party === party).map(({ partyId }) => String(partyId)));
  if (ids.size === 0) return [];
  const deleted = (await stored.parties(party)).filter(({ id, deletedAt }) => deletedAt && ids.has(String(id)));
  const changed = new Set([...upsert.map(({ id }) => id), ...remove].map(String));
  const listed: ListedAgain[] = [];
  for (const { deletedAt: _at, ...record } of deleted) {
    const before = await stored.rowsOf({ party, id: record.id });
    const after = [
      ...before.filter(({ id }) => !changed.has(String(id))),
      ...upsert.filter((row) => row.party === party && String(row.partyId) === String(record.id)),
    ];
    const balance = owed(party, after);
    if (balance !== owed(party, before)) listed.push({ record, notice: noticeOf(record.name, balance) });
  }
  return listed;
}

const noticeOf = (name: string, balance: number) =>
  `${name} was deleted and is in the list again${withBalance(balance)}.`;

/** How a sentence about an account ends. */
export const withBalance = (balance: number): string =>
  balance === 0 ? "" : `, with ${rupees(Math.abs(balance))} ${balance < 0 ? "advance" : "due"}`;

/**
 * Whom a form for somebody new offers to put back in the list, of all who are known by the same: anybody deleted while
 * the list has no other, and an open account even then, for nobody would find it again.
 */
export function toPutBack<Party extends Customer | Supplier>(
  same: readonly Party[],
  balanceOf: (party: Party) => number,
): Party | undefined {
  const deleted = same.filter(({ deletedAt }) => deletedAt);
  const open = deleted.findLast((party) => balanceOf(party) !== 0);
  return open ?? (deleted.length === same.length ? deleted.at(-1) : undefined);
}
