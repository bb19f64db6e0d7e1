// @vitest-environment jsdom
import { act, useState } from "react";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { BackupJobOptions, BackupJobResult } from "../../shared/bridge/backupMethods";
import type { ImportCommand, ImportEvent, ImportResponse } from "../../shared/import/importProtocol";
import type { Variant } from "../../shared/records/product";
import { showToast } from "../core/showToast";
import { patchItemsAsync } from "../core/store/rowPatches";
import { openScreen } from "../core/testing/openScreen";
import { DataImport } from "./DataImport";

// There are no threads in this browser.
vi.mock("./spreadsheet/reading/readSpreadsheet", async () => ({
  readSpreadsheet: (await import("./spreadsheet/reading/readSheets")).readSheets,
}));
// Nor streams of files.
vi.mock("../core/whenAnswering", () => ({ whenAnswering: async () => undefined }));

/**
 * The safety backup of the host, which succeeds unless a test says otherwise for one call.
 */
const runBackup = vi.fn(async (_: BackupJobOptions): Promise<BackupJobResult> => {
  const photos = { mediaFiles: 0, mediaFolder: null };
  return { ok: true, path: "/backups/b.json", folder: "/backups", sizeBytes: 1, madeAt: 1, ...photos };
});
beforeEach(() => {
  // This forgets the calls but keeps the answer above, so every test counts its backups from zero.
  vi.clearAllMocks();
  window.posDesktop = { runBackup };
});
afterEach(() => {
  delete window.posDesktop;
  // The page offers "POS backup" whenever this exists, so a host left behind would change the
  // default method of the next test.
  delete window.posImporter;
});

type Screen = Awaited<ReturnType<typeof openScreen>>;

/** Takes a file through the wizard as far as its check. */
async function check(screen: Screen, module: string, csv: string) {
  const { page, press, until, find } = screen;
  // The selector limits the search to choice cards, as a module's name may stand elsewhere on the
  // page too.
  await press(module, "button[aria-pressed]");
  await press("Next: Upload File →");
  await choose(page, new File([csv], "old.csv"));
  await until(() => find("h2", "Map columns"));
  const validate = await until(() => find("button", "Validate"));
  await act(async () => validate.click());
  // Nothing has been imported at this point; the caller decides how to go on.
  await until(() => find("h2", "Validation Summary"));
}

async function choose(page: Element, file: File) {
  const input = [...page.querySelectorAll<HTMLInputElement>("input[type=file]")].at(-1);
  if (!input) throw new Error("No file can be chosen.");
  // A script cannot put an array into `files`, so the property is defined anew on the element.
  // `configurable` allows that a second time, when a test chooses another file in the same input.
  Object.defineProperty(input, "files", { value: [file], configurable: true });
  // React listens at the root, so the event has to bubble to be heard.
  await act(async () => void input.dispatchEvent(new Event("change", { bubbles: true })));
}

test("a wrong row is named by its number in the file, also when only the import finds it", async () => {
  const variants = [1, 2].map((id) => ({ id, productId: 1, sku: `T${id}`, barcode: `T${id}`, price: 10, stock: 1 }));
  const screen = await openScreen(<DataImport />, { stored: { pos_variants: variants } });
  // The heading is row 1, so the goods are rows 2 to 5. Rows 2 and 5 are right, row 3 has a
  // quantity that is no number, and row 4 names a variant that does not exist.
  const file = "Local Variant ID,Quantity,Old stock,Empty\n1,5,750,\n1,abc,,\n9,8,,\n2,8,,";
  await check(screen, "Stock", file);
  // "Old stock" has a value but no field to go to, so it is named. "Empty" has no values, and
  // nobody needs to hear of it.
  screen.find("p", "Not imported from your file: Old stock. ");
  expect(screen.texts("[aria-label='Rows with problems'] tbody tr")).toEqual([
    expect.stringContaining('3"Quantity" must be a number of 0 or more, not "abc"'),
    expect.stringContaining("4Variant ID was not found: 9."),
  ]);
  // Variant 2 is deleted after the check has passed row 5, so the import itself has to find the
  // problem.
  await patchItemsAsync({ pos_variants: { upsert: [{ ...variants[1], deletedAt: "2026-03-14" } as Variant] } });
  await screen.press("Import 2 records");
  await screen.until(() => expect(screen.notices).toEqual(["Row 5: Variant ID was not found: 2."]));
  // Row 2 was right and is not stored either: one bad row stops the whole import. The safety
  // backup had been made by then.
  expect(screen.shop.value("pos_stock_entries")).toBeNull();
  expect(runBackup).toHaveBeenCalledOnce();
});

