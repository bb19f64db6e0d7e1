/*
 * Calls the host's bridge as a signed-in cashier and compares what gets through or is refused with
 * tables written by hand. Two of them pair a method or a store operation with one sample call and
 * its decision, the third lists for a stored key the ways in which she may write it. Their types
 * are derived from the bridge and the stored keys, so a new name without a decision fails the type
 * check. The tests start from openTill, each with a shop of its own. A refusal is told from other
 * failures by its wording, so changed sentences in the host need a change of REFUSAL too.
 */
import { expect, test, vi } from "vitest";
import type { ChannelName, Channels } from "../../shared/bridge";
import type { HostSide } from "../../shared/bridge/channel";
import type { StoreAnswer, StoreOperation, StoreOperations } from "../../shared/bridge/storeChannel";
import { presentAccount } from "../../shared/people/accounts";
import type { SessionUser } from "../../shared/records/account";
import type { STORED_KEYS } from "../../shared/records/storageKeys";
import { callMethod } from "../bridge/calls";
import { storeMethods } from "../bridge/store/storeChannel";
import type { HostContext } from "../context";
import { temporaryFolder } from "../database/testShop";
import { asCashier, CASHIER, openTestShop } from "./testShop";

// Vitest lifts this above the imports, so the bridge modules already get the test tasks when they
// load.
vi.mock("../backup/runTask", () => import("../backup/testTasks"));

/**
 * What a cashier with the usual rights can do on a single PC by calling the bridge herself. Whoever adds a method, an
 * operation or a key decides it here.
 */
async function openTill() {
  const shop = await openTestShop();
  const { context, database } = shop;
  // Written straight into the database, because the bridge would refuse her this key: it belongs
  // to the Backup tab, and KEYS leaves her no way to write it.
  database.set("backup_path", temporaryFolder());
  // The first start has taken over what an older program kept in the browser.
  database.migrate({}, "web_view_store_v1");
  // Handed out as a function, because a test that calls login or setSession has to put her back
  // afterwards. The cast relies on CASHIER being an account that may sign in; otherwise
  // presentAccount gives a string in place of a user.
  const signIn = () => {
    context.session.user = presentAccount(CASHIER.id, null, [CASHIER]) as SessionUser;
  };
  signIn();
  return { ...shop, signIn };
}

/** Why something is open to her, and a call of it. */
interface Open<Asked> {
  /**
   * Besides giving the reason, the presence of this key is what isOpen tests, so a refused line
   * must not have it.
   */
  open: string;
  asked: Asked;
}
/** What is refused, by a call of it. */
type Decided<Asked> = Open<Asked> | { refused: Asked };

/**
 * The rest parameter keeps the arguments as the list that callMethod takes: refused() stands for a
 * call with no arguments, refused("id", "secret") for one with two.
 */
const refused = <Asked extends unknown[]>(...asked: Asked) => ({ refused: asked });
/**
 * Only what follows the reason is passed on. So open(OWN) asks with an empty list, while open(OWN,
 * null) passes one argument that is null.
 */
const open = <Asked extends unknown[]>(why: string, ...asked: Asked) => ({ open: why, asked });
const isOpen = <Asked>(line: Decided<Asked>): line is Open<Asked> => "open" in line;

/**
 * The beginnings or parts of the sentences that count as a refusal for want of rights, such as
 * "Your role cannot open" from requirePage or "Only the administrator" from requireAdministrator.
 * "Please sign in first." is not among them, so a refused line fails when the call was turned away
 * merely because nobody was signed in.
 */
const REFUSAL =
  /^Your role|^Only the |set up already|no restored shop|not connected to a shop server|^Complete counter pairing/;

/**
 * Walks through a channel's type and gives the dotted names of its functions. A group is entered
 * with its name as the prefix: adminRecovery with status in it becomes "adminRecovery.status".
 * Parameters of never[] let a function with any parameters match.
 */
