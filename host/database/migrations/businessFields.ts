/*
 * Carries data out of the first table layout in one marked step: party balances go from a column
 * into the ledger, purchases from a single settings value into rows, and repeated serials are
 * cleared from their column. The steps build on each other through the database alone. Balances
 * must be read before their column is dropped at the end, and purchases are matched against the
 * products, variants and suppliers already stored as rows.
 */
import type { StoredRecord } from "../../../shared/records/common";
import type { LedgerParty } from "../../../shared/records/ledger";
import type { ListKey } from "../../../shared/records/stored";
import { unpack } from "../engine/codec";
import type { RepositoryCore } from "../engine/core";
import { recordsOf } from "../engine/jsonValues";
import { serialIndex } from "../schema/indexes";
import { createIndex } from "../schema/schema";
import { once } from "./once";
import { LEDGER_KEY, openingEntry, partiesInLedger } from "./openings";
import { reviewPurchases } from "./purchases";
import { settingsRow } from "./settingsRow";

const PARTY_TABLES: [table: string, party: LedgerParty][] = [
  ["suppliers", "supplier"],
  ["customers", "customer"],
];
/** Collections whose tables have gained columns since their rows were written. */
const GROWN_KEYS: readonly ListKey[] = ["pos_products", "pos_variants", "pos_stock_entries", "pos_completed_orders"];

/** Brings the data of the first table layout to the present one. */
export function upgradeBusinessData(core: RepositoryCore): void {
  once(core, "business_fields_v1", () => {
    // A party table without the old column drops out of the list here, so it is neither read for
    // balances nor altered at the end.
    const hasBalance = core.connection.prepare("SELECT 1 FROM pragma_table_info(?) WHERE name = 'balance_paisa'");
    const parties = PARTY_TABLES.filter(([table]) => hasBalance.get(table));
    moveBalancesToLedger(core, parties);
    movePurchasesToRows(core);
    allowSerialOnce(core);
    for (const key of GROWN_KEYS) if (core.hasKey(key)) core.refreshColumns(key);
    for (const [table] of parties) core.connection.exec(`ALTER TABLE ${table} DROP COLUMN balance_paisa`);
  });
}

/**
 * A key that has never been stored reads as an empty list.
 */
const storedRecords = (core: RepositoryCore, key: ListKey): StoredRecord[] =>
  recordsOf(JSON.parse(core.get(key) ?? "[]"));

/** Balances are summed from the ledger: one that stood in a party's own column becomes its first entry. */
function moveBalancesToLedger(core: RepositoryCore, parties: typeof PARTY_TABLES): void {
  const ledger = storedRecords(core, LEDGER_KEY);
  const known = partiesInLedger(ledger);
  const openings = parties.flatMap(([table, party]) => {
    const rows = core.connection
      .prepare<[], { payload: string; balance_paisa: number }>(
        `SELECT payload, balance_paisa FROM ${table} WHERE balance_paisa <> 0 AND source_key <> ''`,
      )
      .all();
    // The party's id comes from its payload, since ledger entries name that one and not the id of
    // the table row. 50,000 paisa become an opening of 500 rupees. A party that already has a
    // ledger entry is skipped, or its balance would count twice.
    return rows
      .map((row) => ({ id: (unpack(row.payload) as StoredRecord).id, balance: row.balance_paisa / 100 }))
      .filter(({ id }) => !known.has(`${party}:${id}`))
      .map(({ id, balance }) => openingEntry(party, id, balance, core.clock()));
  });
  if (openings.length > 0) core.write(LEDGER_KEY, JSON.stringify([...ledger, ...openings]));
}

function movePurchasesToRows(core: RepositoryCore): void {
  const old = settingsRow(core, "pos_purchases");
  if (!old) return;
  const reviewed = reviewPurchases(recordsOf(old.value), {
    products: storedRecords(core, "pos_products"),
    variants: storedRecords(core, "pos_variants"),
    suppliers: storedRecords(core, "pos_suppliers"),
  });
  core.write("pos_purchases", JSON.stringify(reviewed));
  core.statement("DELETE FROM settings WHERE id = ?").run(old.id);
}

/** A serial number that was typed twice must not keep the shop closed. */
function allowSerialOnce(core: RepositoryCore): void {
  // Of several rows with one serial, the one with the lowest rowid keeps it: with rowids 4 and 9,
  // row 9 gets NULL. The payload is left alone, so the record still shows what was typed. This has
  // to precede the index.
  core.connection.exec(
    `UPDATE variants SET serial = NULL
     WHERE serial <> '' AND rowid NOT IN (SELECT min(rowid) FROM variants WHERE serial <> '' GROUP BY serial)`,
  );
  createIndex(core.connection, serialIndex);
}