test("goods that the shop has stay as they are, or take what the file says", async () => {
  const stored = {
    pos_products: [{ id: 1, name: "Tea", status: "Active" }],
    pos_variants: [{ id: 1, productId: 1, sku: "T1", barcode: "T1", price: 10, stock: 1 }],
  };
  const screen = await openScreen(<DataImport />, { stored });
  const prices = () => (screen.shop.value("pos_variants") as { price: number }[]).map(({ price }) => price);
  // T1 is in the shop at 10 and C1 is new, so one product is asked about and one is simply added.
  const file = "Barcode,Name,Rate\nT1,Tea,12\nC1,Coffee,20";

  await check(screen, "Products", file);
  await screen.press("Import 2 records");
  await screen.until(() => screen.find("h2", "1 product already exists"));
  // The backup waits for the answer to the question.
  expect(runBackup).not.toHaveBeenCalled();
  await screen.press("Skip existing");
  await screen.until(() => expect(screen.notices).toEqual(["1 new product added, 1 existing skipped."]));
  expect(prices()).toEqual([10, 20]);

  await check(screen, "Products", file);
  await screen.press("Import 2 records");
  // Coffee came in during the first round, so now both exist. Its price is 20 in the file and in
  // the shop, which is why only Tea counts as replaced.
  await screen.until(() => screen.find("h2", "2 products already exist"));
  await screen.press("Replace existing");
  await screen.until(() => expect(screen.notices).toContain("0 new products added, 1 existing replaced."));
  expect(prices()).toEqual([12, 20]);
});

test("a second wholesaler's goods, numbered as the first one's, come in once their numbers are skipped", async () => {
  const names = ["Tea", "Sugar", "Rice"];
  // The codes run from 101 to 103 for Tea, Sugar and Rice, whose ids start at 0.
  const coded = names.map((_, at) => ({ sku: `${101 + at}`, barcode: `${101 + at}`, price: 10, stock: 1 }));
  const stored = {
    pos_products: names.map((name, id) => ({ id, name, status: "Active" })),
    pos_variants: coded.map((codes, id) => ({ ...codes, id, productId: id })),
  };
  const screen = await openScreen(<DataImport />, { stored });
  const shelf = () => (screen.shop.value("pos_products") as { name: string }[]).map(({ name }) => name).join();
  // Codes 101 to 103 belong to other goods here, although Tea itself is in the file under 102.
  // Only Mug has a code that is free.
  const file = "Code,Name,Rate\n101,Soap,50\n102,Tea,12\n103,Comb,30\n104,Mug,90";

  await check(screen, "Products", file);
  screen.find("p", '3 rows would stay out: barcode 101, for one, is "Soap" in the file and "Tea" in the shop.');
  await screen.press("Import 4 records");
  const question = await screen.until(() => screen.find("[role=dialog]", "Other products have these barcodes"));
  expect(question.textContent).toContain("go back to mapping and choose Skip under Barcode");
  // Mug comes in alone; the three others leave the shop's goods untouched.
  await screen.press("Import the others");
  const left = "1 new product added. 3 rows stayed out: other products have their barcodes.";
  await screen.until(() => expect(screen.notices).toEqual([left]));
  expect(shelf()).toBe("Tea,Sugar,Rice,Mug");

  await check(screen, "Products", file);
  await screen.press("← Back to mapping");
  // Without barcodes the goods are matched by name. Soap and Comb are new, Tea and Mug exist, and
  // of these two only Tea has another price: 12 instead of 10. That makes two added and one
  // replaced.
  await screen.choose("Barcode", "__skip__");
  await screen.press("Validate");
  await screen.until(() => screen.find("h2", "Validation Summary"));
  await screen.press("Import 4 records");
  await screen.until(() => screen.find("h2", "2 products already exist"));
  await screen.press("Replace existing");
  await screen.until(() => expect(screen.notices).toContain("2 new products added, 1 existing replaced."));
  expect(shelf()).toBe("Tea,Sugar,Rice,Mug,Soap,Comb");
});