type NamesIn<Side, Group extends string = ""> = {
  [Name in keyof Side & string]: Side[Name] extends (...values: never[]) => unknown
    ? `${Group}${Name}`
    : NamesIn<Side[Name], `${Group}${Name}.`>;
}[keyof Side & string];
/**
 * The one name taken out here needs no line in METHODS; the Record would demand it otherwise.
 */
type BridgeMethod = Exclude<CalledMethod, "posImporter.subscribe">;
/**
 * Puts the channel in front, as in "posDesktop.adminRecovery.status". Required matters because the
 * type of an optional method includes undefined, which NamesIn would not take for a function.
 */
type CalledMethod = {
  [Channel in ChannelName]: `${Channel}.${NamesIn<HostSide<Required<Channels[Channel]>, HostContext>>}`;
}[ChannelName];

const OWN = "It is about her own sign-in, and asks for the password.";
const LOST = "Somebody who has lost the password can't sign in. It takes a code, or the support team's approval.";
const MACHINE = "It changes nothing in the shop.";
const PAPER = "Receipts are printed all day.";
const PERIOD = { from: "2026-03-01", to: "2026-03-10" };

/**
 * The arguments are unknown[], so the compiler checks the names but not what is passed. Many
 * refused lines pass an empty or incomplete request on purpose of the check: the host has to look
 * at the rights before it complains about the content, or the error would not match REFUSAL.
 */
