// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { stockOf } from "../../catalogue/testing/goods";
import { DraftStore, TabDrafts } from "../../core/posDrafts";
import { openScreen } from "../../core/testing/openScreen";
import { POSSales } from "../screen/POSSales";

// jsdom can't lay a receipt out.
vi.mock("../receipt/ReceiptDialogBody", () => ({ ReceiptDialogBody: () => null }));

const MAY = { canEditCart: true, canDeleteCartItem: true, canClearCart: true, canCompleteSale: true };
const SEARCH = "Search or scan a product";

/**
 * Opens a till on an empty draft. The stock decides the refusals: Sugar runs out after two, Tea
 * has none, and Rice is sold loose by the Kg. The cases reach Urea, Sugar and Tea by the codes
 * 1001, 1002 and 1003.
 */
async function openTill() {
  const { stored } = stockOf(
    { id: 1, name: "Urea" },
    { id: 2, name: "Sugar", stock: 2 },
    { id: 3, name: "Tea", stock: 0 },
    { id: 4, name: "Rice", about: { unit: "Kg", loose: "Yes" } },
  );
  const screen = (
    <TabDrafts value={new DraftStore()}>
      <POSSales />
    </TabDrafts>
  );
  const till = await openScreen(screen, { stored, posPermissions: MAY });
  // A clock moved by hand gives the key events their times, so the speed of the keys doesn't
  // depend on how fast the test runs.
  let clock = 10_000;
  const later = (milliseconds: number) => {
    clock += milliseconds;
    return { at: clock };
  };
  // The keys follow each other by 5 ms after a pause of a second, and go to the page because the
  // focus is taken away first.
  const scan = async (code: string) => {
    later(1_000);
    (document.activeElement as HTMLElement | null)?.blur();
    for (const key of [...code, "Enter"]) await till.key(key, document.body, later(5));
  };
  // Enter comes two seconds later in the search field, as from somebody typing.
  const find = async (text: string) => {
    await till.type(SEARCH, text);
    await till.key("Enter", till.field(SEARCH), later(2_000));
  };
  // Gives an empty string when the bill lists nothing as missing.
  const missing = () => till.texts("[aria-label='Not on this bill'] strong").join();
  return { ...till, scan, find, missing };
}
type Till = Awaited<ReturnType<typeof openTill>>;

test.each<[what: string, hands: (till: Till) => Promise<void>, missing: string]>([
  ["an unknown code", ({ scan }) => scan("QX-99"), "QX-99, nothing found"],
  ["a barcode that is typed", ({ find }) => find("3*8969999999994"), "3 × 8969999999994, nothing found"],
  ["what has no quantity that could be read", ({ find }) => find("3*3*1001"), "Urea, “3*3*” is no quantity"],
  [
    "it no more once it was scanned again",
    async ({ find, scan }) => {
      // The unreadable quantity is refused first; the scan of the same goods then settles it.
      await find("3/1001");
      await scan("1001");
    },
    "",
  ],
  ["no word that finds nothing", ({ find }) => find("biscuits"), ""],
  [
    "what lies on the counter twice",
    async ({ scan }) => {
      // The second QX-99 joins the first and moves behind Tea, which is why Tea comes first in the
      // expected text. Urea is sold and not named.
      for (const code of ["QX-99", "1003", "QX-99", "1001"]) await scan(code);
    },
    "Tea, out of stock. 2 × QX-99, nothing found",
  ],
  [
    "nothing that something else was chosen for",
    async ({ scan, find }) => {
      await scan("1003");
      await scan("QX-99");
      // The choice settles only the latest refusal, QX-99; Tea was refused before it and stays.
      await find("urea");
    },
    "Tea, out of stock",
  ],
  [
    "nothing that was weighed after all, behind something else",
    async ({ scan, find, key, press }) => {
      await scan("1001");
      await find("rice");
      await key("F12");
      // This wait takes real time: the clock of the key events has no effect on it.
      await new Promise((rested) => setTimeout(rested, 750));
      await press("Back to the bill");
      await scan("1001");
      // Rice gets its quantity only here, after another scan came between.
      await find("2*rice");
    },
    "",
  ],
  [
    "no typed name whose goods were scanned over the card that has named it",
    async ({ scan, type, key, press }) => {
      await scan("1002");
      await type(SEARCH, "ure");
      await key("F12");
      await new Promise((rested) => setTimeout(rested, 750));
      // The scanned Urea is what "ure" was typed for, so nothing is left to name.
      await scan("1001");
      await press("Back to the bill");
      await key("F12");
    },
    "",
  ],
  [
    "a typed name again where something else was scanned over its card",
    async ({ scan, type, key, press }) => {
      await scan("1002");
      await type(SEARCH, "ure");
      await key("F12");
      await new Promise((rested) => setTimeout(rested, 750));
      // Sugar doesn't answer to "ure", so the typed name is still open after the same steps as in
      // the case before.
      await scan("1002");
      await press("Back to the bill");
      await key("F12");
    },
    "“ure”, which wasn't entered",
  ],
  [
    "nothing that somebody has counted since",
    async ({ scan, press }) => {
      // Two of the four scans exceed the stock of 2. Removing the line by hand drops that notice
      // with it.
      for (let pack = 0; pack < 4; pack += 1) await scan("1002");
      await press("Remove Sugar");
    },
    "",
  ],
  [
    "it again with its line",
    async ({ scan, press }) => {
      for (let pack = 0; pack < 4; pack += 1) await scan("1002");
      await press("Remove Sugar");
      // Undo restores the notice as well as the line, with both counts: 2 on the bill of 4
      // scanned.
      await press("Undo remove");
    },
    "2 of 4 Sugar, only 2 in stock",
  ],
  [
    "it again with the sale",
    async ({ scan, press }) => {
      await scan("QX-99");
      await press("Clear");
      // The same undo button brings back a cleared sale, here one that held a notice and no goods.
      await press("Undo remove");
    },
    "QX-99, nothing found",
  ],
  [
    "nothing that a customer before wanted alone",
    async ({ scan, key }) => {
      // Tea is refused, so the bill has no line when F12 is pressed; the next scan starts without
      // the old notice.
      await scan("1003");
      await key("F12");
      await scan("1001");
    },
    "",
  ],
  [
    "nothing of a sale that was cleared",
    async ({ scan, press }) => {
      await scan("QX-99");
      await press("Clear");
    },
    "",
  ],
])("the bill names %s", async (_what, hands, expected) => {
  // Each case opens its own till, so no notice carries over from the one before.
  const till = await openTill();
  await hands(till);
  expect(till.missing()).toBe(expected);
});