test("the question names what a list would change, and takes nothing without a tick but new prices", async () => {
  const batch = { productId: 1, price: 10, discount: 3, stock: 20, status: "Active" };
  const stored = {
    biz_type: "pharmacy",
    pos_products: [{ id: 1, name: "Panadol", status: "Active" }],
    pos_variants: ["B1", "B2", "B3"].map((code, place) => {
      // The three batches expire in May, June and July of 2027. They belong to one product and
      // share price, discount and stock.
      const attributes = { batch_no: code, expiry_date: `2027-0${place + 5}-01` };
      // Place 0 is falsy, so B1 alone starts as inactive.
      return { ...batch, id: place + 1, sku: code, barcode: code, status: place ? "Active" : "Inactive", attributes };
    }),
  };
  const screen = await openScreen(<DataImport />, { stored });
  // One line for each batch, in the order price, stock, discount, status.
  const shelf = () =>
    (screen.shop.value("pos_variants") as Variant[]).map(({ price, stock, discount, status }) =>
      [price, stock, discount, status].join(" "),
    );
  // B1 leaves its discount empty, which keeps the old one, while B2 writes 0, which ends it. The
  // stock of -5 is not offered as a change, and B3 is not in the list at all.
  const file = "Barcode,Name,Rate,Qty,Discount,Status\nB1,Panadol,12,50,,In Stock\nB2,Panadol,12,-5,0,inactive";
  const replace = async () => {
    await check(screen, "Products", file);
    await screen.press("Import 2 records");
    return screen.until(() => screen.find("[role=dialog]", "2 products already exist"));
  };
  const lines = () => screen.texts("[role=dialog] fieldset label");
  const button = () => screen.find<HTMLButtonElement>("button", "Replace existing");

  expect((await replace()).textContent).toMatch(
    /1 product keeps its discount\. Write 0 under Discount to end it\.1 other batch of these products keeps its price/,
  );
  // The numbers count what would differ: two prices go from 10 to 12, the discount changes for B2
  // alone, and the stock for B1 alone.
  expect(lines()).toEqual(["Sale Price: 2 products", "Discount: 1", "Stock Qty: 1", "Status: 1"]);
  await screen.press("Sale Price: 2 products", "label");
  // With the price unticked nothing is left to take over, so the button is disabled until the tick
  // is back.
  expect(button().disabled).toBe(true);
  await screen.press("Sale Price: 2 products", "label");
  await screen.press("Replace existing");
  // Only the price was ticked, so stock, discount and status stay as they were, and B3 keeps its
  // price of 10.
  await screen.until(() => expect(shelf()).toEqual(["12 20 3 Inactive", "12 20 3 Active", "10 20 3 Active"]));

  await replace();
  // The prices agree by now, so their line is gone and nothing is ticked in advance. The first
  // line carries the noun, whichever line it is.
  expect(lines()).toEqual(["Discount: 1 product", "Stock Qty: 1", "Status: 1"]);
  expect(button().disabled).toBe(true);
  expect(screen.texts("[role=dialog] p").join()).not.toContain("sold or received since");
  await screen.press("Stock Qty: 1", "label");
  // The warning about goods sold or received in the meantime belongs to the stock and appears with
  // its tick.
  expect(screen.texts("[role=dialog] p").join()).toContain("sold or received since");
  await screen.press("Discount: 1 product", "label");
  await screen.press("Replace existing");
  // B1 takes the stock of 50, and B2 loses its discount but keeps its stock of 20. The status was
  // not ticked, so both keep theirs.
  await screen.until(() => expect(shelf()).toEqual(["12 50 3 Inactive", "12 20 0 Active", "10 20 3 Active"]));
});

