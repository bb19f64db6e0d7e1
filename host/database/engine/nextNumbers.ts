import { highestBase } from "../../../shared/catalogue/productCodes";
import { lastPurchaseNumber, nextPurchaseNumber } from "../../../shared/events/purchaseNumber";
import type { ListKey, ValueKey } from "../../../shared/records/stored";
import { afterGap, highestInvoice, nextInvoice, runningNumber } from "../../../shared/sale/invoiceNumber";
import { readSetting } from "../../../shared/settings/settingOf";
import type { RepositoryCore } from "./core";
import type { Entries } from "./plainTypes";

const INVOICE_KEY = "pos_invoice_counter" satisfies ValueKey;
const PURCHASE_KEY = "pos_purchase_invoice_counter" satisfies ValueKey;
const CODES_KEY = "pos_label_codes_from" satisfies ValueKey;
const VARIANTS_KEY = "pos_variants" satisfies ListKey;

const BILLS = "SELECT substr(id, length(source_key) + 2) FROM sales WHERE source_key = 'pos_completed_orders'";
const PURCHASES = "SELECT notes AS invoice FROM purchases WHERE source_key = 'pos_purchases'";
const CODES = "SELECT sku FROM variants UNION ALL SELECT barcode FROM variants";

/** The numbers that the shop would give next. */
interface NextNumbers {
  prefix: string;
  invoice: number;
  purchase: number;
  /** Behind it no label code was given yet. */
  code: number;
}

/** `counter` is that of the bills; without one their highest number counts. */
function nextNumbers(core: RepositoryCore, counter = core.get(INVOICE_KEY)): NextNumbers {
  const texts = (sql: string) => core.connection.prepare<[], string>(sql).pluck().iterate();
  const prefix = readSetting("invoice_prefix", core.get);
  const purchases = core.statement(PURCHASES).all() as { invoice: string }[];
  return {
    prefix,
    invoice: nextInvoice(
      counter,
      readSetting("invoice_start_num", core.get),
      runningNumber(counter) > 0 ? 0 : highestInvoice(texts(BILLS), prefix),
    ),
    purchase: nextPurchaseNumber(lastPurchaseNumber(purchases), Number(core.get(PURCHASE_KEY))),
    code: Math.max(highestBase(texts(CODES)), Number(core.get(CODES_KEY)) || 0),
  };
}

const MINUTE = 60_000;

const writeNumber = (core: RepositoryCore, key: string, value: number) =>
  core.write(key, String(value), { auditRows: false });

/** After the whole shop came from a copy of its file: all numbers go on behind whatever was given since `copiedAt`. */
export function skipNumbersSince(core: RepositoryCore, copiedAt: number): void {
  const minutes = (core.clock() - copiedAt) / MINUTE;
  const { invoice, purchase, code } = nextNumbers(core);
  writeNumber(core, INVOICE_KEY, afterGap(invoice, minutes));
  writeNumber(core, PURCHASE_KEY, afterGap(purchase, minutes));
  writeNumber(core, CODES_KEY, afterGap(code, minutes));
}

interface RestoredBackup {
  backup: Entries;
  /** When it was made, as an ISO time. */
  exportedAt?: string;
  /** This PC had a shop before. */
  isSetUp: boolean;
}

/**
 * Restores a backup in such a way that no number is given again that stands on paper already. What this PC has given
 * itself, it knows; of anything else nobody can tell how far it went since the backup was made.
 */
export function restoreWithNumbers(
  core: RepositoryCore,
  { backup, exportedAt = "", isSetUp }: RestoredBackup,
  restore: () => void,
): void {
  const own = nextNumbers(core);
  restore();
  const restored = nextNumbers(core, backup[INVOICE_KEY] ?? "");
  const stored = nextNumbers(core);
  const minutes = (core.clock() - Date.parse(exportedAt)) / MINUTE || 0;
  const next = (kind: "invoice" | "purchase", isKnown: boolean) =>
    isSetUp && isKnown && own[kind] >= restored[kind]
      ? own[kind]
      : afterGap(Math.max(own[kind], restored[kind]), minutes);

  const invoice = next("invoice", own.prefix === restored.prefix);
  if (invoice !== stored.invoice) writeNumber(core, INVOICE_KEY, invoice);
  const purchase = next("purchase", true);
  if (purchase !== stored.purchase) writeNumber(core, PURCHASE_KEY, purchase - 1);
  if (VARIANTS_KEY in backup) writeNumber(core, CODES_KEY, afterGap(Math.max(own.code, restored.code), minutes));
}
