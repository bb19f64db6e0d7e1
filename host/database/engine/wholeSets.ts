import { orderedEntries } from "../../../shared/catalogue/businessTypes";
import { isKnownKey, keyRule } from "../../../shared/records/storageKeys";
import type { ValueKey } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import { cleanLegacyOptions } from "../attributeProfiles";
import { LOG_KEY } from "../families/activity";
import { CATEGORIES_KEY } from "../families/catalogue";
import { isOpenDayText, OPEN_DAY_KEY } from "../guards/businessDay";
import { once } from "../migrations/once";
import { preserveLegacyBalances } from "../migrations/openings";
import { forgetShop } from "../place";
import { counterWork } from "../queries/counterWork";
import { unpack } from "./codec";
import type { ActivityLog, FiscalRecords, RepositoryCore } from "./core";
import { withIndexesLater } from "./historyWrites";
import { isRecord, parseOrNull, recordsOf } from "./jsonValues";
import { restoreWithNumbers } from "./nextNumbers";
import type { Entries } from "./plainTypes";
import type { WholeSets } from "./types";

const EMAIL_KEY = "pos_daily_email" satisfies ValueKey;
const SETUP_KEY = "pos_setup_complete" satisfies ValueKey;

/** The writes and reads that bring a whole set of storage keys in or out at once. */
export function createWholeSets(core: RepositoryCore, activity: ActivityLog, fiscal: FiscalRecords): WholeSets {
  const stored = (key: string) => core.get(key);

  /** A shop that is set up keeps its business type: its products are described in that type's terms. */
  function checkBusinessType(backup: Entries): void {
    const own = core.get("biz_type");
    if (!own || !backup.biz_type || backup.biz_type === own) return;
    throw new Refusal("The backup business type must match this shop. Business type is locked after setup.");
  }

  /** What was closed before a restore was reported where it was closed: nothing of that is missed here. */
  function reportFromNowOn(): void {
    const settings = parseOrNull(core.get(EMAIL_KEY));
    if (!isRecord(settings)) return;
    core.write(EMAIL_KEY, JSON.stringify({ ...settings, since: core.clock() }), { auditRows: false });
  }

  function categoryRecords(): unknown[] {
    const rows = core
      .statement("SELECT id, name, payload FROM categories WHERE source_key = ? ORDER BY position")
      .all(CATEGORIES_KEY) as { id: string; name: string; payload: string }[];
    return rows.map(({ id, name, payload }) => {
      const record = unpack(payload);
      return isRecord(record) ? record : { id: id.slice(CATEGORIES_KEY.length + 1), name };
    });
  }

  return {
    migrate: (values, marker) =>
      once(core, marker, () => {
        // Who was signed in when the old store was left is not who works now.
        const isWanted = (key: string) => key !== "pos_audit_actor" && !core.hasKey(key);
        const wanted = Object.fromEntries(Object.entries(values).filter(([key]) => isWanted(key)));
        const { pos_fbr_queue: _, pos_fbr_settings: fbrSettings, ...missing } = wanted;
        const kept = preserveLegacyBalances(cleanLegacyOptions(missing, stored), stored, core.clock());
        for (const [key, text] of orderedEntries(kept)) core.write(key, text);
        if (fbrSettings) fiscal.takeOver(fbrSettings);
      }),

    restore: (backup, { histories, notes = {}, exportedAt, shop } = {}) =>
      core.transaction(() => {
        const isSetUp = core.hasKey("pos_setup_admin") || core.get(SETUP_KEY) === "true";
        if (isSetUp) checkBusinessType(backup);
        const long: string[] = [];
        const cleaned = cleanLegacyOptions(backup, stored);
        const skipped: string[] = [];
        restoreWithNumbers(core, { backup, exportedAt, isSetUp }, () => {
          // Before the parties: whose balance would be lost is read from the ledger.
          if (histories) {
            withIndexesLater(core.connection, () => {
              for (const [key, records] of histories) {
                core.writeHistory(key, records);
                long.push(key);
              }
            });
          }
          for (const [key, text] of orderedEntries(preserveLegacyBalances(cleaned, stored, core.clock()))) {
            // Back in its setup, the shop would get a new administrator from whoever comes first.
            const undoesSetup = key === SETUP_KEY && isSetUp && text !== "true";
            if (keyRule(key).backup === "never restored" || undoesSetup) continue;
            const isUsable = isKnownKey(key) && (key !== OPEN_DAY_KEY || isOpenDayText(text));
            if (!isUsable) skipped.push(key);
            else if (key === LOG_KEY) core.writeHistory(key, recordTexts(key, text));
            else core.write(key, text, { auditRows: false });
          }
        });
        reportFromNowOn();
        for (const [key, text] of Object.entries(notes)) core.write(key, text, { auditRows: false });
        // By it this PC could join the shop of an earlier backup, and hand these records over as that shop's.
        const work = counterWork(core.connection);
        if (shop) work.keepNote("shop", shop);
        else work.dropNote("shop");
        // A backup of its own brings back nobody else's records.
        const isOwn = exportedAt !== undefined && work.note("backupTimes")?.includes(exportedAt);
        if (!isOwn) work.keepNote("backupTimes", []);
        if (exportedAt) work.keepNote("fromBackup", exportedAt);
        else work.dropNote("fromBackup");
        work.keepNote("restoredOpenings", exportedAt ? openingsIn(backup) : {});
        if (!work.note("paired")) forgetShop(work);
        activity.record("restore", "backup", "", null, { keys: [...long, ...Object.keys(cleaned)], skipped });
        return { skipped };
      }),

    restoreImport(values, cancel, { auditRows = true } = {}) {
      if (!core.connection.inTransaction) throw new Error("Import writes require an active transaction");
      for (const [key, text] of orderedEntries(values)) {
        cancel();
        core.write(key, text, { cancel, auditRows });
      }
    },

    importEntries(skip) {
      const entries = fiscal.allToShow(core.entries(skip), skip);
      return CATEGORIES_KEY in entries ? { ...entries, [CATEGORIES_KEY]: JSON.stringify(categoryRecords()) } : entries;
    },
  };
}

/** Of the days that nobody had closed. */
function openingsIn({ pos_day_openings: openings = "", pos_business_day: open = "" }: Entries): Record<string, string> {
  const known = parseOrNull(openings);
  const day = String(parseOrNull(open) ?? "");
  return isRecord(known)
    ? Object.fromEntries(Object.entries(known as Record<string, string>).filter(([key]) => key >= day))
    : {};
}

function* recordTexts(key: string, text: string): Generator<string> {
  const list = parseOrNull(text);
  if (!Array.isArray(list)) throw new Refusal(`${key} must contain an array`);
  for (const record of list) yield JSON.stringify(record);
}

/**
 * For everything that leaves the shop: a customer's balance is always summed from the ledger, and read back without
 * its ledger it would turn a debt into an advance.
 */
export function withoutCustomerBalances(entries: Entries): Entries {
  const { pos_customers: customers } = entries;
  if (!customers) return entries;
  const records = recordsOf(JSON.parse(customers)).map(({ balance: _, ...record }) => record);
  return { ...entries, pos_customers: JSON.stringify(records) };
}