test("without its safety backup nothing is imported, nor without the right", async () => {
  const customers = "Name,Phone\nAli,0300-1234567";
  // This holds for one call; the default success applies again after it.
  runBackup.mockResolvedValueOnce({ ok: false, error: "The disk is full." });
  const screen = await openScreen(<DataImport />);
  await check(screen, "Customers", customers);
  await screen.press("Import 1 record");
  await screen.until(() => expect(screen.notices).toEqual(["The disk is full."]));
  expect(screen.shop.value("pos_customers")).toBeNull();

  const guest = await openScreen(<DataImport />, { may: () => false });
  // A user without the right gets through the check, and is turned away when the import is to
  // start.
  await check(guest, "Customers", customers);
  await guest.press("Import 1 record");
  expect(guest.notices[0]).toContain("Your role cannot create on Data Import");
  // That one call is the failed backup of the first screen: the guest's attempt did not get as far
  // as asking for one.
  expect(runBackup).toHaveBeenCalledOnce();
});

/** A host that reads backups of other programs; the test says what its job says. */
function standInImporter(answer: ImportResponse) {
  // Every command is kept in the order it was sent, so a test can look at the last one.
  const asked: ImportCommand[] = [];
  const listeners = new Set<(event: ImportEvent) => void>();
  window.posImporter = {
    request: async (command) => {
      asked.push(command);
      // Opening a source gives the prepared answer; a commit or a cancel gets an empty one, and
      // what follows comes as events.
      return command.op === "choose" || command.op === "open" ? answer : {};
    },
    openFile: async () => answer,
    subscribe: (callback) => {
      listeners.add(callback);
      return () => void listeners.delete(callback);
    },
  };
  // Events reach every listener inside `act`, so the screen has been drawn again before the test
  // goes on.
  return { asked, say: (event: ImportEvent) => act(async () => listeners.forEach((hear) => void hear(event))) };
}

/**
 * Tests make other ids by replacing a "6", which changes just the first character.
 */
const jobId = "6f1f9f0e-0000-4000-8000-000000000000";
/**
 * Two branches force a choice before the import, and the table's single mapping has an id that
 * differs from the table's name.
 */
const preview = {
  jobId,
  filename: "old.bak",
  format: "mssql-bak",
  profile: "Candela",
  warnings: ["The file breaks off."],
  branches: [
    { id: "1", name: "Saddar" },
    { id: "2", name: "Clifton" },
  ],
  tables: [{ name: "Goods", rowCount: 3, columns: ["id"], mappings: [{ id: "goods", entity: "product" as const }] }],
};

