// @vitest-environment jsdom
import { act } from "react";
import { afterEach, expect, test } from "vitest";
import type { ShopStockRequest } from "../../../shared/bridge/stockCommands";
import { localDay } from "../../../shared/day/businessDay";
import { expiryText } from "../../../shared/day/expiry";
import { openScreen } from "../../core/testing/openScreen";
import { applyStockChanges } from "../testing/applyStockChanges";
import { Inventory } from "./Inventory";

afterEach(() => {
  // The shop server test puts a stub on the window. Left there, it would reach the tests that
  // follow.
  delete window.posCounter;
});

/**
 * `more` is spread last, so a test can replace any default. The cost of 12.4 is chosen so that the
 * rounding of totals shows.
 */
const variant = (id: number, more: object) => ({
  ...{ id, productId: 1, sku: `S${id}`, barcode: `S${id}`, price: 100, cost: 12.4, discount: 0, lowStockLimit: 0 },
  ...{ stock: 10, externalId: `mc:v${id}`, ...more },
});
/**
 * One day of milliseconds back from now, so both batches have expired on whatever day the tests
 * run.
 */
const yesterday = localDay(Date.now() - 86_400_000);

/**
 * Opens the screen over stored rows and adds helpers to what `openScreen` returns. The godown is
 * deliberately named "Shop", so that code which tells places apart by name would be caught.
 */
async function openInventory(address: string, { multiCounter = false, mayEdit = true } = {}) {
  const stored = {
    biz_type: "pharmacy",
    godown_settings: { enabled: true, name: "Shop" },
    pos_suppliers: [{ id: 7, name: "Metro" }],
    pos_products: [{ id: 1, name: "Syrup", supplierId: 7, status: "Active", attributes: {} }],
    pos_variants: [
      variant(1, { godownStock: 8, attributes: { batch_no: "B1", expiry_date: yesterday } }),
      variant(2, { stock: 3, attributes: { batch_no: "B2", expiry_date: yesterday } }),
    ],
  };
  const user = { name: "Sana", multiCounter };
  const screen = await openScreen(<Inventory />, { stored, user, may: () => mayEdit, address });
  const { shop, page, press, find, field, key, until } = screen;
  await until(() => expect(page.textContent).toContain("Syrup"));
  return {
    ...screen,
    variants: () => shop.value("pos_variants"),
    moves: () => shop.value("pos_stock_moves"),
    openDialog: async (name: string) => {
      // Opens the menu by keyboard on the header's button, since the rows have "Actions" buttons
      // too.
      await key("Enter", find("header button", "Actions"));
      await press(name);
      await until(() => field("Product *"));
    },
    chooseItem: async (text: string) => {
      // The click that opens the list has an `act` of its own, because the options must be
      // rendered before one can be found.
      await act(async () => field("Product *").click());
      await act(
        async () => void find('[role="option"]', text).dispatchEvent(new MouseEvent("mousedown", { bubbles: true })),
      );
    },
    /** Enter, twice. */
    send: () =>
      act(async () => {
        // Two submits with no wait between them, as when Enter is hit twice. The tests then expect
        // one change.
        document.querySelector("form")?.requestSubmit();
        document.querySelector("form")?.requestSubmit();
      }),
  };
}

test("goods are carried once, also out of a godown that is called like the shop", async () => {
  const { openDialog, chooseItem, type, send, shop, variants, page, notices, until } =
    await openInventory("/inventory");
  await openDialog("Transfer Stock");
  // The first batch has 10 in stock with 8 in the godown, which leaves 10 - 8 = 2 in the shop.
  await chooseItem("Shop: 2, Shop: 8");
  // 1.5 is below the 8 in the godown, so the form can be sent, and the refusal comes from the rule
  // on whole units.
  await type("Quantity", "1.5");
  await send();
  await until(() => expect(notices).toEqual(["Enter a whole quantity for this unit."]));

  await type("Quantity", "3");
  await send();
  await until(() =>
    expect(page.textContent).toContain(
      `Recent ActivityTransferSyrup (Batch B1 · ${expiryText(yesterday)})+3Shop → Shop`,
    ),
  );
  // The godown goes from 8 to 5 while the total stays 10. Had both submits counted, it would be at
  // 2. The empty object stands for the second batch, whose values aren't checked.
  expect(variants()).toMatchObject([{ stock: 10, godownStock: 5 }, {}]);
  expect(shop.value("pos_godown_moves")).toMatchObject([{ qty: 3, to: "dukaan", reason: "To shop", user: "Sana" }]);
  expect(notices.slice(1)).toEqual(["3 Syrup moved to Shop"]);
});

test("goods are found by a word within their name, where none begins with it", async () => {
  const { texts, type, until } = await openInventory("/inventory?search=rup");
  expect(texts("tbody").join()).toContain("Syrup");
  // The letters still occur inside "Syrup", but with "=" before them the row must disappear.
  await type("Search by product name, barcode...", "=rup");
  await until(() => expect(texts("tbody").join()).not.toContain("Syrup"));
});

