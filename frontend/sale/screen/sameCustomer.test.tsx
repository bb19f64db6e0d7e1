// @vitest-environment jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import { stockOf } from "../../catalogue/testing/goods";
import { DraftStore, TabDrafts } from "../../core/posDrafts";
import { openScreen } from "../../core/testing/openScreen";
import type { Question } from "../checkout/question";
import { endTurn } from "../draft/emptiedCart";
import { isSaleBegun, type SaleDraft, saleIn } from "../draft/saleDraft";
import { cashSale } from "../testing/cashSale";
import { POSSales } from "./POSSales";
import { askWhoseGoods } from "./saleQuestions";

// jsdom can't lay a receipt out.
vi.mock("../receipt/ReceiptDialogBody", () => ({ ReceiptDialogBody: () => null }));

const MAY = { canEditCart: true, canDeleteCartItem: true, canCompleteSale: true };

const bilal = { customerId: "1", name: "Bilal", phone: "0300", credit: false, paid: "", creditLimit: 0 };
const onAccount = { ...bilal, credit: true };
const CREDIT = { returnId: "RTN-1", orderId: "INV-1", amount: 300 };
/**
 * The draft's wholesale choice alone costs nothing: "Wholesale rates" is asked about only if a
 * line of the cart has this flag as well. So the rows below pair the choice with either article.
 */
const urea = { cartId: "1-", name: "Urea", quantity: 1, price: 100 } as CartLine;
const atWholesale = { ...urea, wholesale: true };

// `asked` holds the details of the question in their order, and an empty list means that no
// question comes at all. A name without credit is never a reason by itself, but it leads the list
// as soon as something costly stands beside it.
test.each<[who: string, chosen: Partial<SaleDraft>, next: CartLine, asked: string[]]>([
  ["pays cash at retail prices", {}, urea, []],
  ["pays cash, with the name on the bill", { account: bilal }, urea, []],
  ["buys on account", { account: onAccount }, urea, ["Customer Bilal, on account"]],
  ["has wholesale rates, without a name", { wholesale: true }, atWholesale, ["Wholesale rates"]],
  ["has wholesale rates", { account: bilal, wholesale: true }, atWholesale, ["Customer Bilal", "Wholesale rates"]],
  ["has rates that the goods don't have", { account: bilal, wholesale: true }, urea, []],
  [
    "pays by card",
    { showSplit: true, splitAmounts: { card: "50", bank: "", easypaisa: "" } },
    urea,
    ["Card payment of Rs. 50"],
  ],
  [
    "pays with a Kissan Card",
    { kissanCard: { name: "Bilal", cnic: "3520112345671", reference: "" } },
    urea,
    ["Kissan Card of Bilal"],
  ],
  ["exchanges", { usedExchange: { returnId: "RTN-1", day: "" } }, urea, ["Exchange credit of Rs. 300"]],
])("whoever %s is asked so much, once, and only after a turn without a bill", async (_who, chosen, next, asked) => {
  const draft = saleIn(new DraftStore());
  const dismissUndo = vi.fn();
  for (const [key, value] of Object.entries({ ...chosen, cart: [next] })) draft.set(key as keyof SaleDraft, value);
  // Reads the cart at each call, because "Next customer" works out the new total from a second
  // call, after the choices are off the draft.
  const saleNow = () => cashSale(draft.get("cart"), [], { exchange: chosen.usedExchange ? CREDIT : null });
  // The question comes as a throw, so it is caught here and handed back; undefined means that the
  // sale may go on.
  const ask = () => {
    try {
      askWhoseGoods(draft, { saleNow, dismissUndo });
    } catch (error) {
      return error as Question;
    }
    return undefined;
  };
  // Asks anew to get at the ways, and takes the one with this label. Where nothing is asked,
  // nothing is taken, so the rows without a question run through the same steps.
  const answer = (label: string) =>
    ask()
      ?.ways.find((way) => way.label === label)
      ?.take?.();

  // The choices are on the draft already, but no turn has ended yet: they are this customer's own.
  expect(ask()).toBeUndefined();
  endTurn(draft);
  expect(ask()?.details ?? []).toEqual(asked);
  answer("Same customer");
  expect(ask()).toBeUndefined();

  // "Same customer" has settled the first end of a turn, so a second one is needed before the
  // other answer can be tried on the same draft.
  endTurn(draft);
  // What the bill comes to now has to be looked at.
  if (asked.length > 0) expect(() => answer("Next customer")).toThrow("Taken off the bill. It comes to Rs. ");
  // The undo is put away just once, and only where "Next customer" was really taken.
  expect([ask(), dismissUndo.mock.calls.length]).toEqual([undefined, asked.length > 0 ? 1 : 0]);
  // With the cart empty, only choices left over can make a sale count as begun. Those that were
  // asked about are gone by now; a mere name, or rates that no line has, were never asked about
  // and are still there.
  draft.set("cart", []);
  expect(isSaleBegun(draft)).toBe(asked.length === 0 && Object.keys(chosen).length > 0);
});

test("after the cart was emptied line by line, somebody says whose the next goods are before a Kissan Card pays", async () => {
  const { stored } = stockOf({ id: 1, name: "Urea" }, { id: 2, name: "Potash" });
  const drafts = new DraftStore();
  const screen = (
    <TabDrafts value={drafts}>
      <POSSales />
    </TabDrafts>
  );
  const till = await openScreen(screen, {
    stored: {
      ...stored,
      pos_customers: [{ id: 1, name: "Bilal", phone: "0300" }],
      biz_type: "agri",
      agri_settings: { kissanCard: true },
    },
    posPermissions: MAY,
  });
  const add = async (code: string) => {
    await till.type("Search or scan a product", code);
    await till.key("Enter", till.field("Search or scan a product"));
  };
  // Nothing is stored before the first bill, hence the empty list.
  const soldBy = () =>
    ((till.shop.value("pos_completed_orders") ?? []) as SaleOrder[]).map((bill) => bill.paymentMethod);
  // An answer counts only once the card has been open for 700 ms, so this waits a little longer,
  // in real time.
  const read = () => act(() => new Promise<void>((rested) => setTimeout(rested, 750)));
  // Urea is the only line, so removing it ends the turn without a bill while the Kissan Card stays
  // filled in. The second article then raises the question.
  const sellAfterEmptied = async (answer: string) => {
    await add("1001");
    await till.press("Kissan Card");
    await till.type("Farmer name", "Allah Ditta");
    await till.type("CNIC", "3520112345671");
    await till.press("Remove Urea");
    await add("1002");
    await till.press("Complete Sale");
    expect(till.texts("[role=dialog] li")).toEqual(["Kissan Card of Allah Ditta"]);
    await read();
    await till.press(answer);
  };

  await sellAfterEmptied("Same customer");
  await till.until(() => expect(soldBy()).toEqual(["Kissan Card"]));
  await till.until(() => expect(till.texts("button").join()).not.toContain("Sale Complete!"));
  await till.key("Enter");

  // The card's payment is off the sale, but the answer has sold nothing yet: there is still the
  // one bill, and a new card shows the changed total.
  await sellAfterEmptied("Next customer");
  expect([soldBy().length, till.texts("[aria-label='Kissan Card payment']")]).toEqual([1, []]);
  // The new card has its own opening time, so it has to be waited for again.
  await read();
  await till.press("Complete Sale");
  await till.until(() => expect(soldBy().sort()).toEqual(["Cash", "Kissan Card"]));
  await till.until(() => expect(till.texts("button").join()).not.toContain("Sale Complete!"));
  await till.key("Enter");
});