test("a backup is read, chosen from and imported, and its end is heard before the answer that names the job", async () => {
  const host = standInImporter({ jobId });
  const { press, find, choose: pick, texts, until, page } = await openScreen(<DataImport />);
  await press("Choose backup");
  await host.say({ type: "preview", jobId, preview });
  // A backup being read takes the method cards away.
  expect(texts("h2")).not.toContain("Choose import method");
  expect(texts("details[open] li")).toEqual(["The file breaks off."]);
  const button = (name = "Import selected data") => find<HTMLButtonElement>("button", name);
  // The backup has two branches and none is chosen yet.
  expect(button().disabled).toBe(true);
  await pick("Choose branch from this backup", "2");
  await pick("Import mode", "replace");
  // Replacing needs a tick of its own, besides the branch.
  expect(button().disabled).toBe(true);
  await press("Replace existing records", "label");
  await press("Import selected data");
  // The command carries the id of the mapping, not the name of the table, and the branch as
  // `shopId`.
  expect(host.asked.at(-1)).toEqual({
    op: "commit",
    jobId,
    selected: ["goods"],
    mode: "replace",
    shopId: "2",
    applyShopProfile: false,
  });
  await host.say({ type: "progress", jobId, percent: 0, message: "Mapping source records" });
  // While records are being mapped the job can still be given up; once they are being committed it
  // cannot.
  expect(button("Cancel").disabled).toBe(false);
  await host.say({ type: "progress", jobId, percent: 40, message: "Committing imported data" });
  expect(page.querySelector("progress")?.value).toBe(40);
  expect(button("Cancel").disabled).toBe(true);
  const summary = { imported: 3, skipped: 1, issues: [{ table: "Goods", row: 2, reason: "No name", count: 1 }] };
  await host.say({
    type: "done",
    jobId,
    summary: { ...summary, byEntity: { product: 3 }, backupPath: "/data/import-backups/copy.db", warnings: [] },
  });
  await until(() => find("h2", "Imported 3; skipped 1"));
  // The folder follows from the backup's path: /data/import-backups/copy.db belongs to
  // /data/pos.db.
  find("p", "Move /data/pos.db into another folder first, together with pos.db-wal");
  expect(texts("[aria-label=Problems] li")).toEqual(["Goods, row 2: No name (1)"]);

  // The next source ends before its request is answered, and takes the place of one that another window has left.
  const choosing = window.posImporter as NonNullable<typeof window.posImporter>;
  const other = jobId.replace("6", "7");
  // The events are sent from within the request, before it returns, so at that moment the page
  // does not know the id of its job. A job that proves to be another's must show nothing, while
  // the error has to be remembered until the answer names its job.
  choosing.request = async () => {
    await host.say({ type: "cancelled", jobId: jobId.replace("6", "8") });
    expect(texts("[role=alert]")).toEqual([]);
    await host.say({ type: "error", jobId: other, error: "This is no backup." });
    return { jobId: other };
  };
  await press("Choose backup");
  expect(texts("[role=alert]")).toEqual(["This is no backup. You can also choose a CSV/JSON file instead."]);
  expect(texts("button")).toContain("Choose backup");
});

test("who leaves gives a source up, but an import that was begun goes on and can be found again", async () => {
  const host = standInImporter({ jobId });
  const screen = await openScreen(<Coming />);
  await screen.press("Choose backup");
  await host.say({ type: "preview", jobId, preview });
  await screen.press("Leave or come");
  // Nothing had been committed, so leaving ends the job.
  expect(host.asked.at(-1)).toEqual({ op: "cancel", jobId });

  await screen.press("Leave or come");
  await screen.press("Choose backup");
  // Without branches there is nothing to choose, and the import can start at once.
  await host.say({ type: "preview", jobId, preview: { ...preview, branches: [] } });
  await screen.press("Import selected data");
  await screen.press("Leave or come");
  // The last command is still the commit: leaving has sent no cancel after it.
  expect(host.asked.at(-1)?.op).toBe("commit");
  await screen.press("Leave or come");
  await host.say({ type: "progress", jobId, percent: 70, message: "Committing imported data" });
  // The page was mounted anew and has lost its own state, yet it shows the progress of the running
  // job.
  expect(screen.texts("[role=status]")).toContain("Committing imported data");
  await screen.press("Leave or come");
  const summary = { imported: 3, skipped: 1, issues: [], byEntity: {}, backupPath: "", warnings: [] };
  // The end comes while the page is away, so it is told as a notice.
  await host.say({ type: "done", jobId, summary });
  expect(screen.notices).toEqual(["The import has finished: 3 imported, 1 skipped."]);
});