test("damage leaves the stock once, first what stands in the shop", async () => {
  const { openDialog, chooseItem, type, choose, send, variants, moves, texts, until } =
    await openInventory("/inventory?search=syrup");
  await openDialog("Report Damage");
  await chooseItem("Shop: 2, Shop: 8");
  await type("Damaged Quantity", "3");
  await choose("Damage Reason", "Water damage");
  await send();
  await until(() => expect(texts('[role="dialog"]')[0]).toContain("Damage Reported"));
  // The shop's 2 go first and the third comes from the godown, 8 - 1 = 7, while the total falls
  // from 10 to 7.
  expect(variants()).toMatchObject([{ stock: 7, godownStock: 7 }, {}]);
  expect(moves()).toMatchObject([{ qty: -3, reason: "Damage", note: "Water damage", type: "adjustment" }]);
  await act(async () => document.querySelector<HTMLElement>('[role="dialog"] header button')?.click());
  // Focus returns to the menu button even though the form it was opened with had already been
  // replaced by the confirmation.
  expect(document.activeElement?.textContent).toBe("Actions");
});

test("what has expired is written off as it was shown, all of it or none", async () => {
  const { press, variants, moves, page, notices, until } = await openInventory("/inventory?view=expiry");
  // 13 pieces at 12.4 make 161.2, shown as 161.
  expect(page.textContent).toContain("2 expired · Rs. 161");
  await press("Write off expired");
  // Something is sold in the same moment.
  void applyStockChanges([{ productId: 2, delta: -2, type: "sale", reason: "Sale", user: "Omar" }]);
  // The write-off still asks for the 3 it showed, but the sale has left 1, and 1 - 3 = -2 is
  // refused.
  await press("Write off");
  await until(() => expect(notices).toEqual(["Not enough stock: 1 on hand cannot go to -2."]));
  // The first batch had enough and still stays at 10, because one failing line holds back the
  // whole write-off.
  expect(variants()).toMatchObject([{ stock: 10 }, { stock: 1 }]);

  await press("Write off expired");
  await press("Write off");
  await until(() => expect(notices).toHaveLength(2));
  expect(variants()).toMatchObject([{ stock: 0 }, { stock: 0 }]);
  // The newest moves stand first, so the last one is the sale. The refused attempt has left no
  // move, or there would be more than three.
  expect(moves()).toMatchObject([
    { qty: -10, reason: "Expired" },
    { qty: -1, note: expect.stringMatching(/^Batch B2 · Exp/) },
    {},
  ]);
});

test("a batch that goes back is the supplier's debt", async () => {
  const { shop, press, moves, notices, until } = await openInventory("/inventory?view=expiry");
  await press("Return");
  // The second batch goes back: 3 pieces at 12.4 are 37.2, claimed as 37.
  await press("Return Rs. 37");
  await until(() => expect(notices).toEqual(["3 returned to Metro · Rs. 37 claimed"]));
  const [move] = moves() as { externalId: string }[];
  expect(move).toMatchObject({ productId: 2, qty: -3, reason: "Returned to supplier" });
  // The stock move and the ledger entry share one id, which ties the debt to the goods that left.
  const claim = { id: move?.externalId, party: "supplier", partyId: "7", type: "return", debit: 37, credit: 0 };
  expect(shop.value("pos_ledger_txns")).toMatchObject([{ ...claim, documentId: claim.id, refNo: claim.id }]);
});

// Run with two answers of the server. If it names a claimed amount, the notice repeats that
// amount, 36, and not the 37 on the button. Without one, the notice must say that the claim is
// still to be made.
test.each([
  [{ claimed: 36 }, /^3 returned to Metro · Rs. 36 claimed$/],
  // A shop server of an older version.
  [{}, /Rs. 37 were not claimed from Metro. Add the return SRT-/],
])("a shop server takes the goods out and claims them in one change: %j", async (done, said) => {
  const asked: unknown[] = [];
  const stock = async (request: ShopStockRequest) => {
    // Other requests get the same answer but aren't recorded, so `asked` holds the submitted
    // commands alone.
    if (request.op === "submit") asked.push(request.command);
    return { ok: true, data: { changes: [{ afterMilli: 0 }], ...done } };
  };
  const customer = async () => ({ ok: true });
  window.posCounter = { stock, customer } as unknown as typeof window.posCounter;
  const { shop, press, moves, notices, until } = await openInventory("/inventory?view=expiry", { multiCounter: true });
  await press("Return");
  await press("Return Rs. 37");
  await until(() => expect(notices).toEqual([expect.stringMatching(said)]));
  // Goods and claim travel in one command. Quantities go out in thousandths, so 3 pieces become
  // -3,000, and `mc:v2` is sent as "v2".
  expect(asked).toMatchObject([
    {
      type: "adjustment",
      claim: { supplier: "Metro", amount: 37, entry: { supplierId: 7 } },
      lines: [{ variantId: "v2", quantityMilli: -3_000, reason: "Returned to supplier" }],
    },
  ]);
  // The server does the booking in this mode, so the local moves and ledger must stay unwritten.
  expect([moves(), shop.value("pos_ledger_txns")]).toEqual([null, null]);
});

test("without the right to it nothing changes", async () => {
  const { press, moves, notices, until } = await openInventory("/inventory?view=expiry", { mayEdit: false });
  await press("Write off expired");
  await press("Write off");
  await press("Return");
  await press("Return Rs. 37");
  // One notice for each of the two refused actions.
  await until(() => expect(notices).toHaveLength(2));
  expect(moves()).toBeNull();
});