const METHODS: Record<BridgeMethod, Decided<unknown[]>> = {
  "posData.request": open("The tables below decide.", { op: "keys" }),
  "posData.requestAsync": open("The tables below decide.", { op: "keys" }),
  "posData.load": open("It holds what she may see."),

  "posDesktop.login": open(OWN, asCashier),
  "posDesktop.completePasswordChange": open(OWN, { password: "my own" }),
  "posDesktop.changePassword": open(OWN, { current: "till-22", password: "till-33" }),
  "posDesktop.changeUsername": open(OWN, { current: "till-22", username: "bilal.a" }),
  "posDesktop.currentSession": open(OWN),
  "posDesktop.setSession": open(OWN, null),
  "posDesktop.adminRecovery.status": refused(),
  "posDesktop.adminRecovery.create": refused(),
  "posDesktop.adminRecovery.hasPendingSupport": open(LOST),
  "posDesktop.adminRecovery.ownerUsername": open(LOST),
  "posDesktop.adminRecovery.supportStatus": open(LOST),
  "posDesktop.adminRecovery.requestSupport": open(LOST, {}),
  "posDesktop.adminRecovery.reset": open(LOST, { code: "01234-56789-ABCDE-FGHJK", password: "mine-now" }),
  "posDesktop.adminRecovery.applySupport": open(LOST, { password: "mine-now" }),

  "posDesktop.activityQuery": refused({ limit: 1, offset: 0 }),
  "posDesktop.activitySummary": refused(),
  "posDesktop.activityMarkRead": refused({ all: true }),

  "posDesktop.updateStatus": open(MACHINE),
  "posDesktop.checkForUpdates": refused(),
  "posDesktop.downloadUpdate": refused(),
  "posDesktop.installUpdate": refused(),
  "posDesktop.getPosBanner": open(MACHINE),
  "posDesktop.setupRole": refused({ op: "choose", role: "counter" }),
  "posDesktop.setWindowTheme": open(MACHINE, true),

  "posDesktop.openPrintWindow": open(PAPER, "<p>INV-1</p>"),
  "posDesktop.listPrinters": open(PAPER),
  "posDesktop.printHtml": open(PAPER, "<p>INV-1</p>", "Receipts", { width: 80, height: 100 }),
  "posDesktop.openCashDrawer": open("She gives change out of it.", "Receipts"),
  "posDesktop.openPrinterSettings": open(PAPER),
  "posDesktop.exportPdf": refused({ html: "", title: "Sales", page: "Reports" }),
  "posDesktop.openWhatsApp": open("Receipts and reminders go there.", { number: "923001234567", text: "Salam" }),

  "posDesktop.dailyEmailStatus": open("It names no password."),
  "posDesktop.saveDailyEmail": refused({}),
  "posDesktop.testDailyEmail": refused(),
  "posDesktop.sendDailyReport": refused({ date: "2026-03-10" }),
  "posDesktop.whatsappReportRecipients": open("It names the receivers without their numbers."),
  "posDesktop.sendWhatsAppDayReport": refused({ date: "2026-03-10", index: 0 }),
  "posDesktop.figures": refused("overview", PERIOD),
  "posDesktop.reportFile": refused({ ...PERIOD, name: "Sales by Size" }),

  "posDesktop.runBackup": refused({ folder: "", encrypt: false, keepCount: "1" }),
  "posDesktop.readBackup": refused("backup.json", ""),
  "posDesktop.setBackupSchedule": refused({ mode: "off" }),
  "posDesktop.isBackupOverdue": refused(),
  "posDesktop.backupInfo": refused(""),
  "posDesktop.verifyBackups": refused([]),
  "posDesktop.revealBackup": refused("backup.json"),
  "posDesktop.openBackupFolder": refused(""),
  "posDesktop.backupPasswordSet": refused(),
  "posDesktop.saveBackupPassword": refused("known-to-me"),
  "posDesktop.findSetupBackups": open("It finds none once the shop is set up."),
  "posDesktop.browseSetupBackups": refused(),
  "posDesktop.chooseBackupFile": open("It names the chosen file, and reads nothing of it."),
  "posDesktop.chooseBackupFolder": open("It names the chosen folder."),
  "posDesktop.restoreSetupBackup": refused({}),
  "posDesktop.restoreReviewStatus": open("There is nothing to review once somebody has signed in."),
  "posDesktop.finishRestoreReview": refused({ details: {}, passwords: [] }),
  "posDesktop.driveConfigured": refused(),
  "posDesktop.driveStatus": refused(),
  "posDesktop.sendsDriveCopies": refused(),
  "posDesktop.endDriveCopies": refused(),
  "posDesktop.saveDriveConfig": refused("id", "secret"),
  "posDesktop.connectGoogleDrive": refused("bilal@example.com"),
  "posDesktop.cancelGoogleDrive": refused(),
  "posDesktop.copyGoogleDriveLink": refused(),
  "posDesktop.downloadLatestDriveBackup": refused(""),
  "posDesktop.databaseInfo": refused(),
  "posDesktop.compactDatabase": refused(),

  "posCounter.status": open(MACHINE),
  "posCounter.syncStatus": open(MACHINE),
  "posCounter.clocks": open(MACHINE),
  "posCounter.configureTrust": refused("https://10.0.0.2:7443"),
  "posCounter.pairing": refused({ op: "available" }),
  "posCounter.lostServer": refused({ op: "takePlace" }),
  "posCounter.customer": refused({ op: "status" }),
  "posCounter.purchase": refused({ op: "status" }),
  "posCounter.stock": refused({ op: "status" }),
  "posCounter.editCatalogue": refused({}),
  "posCounter.addProducts": refused([]),
  "posCounter.salesReview": refused({ op: "list" }),
  "posCounter.server": refused({ op: "start" }),
  "posCounter.serverTls": refused({ op: "generate" }),
  "posCounter.users": refused({ op: "usersList" }),
  "posCounter.upgrade": refused({ op: "begin" }),

  "posImporter.request": refused({ op: "choose" }),
  "posImporter.openFile": refused("shop.csv", []),
  "posFbr.request": refused({ op: "save", settings: { enabled: false } }),
};