test("a mapping by hand waits for the tables that it refers to, and nobody's question is answered by leaving", async () => {
  const host = standInImporter({ jobId });
  const screen = await openScreen(<Coming />);
  await screen.press("Choose backup");
  const tables = ["Prices", "Goods"].map((name) => ({ name, rowCount: 2, columns: ["Id", "Item", "Price"] }));
  // This backup has tables without mappings, so the user has to say what each one becomes.
  const found = { ...preview, profile: "Manual column mapping", branches: [], tables };
  await host.say({ type: "preview", jobId, preview: found });
  await screen.press("Add table mapping");
  await screen.choose("Becomes", "saleLine");
  expect(screen.page.textContent).toContain("off each piece");
  await screen.choose("Becomes", "ledger");
  expect(screen.page.textContent).toContain("Leave out a table of customers' payments.");
  // Labels and choices, made in this order: the table, what it becomes, then its columns.
  const chosen = { "Source table": "Prices", Becomes: "price", "Primary key": "Id", variantId: "Item", price: "Price" };
  for (const [label, value] of Object.entries(chosen)) await screen.choose(label, value);
  const button = () => screen.find<HTMLButtonElement>("button", "Import selected data");
  expect(screen.page.textContent).toContain("Without it, the old numbers would be taken for your own.");
  // `variantId` holds numbers of the old program. Until its source table is named, they could be
  // mistaken for numbers of this shop, so the import stays locked.
  expect(button().disabled).toBe(true);
  await screen.choose("variantId refers to source table", "Goods");
  expect(screen.page.textContent).not.toContain("Without it");
  expect(button().disabled).toBe(false);

  await screen.press("Import selected data");
  // The host asks whether the data belongs to a program imported before. `another` is the number
  // to send when it does not.
  const question = { programs: [{ program: 1, names: ["Tea"] }], another: 2, names: ["Soap"] };
  await host.say({ type: "question", jobId, question });
  await screen.press("No, other data");
  // The answer is the commit once more, with program 2 and the same mapping by hand.
  expect(host.asked.at(-1)).toMatchObject({
    op: "commit",
    program: 2,
    mappings: [{ references: { variantId: "Goods" } }],
  });
  await screen.press("Leave or come");
  // This time the question arrives with nobody there to answer it. The job is cancelled and a
  // notice says why, instead of one of the answers being assumed.
  await host.say({ type: "question", jobId, question });
  expect(host.asked.at(-1)).toEqual({ op: "cancel", jobId });
  expect(screen.notices).toEqual([expect.stringContaining("Nothing was imported, because there is a question")]);
});

/** Goes to another page, and comes back. */
function Coming() {
  // Each return mounts the import page anew, so whatever survives is held outside it.
  const [isHere, setHere] = useState(true);
  return (
    <>
      <button type="button" onClick={() => setHere(!isHere)}>
        Leave or come
      </button>
      {isHere && <DataImport />}
    </>
  );
}

test("a locked database asks for its password; a spreadsheet goes to the other method", async () => {
  const host = standInImporter({ jobId });
  const { press, type, texts, until, find } = await openScreen(<DataImport />);
  await press("Choose backup");
  // The error names the file, which lets the page open it again with a password and without
  // another choice.
  const locked = { type: "error", jobId, error: "Locked", filePath: "/old.accdb" } as const;
  await host.say({ ...locked, code: "password_required" });
  await type("Database password", "1234");
  await press("Open", "button[type=submit]");
  expect(host.asked.at(-1)).toEqual({ op: "open", filePath: "/old.accdb", password: "1234" });
  // The form stays for another attempt, and says that the last password was wrong.
  await host.say({ ...locked, code: "password_wrong" });
  expect(texts("form p")).toContain("That password was not correct. Try again.");

  // A host that answers with a file instead of a job: the page switches to the spreadsheet method
  // and hands the file over.
  standInImporter({ manualFile: { name: "goods.csv", dataBase64: btoa("Name,Rate\nTea,12") } });
  await press("Choose backup");
  await until(() => find("p", "Selected file: goods.csv."));
  // The file is there already, so this step leads straight to the mapping.
  await press("Next: Upload File →");
  await until(() => find("h2", "Map columns"));
});