// The lines run in the order of the table on one shop, so whatever an open call leaves behind is
// there for the next one.
test("every method of the bridge", async () => {
  const { context, database, signIn } = await openTill();
  for (const [name, line] of Object.entries(METHODS)) {
    // Earlier lines sign in, change the password or set the session to null. Without a fresh
    // sign-in the later ones might be asked in the name of nobody.
    signIn();
    // Taken anew for each line, since an open call before it may have changed the store.
    const before = database.entries();
    // Only the first part is the channel: "posDesktop.adminRecovery.status" gives "posDesktop"
    // and, joined again below, "adminRecovery.status".
    const [channel = "", ...method] = name.split(".");
    const asked = isOpen(line) ? line.asked : line.refused;
    const answer = (await callMethod(context, channel, method.join("."), asked)) as { error?: string };
    // Open means no more than not refused for want of rights. A call may still fail for another
    // reason, such as a wrong code, and an answer without an error counts as the empty text, which
    // REFUSAL does not match. The name is passed along so that a failure tells which method it
    // was.
    if (isOpen(line)) expect(answer.error ?? "", name).not.toMatch(REFUSAL);
    else {
      // A failure alone is not enough: the wording has to show that the rights were the reason.
      expect(answer, name).toMatchObject({ ok: false, error: expect.stringMatching(REFUSAL) });
      // The refusal must come before anything is written, so the whole store is compared and not
      // just one key.
      expect(database.entries(), name).toEqual(before);
    }
  }
});

const READING = "She reads what her pages show; passwords and the lists of other pages are left out.";
const BY_KEY = "The table of the keys decides.";
const SALES = { key: "pos_completed_orders" };

/**
 * Unlike in METHODS, each request is checked against the type of its own operation. The name of
 * the operation is missing here, as the test adds it. An open line decides about this sample only:
 * patch is asked with no changes at all, and what it may write is found key by key further down.
 */
const OPERATIONS: { [Op in StoreOperation]: Decided<StoreOperations[Op]["request"]> } = {
  get: { open: READING, asked: { key: "users_list" } },
  set: { open: BY_KEY, asked: { key: "pos_theme", value: "blue" } },
  setMany: { open: BY_KEY, asked: { entries: { pos_theme: "blue" } } },
  remove: { open: BY_KEY, asked: { key: "pos_theme" } },
  keys: { open: READING, asked: {} },
  stage: { refused: { batch: "b-1", changes: { pos_products: {} } } },
  patch: { open: BY_KEY, asked: { changes: {}, sets: {} } },
  restore: { refused: { entries: { biz_name: "Mine" } } },
  export: { open: READING, asked: {} },
  migrate: {
    open: "The first start of the program has done it, so that it does nothing.",
    asked: { entries: { biz_name: "Mine" } },
  },
  preload: { open: READING, asked: { stage: "full" } },
  saveImage: { open: "A picture belongs to nothing yet.", asked: { dataUrl: "data:image/png;base64,iVBORw0KGgo=" } },
  salesQuery: { open: READING, asked: SALES },
  salesPage: { open: READING, asked: { ...SALES, page: 1, pageSize: 10 } },
  salesSums: { open: READING, asked: SALES },
  salesStats: { open: READING, asked: SALES },
  lastBillDay: { open: READING, asked: SALES },
  movesQuery: { open: READING, asked: { key: "pos_stock_moves" } },
};

test("every operation of the store", async () => {
  const { context, database } = await openTill();
  for (const [op, line] of Object.entries<Decided<object>>(OPERATIONS)) {
    const before = database.entries();
    // The key in the table becomes the op of the request, so keys with an empty request is sent as
    // { op: "keys" }. The loop loses the tie between an operation and its request type, hence the
    // cast.
    const answer = storeMethods.request(context, { op, ...(isOpen(line) ? line.asked : line.refused) } as never);
    // Stricter than for the methods: an open operation has to succeed, not just avoid a refusal.
    if (isOpen(line)) expect(answer, op).toMatchObject({ ok: true });
    else expect(answer, op).toMatchObject({ ok: false, error: expect.stringMatching(REFUSAL) });
    // The samples of set, setMany and remove write pos_theme, so it is blanked on both sides,
    // which also evens out the case where the key is gone altogether. Everything else has to stay
    // as it was, after open operations too: a migrate that ran again would show up as a changed
    // biz_name.
    expect({ ...database.entries(), pos_theme: "" }, op).toEqual({ ...before, pos_theme: "" });
    // Checked for each answer, including the one to get with users_list, which is open to her: a
    // password hash that names its method must not come along.
    expect(JSON.stringify(answer), op).not.toContain("pbkdf2");
  }
});

test("whoever may count the stock ends a large audit without the right to import", async () => {
  const { context } = await openTill();
  const ask = (request: object) => storeMethods.request(context, request as never);
  // Rows travel as JSON texts, one for each record, under the key they belong to.
  const goods = { pos_variants: { upsert: ['{"id":7,"productId":1,"sku":"S","stock":2}'] } };
  const products = { pos_products: { upsert: ['{"id":1,"name":"Soap"}'] } };
  // Staging itself is not closed to her: stock of variants is accepted here, while OPERATIONS has
  // the same operation refused for pos_products.
  expect(ask({ op: "stage", batch: "count", changes: goods })).toMatchObject({ ok: true });
  const returned = { pos_returns: { upsert: ['{"id":"R-1"}'] } };
  const staged = { batch: "count", size: 1 };
  // Returns are closed to her in KEYS, and a staged batch that she may end does not open them. The
  // refusal must also leave the batch in place, because the next line ends the same one.
  expect(ask({ op: "patch", changes: returned, sets: {}, staged })).toMatchObject({ ok: false });
  expect(ask({ op: "patch", changes: {}, sets: {}, staged })).toMatchObject({ ok: true });
  // Put directly among the staged batches, since the bridge would not take products from her. So
  // the patch below has to judge what the batch holds and cannot rely on the check made while
  // staging.
  context.database.staged.keep("file", products);
  const file = { batch: "file", size: 1 };
  // Refused although the patch brings no changes of its own. KEYS lets her write products record
  // by record, but not by ending a batch of them.
  expect(ask({ op: "patch", changes: {}, sets: {}, staged: file })).toMatchObject({ ok: false });
});

/** How a key is written: as a whole, by a new record, a changed or a removed one, and taken away altogether. */
type Way = "set" | "add" | "change" | "take out" | "remove";
type Ways = readonly Way[];

/**
 * The order counts: the last test tries the ways in this order and compares lists, so each list of
 * ways has to follow it. CATALOGUE, for example, comes out as set, add, change, take out.
 */
const EVERY_WAY: Ways = ["set", "add", "change", "take out", "remove"];
/** Settings, accounts, rights, staff, closed days, and what the host alone writes. */
const NO_WAY: Ways = [];
/** Sales, purchases, payments and forms write them in her name, one record at a time. */
const RECORDS: Ways = ["add", "change", "take out"];
/** The program writes an old catalogue in its new form, in the name of whoever is signed in. */
const CATALOGUE: Ways = ["set", ...RECORDS];
/** Counts and goods that came in are kept like this too; the activity log tells of each change. */
const LOGGED: Ways = CATALOGUE;
/** Forms add to these lists wherever they offer them. */
const OPTIONS = EVERY_WAY;
/** What the daily work keeps beside its records: held orders, planned rates, schemes, numbers. */
const WORK = EVERY_WAY;
/** What this PC remembers of its screens. */
const REMEMBERED = EVERY_WAY;
/** Like that, with an entry in the activity log. */
const NOTED: Ways = ["set", "remove"];

/**
 * Each key that tabsThatChange assigns to tabs of the settings has NO_WAY here. Keys with similar
 * names can differ: backup_folder_confirmed does not match the pattern for backup settings and is
 * open as WORK, and printer_label is left out of the settings' list because the daily work answers
 * it too. When a key moves into or out of that list, its line here has to follow.
 */