test("in a shop of several PCs its administrator imports products, and everybody else reads where", async () => {
  const cashier = await openScreen(<DataImport />, { user: { multiCounter: true }, may: () => false });
  expect(cashier.texts("h2")).toEqual(["Import on the server PC"]);

  // A minimal connection to the shop's server. It is removed when the test ends, also if it fails,
  // since the clean-up after each test leaves it alone.
  const counter = { customer: async () => ({ ok: true, data: {} }) };
  window.posCounter = counter as unknown as typeof window.posCounter;
  onTestFinished(() => void delete window.posCounter);
  const stored = {
    pos_products: [{ id: 1, name: "Tea", status: "Active" }],
    pos_variants: [{ id: 1, productId: 1, sku: "T1", barcode: "T1", price: 12, stock: 1 }],
  };
  const screen = await openScreen(<DataImport />, { user: { multiCounter: true }, stored });
  // One method and one module: no host reads backups here, and a shared shop is not offered the
  // Kavro backup.
  expect(screen.texts(".import-choice .font-strong")).toEqual(["CSV / Excel / JSON", "Products"]);
  // T1 costs 12 in the shop as well. The quantity of 50 differs from the stock of 1, but does not
  // make the row count as new.
  await check(screen, "Products", "Barcode,Name,Rate,Qty\nT1,Tea,12,50");
  screen.find("[role=status]", "Nothing in this file is new. 1 product is in the shop already.");
  expect(screen.find<HTMLButtonElement>("button", "Import 0 records").disabled).toBe(true);

  await screen.press("← Back to mapping");
  // With the price taken from the Qty column, Tea would cost 50 instead of 12, and there is
  // something to replace.
  await screen.choose("Sale Price", "Qty");
  await screen.press("Validate");
  await screen.until(() => screen.find("h3", "New prices, as they will be in the shop"));
  // The example shows the stock of the shop, 1, and not the 50 of the file.
  expect(screen.texts("[aria-label=Examples] tbody td")).toEqual(["Tea", "Rs. 50", "—", "1", "T1"]);
  await screen.press("Replace existing…");
  await screen.until(() => screen.find("h2", "1 product already exists"));
  expect(runBackup).not.toHaveBeenCalled();
});

test("what the shop server has refused of a list is a warning", async () => {
  const refused = { error: "Barcode S1 is on Soap.", code: "BARCODE_IN_USE" };
  // The request itself succeeds; the refusal of the goods lies inside its data.
  const answer = (data: object) => async () => ({ ok: true, data });
  const counter = { customer: answer({}), addProducts: answer({ saved: 0, refused }) };
  window.posCounter = counter as unknown as typeof window.posCounter;
  onTestFinished(() => void delete window.posCounter);
  const screen = await openScreen(<DataImport />, { user: { multiCounter: true } });
  await check(screen, "Products", "Barcode,Name,Rate,Qty\nS1,Salt,50,9");
  await screen.press("Import 1 record");
  await screen.until(() => expect(screen.notices).toHaveLength(2));
  // The warning gives the name from the file along with the server's reason.
  expect(vi.mocked(showToast.warning).mock.lastCall?.[0]).toBe('"Salt" stays out: Barcode S1 is on Soap.');
});

// Tea sells for 500 − 20 = 480, and a carton of 12 for 12 × 480 = 5,760. Sugar is priced by the
// kilogram because of its unit. Rice has a price of 0, which is shown as a dash. Salt is left out
// although it comes before Rice, so the examples are not simply the first three rows.
test.each([
  [
    "Item,Brand,Sale Price,Discount,Purchase Rate,Qty,Unit,Code,Pcs/Ctn",
    ["Sugar,,140,,120,40.5,Kg,", "Tea,Tapal,500,20,450,,Box,T1,12", "Salt,,50,,,9,Box,", "Rice,,0,,,9,Box,R1"],
    ["Sugar|Rs. 140 per kg|Rs. 120|40.5 kg|—", "Tea|Rs. 480Rs. 5,760 for a carton of 12|Rs. 450|—|T1", "Rice|—|—|9|R1"],
  ],
])("a list with %s shows three of its goods as they will be", async (names, goods, expected) => {
  const screen = await openScreen(<DataImport />, { stored: { biz_type: "grocery" } });
  await check(screen, "Products", [names, ...goods].join("\n"));
  const rows = [...screen.page.querySelectorAll("[aria-label=Examples] tbody tr")];
  // The cells of a row are joined with bars, and a dash stands for what the file does not give.
  expect(rows.map((row) => Array.from(row.children, ({ textContent }) => textContent).join("|"))).toEqual(expected);
  // Each heading is followed directly by the file's columns that it is made from, as in "Name" and
  // "Item".
  expect(screen.texts("[aria-label=Examples] th")).toEqual([
    ...["NameItem", "Sells forSale Price − Discount", "CostsPurchase Rate", "In stockQty", "BarcodeCode"],
  ]);
});