const KEYS: Record<keyof typeof STORED_KEYS, Ways> = {
  pos_products: CATALOGUE,
  pos_variants: CATALOGUE,
  // Whoever has an open account is deleted by the administrator alone.
  pos_customers: RECORDS,
  pos_suppliers: RECORDS,
  // A new bill; what is saved changes through returns and edits.
  pos_completed_orders: ["add"],
  // With the right to take goods back.
  pos_returns: NO_WAY,
  pos_ledger_txns: RECORDS,
  pos_cash_txns: RECORDS,
  pos_expenses: RECORDS,
  pos_purchases: RECORDS,
  pos_stock_moves: RECORDS,
  pos_day_closes: NO_WAY,
  pos_business_day: NO_WAY,
  pos_day_openings: NO_WAY,
  pos_godown_moves: WORK,
  pos_stock_audits: LOGGED,
  pos_unsaved_counts: WORK,
  pos_stock_entries: LOGGED,
  pos_warranty_claims: WORK,
  pos_activity_log: NO_WAY,
  pos_employees: NO_WAY,
  pos_salary_records: NO_WAY,
  pos_advance_records: NO_WAY,
  pos_attendance_records: NO_WAY,
  users_list: NO_WAY,
  pos_setup_admin: NO_WAY,
  pos_setup_complete: NO_WAY,
  pos_audit_actor: NO_WAY,
  pos_cashier_sidebar: NO_WAY,
  pos_cashier_features: NO_WAY,
  pos_cashier_perms: NO_WAY,
  pos_manager_sidebar: NO_WAY,
  pos_manager_features: NO_WAY,
  pos_manager_perms: NO_WAY,
  pos_custom_sidebar: NO_WAY,
  pos_custom_features: NO_WAY,
  pos_custom_perms: NO_WAY,
  biz_name: NO_WAY,
  biz_owner: NO_WAY,
  biz_phone: NO_WAY,
  biz_address: NO_WAY,
  biz_currency: NO_WAY,
  biz_type: NO_WAY,
  pos_departments: OPTIONS,
  pos_categories: OPTIONS,
  pos_brands: OPTIONS,
  pos_sizes: OPTIONS,
  pos_colors: OPTIONS,
  pos_units: OPTIONS,
  scale_barcode: NO_WAY,
  pos_setup_logo: NO_WAY,
  pos_kissan_settlements: NO_WAY,
  pos_attribute_profiles: OPTIONS,
  pos_admin_email: NO_WAY,
  pos_db_path: REMEMBERED,
  pos_tax_enabled: NO_WAY,
  pos_tax_rate: NO_WAY,
  agri_settings: NO_WAY,
  godown_settings: NO_WAY,
  pos_customer_sales_settings: NO_WAY,
  pos_trade_discount_enabled: NO_WAY,
  pos_trade_discount_mode: NO_WAY,
  pos_agri_schemes: WORK,
  pos_purchase_invoice_counter: WORK,
  pos_label_codes_from: WORK,
  pos_clock_was_ahead: NO_WAY,
  pos_date_answer: REMEMBERED,
  pos_purchase_review_dismissed: WORK,
  pos_import_references: WORK,
  pos_account_heads: OPTIONS,
  pos_invoice_counter: NOTED,
  pos_held_orders: WORK,
  pos_price_schedule: WORK,
  pos_price_history: WORK,
  pos_cart_layout: REMEMBERED,
  pos_shortcuts: NO_WAY,
  pos_fbr_settings: NO_WAY,
  pos_fbr_queue: NO_WAY,
  mc_remote_sales: NO_WAY,
  mc_goods_of: NO_WAY,
  mc_lost_counts: WORK,
  mc_counter_day_closes: NO_WAY,
  mc_customer_purchase_totals: NO_WAY,
  invoice_prefix: NO_WAY,
  invoice_start_num: NO_WAY,
  invoice_footer: NO_WAY,
  invoice_template: NO_WAY,
  invoice_active_preset: NO_WAY,
  invoice_layout: NO_WAY,
  invoice_saved_presets: WORK,
  bc_saved_templates: WORK,
  bc_default_template_id: NO_WAY,
  printer_receipt: NO_WAY,
  printer_paper_size: NO_WAY,
  printer_auto_print: NO_WAY,
  printer_cash_drawer: NO_WAY,
  printer_label_paper: NO_WAY,
  printer_label: NOTED,
  printer_label_asked: NOTED,
  pos_daily_email: NO_WAY,
  whatsapp_reports: NO_WAY,
  backup_path: NO_WAY,
  backup_folder_confirmed: WORK,
  // What it calls a safety copy is removed as one.
  backup_history: NO_WAY,
  backup_encrypt: NO_WAY,
  backup_keep_count: NO_WAY,
  backup_daily_enabled: NO_WAY,
  backup_daily_time: NO_WAY,
  backup_daily_times: NO_WAY,
  backup_weekly_enabled: NO_WAY,
  backup_weekly_days: NO_WAY,
  backup_weekly_time: NO_WAY,
  backup_weekly_times: NO_WAY,
  backup_monthly_enabled: NO_WAY,
  backup_monthly_date: NO_WAY,
  backup_monthly_time: NO_WAY,
  backup_monthly_times: NO_WAY,
  pos_restore_review_pending: NO_WAY,
  pos_theme: REMEMBERED,
  pos_dark: REMEMBERED,
  pos_textsize: REMEMBERED,
  pos_sidebar_groups: REMEMBERED,
  pos_quickstart_hidden: REMEMBERED,
  pos_banner_dismissed: REMEMBERED,
  pos_remembered_username: REMEMBERED,
  pos_remembered_username_admin: REMEMBERED,
  pos_remembered_username_manager: REMEMBERED,
  pos_remembered_username_cashier: REMEMBERED,
  pos_remembered_username_custom: REMEMBERED,
  pos_remember_me_admin: REMEMBERED,
  pos_remember_me_manager: REMEMBERED,
  pos_remember_me_cashier: REMEMBERED,
  pos_remember_me_custom: REMEMBERED,
  pos_products_view: REMEMBERED,
  app_update_manifest_url: REMEMBERED,
};

/** Without these nobody would be signed in, or the host would refuse the text. */
const KEPT = [
  "users_list",
  "pos_setup_admin",
  "pos_setup_complete",
  "pos_audit_actor",
  "pos_fbr_settings",
  "pos_fbr_queue",
];
/**
 * One record serves all keys, so it carries fields of several kinds of records at once. Its id is
 * what "change" writes over and "take out" removes.
 */
const THERE = {
  ...{ id: "there", name: "Soap", type: "sale", direction: "in", party: "customer", partyId: "none" },
  businessDate: "2026-03-10",
};

test("every key of the store", async () => {
  const { context, database } = await openTill();
  // Each attempt runs in a transaction that is rolled back, so it finds the same store as the one
  // before, including keys that are not planted anew. The work has to be synchronous; a write
  // after an await would come after the rollback and stay.
  const inTurn = (work: () => void) => {
    database.importConnection.exec("BEGIN");
    work();
    database.importConnection.exec("ROLLBACK");
  };
  const found = Object.keys(KEYS).map((key) => {
    // Touches this key alone and leaves sets empty, so that the answer depends on nothing else.
    const rows = (change: object) => ({ op: "patch", changes: { [key]: change }, sets: {} });
    // Whether a row is new or changed follows from its id: "new" is not in the planted list,
    // "there" is. The value for set keeps the id and alters the name, so it differs from what is
    // stored.
    const requests: Record<Way, object> = {
      set: { op: "set", key, value: JSON.stringify([{ ...THERE, name: "Other" }]) },
      add: rows({ upsert: [JSON.stringify({ ...THERE, id: "new" })] }),
      change: rows({ upsert: [JSON.stringify({ ...THERE, total: 5, name: "Other" })] }),
      "take out": rows({ remove: ["there"] }),
      remove: { op: "remove", key },
    };
    // Collects the ways that were let through, in the order in which they were tried.
    const ways: Way[] = [];
    for (const way of EVERY_WAY) {
      inTurn(() => {
        // Planted past the bridge, so that there is a record to change or take out even under keys
        // she may not write. With users_list overwritten, signedInUser would no longer find her
        // account, and each request would fail for that reason instead.
        if (!KEPT.includes(key)) database.set<string>(key, JSON.stringify([THERE]));
        // Only success counts here; why a way was refused is not looked at.
        if ((storeMethods.request(context, requests[way] as never) as StoreAnswer).ok) ways.push(way);
      });
    }
    return [key, ways];
  });
  // Compared as one object, so a failure shows all the differing keys together and not just the
  // first.
  expect(Object.fromEntries(found)).toEqual(KEYS);
});
