// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { expect, test } from "vitest";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import type { GodownMove } from "../../../shared/records/stock";
import { OrdersProvider } from "../../core/providers/orders";
import { openRealShop } from "../../core/testing/realShop";
import type { PrintableOrder } from "../../printing";
import { GodownSlipButton } from "./GodownSlipButton";
import { godownSlipHtml } from "./godownSlip";
import { transferSlipHtml } from "./transferSlip";

// React expects this flag where `act` is used and warns about each update without it.
(globalThis as { IS_REACT_ACT_ENVIRONMENT?: boolean }).IS_REACT_ACT_ENVIRONMENT = true;

/**
 * The name doubles as `cartId`, by which the returns further down refer to a line. `more` is
 * spread last, so it can override `fromGodown`.
 */
const line = (name: string, quantity: number, more = {}) => ({
  cartId: name,
  name,
  quantity,
  fromGodown: true,
  ...more,
});
/**
 * Of these four lines two must not reach the slip: "Shelf" isn't from the godown and "None" has a
 * quantity of 0. The angle brackets in the name of the urea would be read as a tag if they weren't
 * escaped.
 */
const sale = (more = {}) =>
  ({
    id: "INV-7",
    time: "2025-03-05T09:07:00.000Z",
    items: [
      line("Shelf", 1, { fromGodown: false }),
      line("Urea <50 kg>", 2.5, { unit: "Kg", size: "Large" }),
      line("None", 0),
      line("DAP", 4),
    ],
    ...more,
  }) as unknown as PrintableOrder;

/** The text of a slip, and the same of its tables: their rows and cells. */
function read(html: string) {
  const page = new DOMParser().parseFromString(html, "text/html");
  // Drops whatever isn't printable ASCII, so that only the English half of a label is compared.
  // The spaces between Urdu words survive that and are trimmed from the ends.
  const cells = (row: HTMLTableRowElement) =>
    [...row.cells].map((cell) => cell.textContent?.replace(/[^ -~]/g, "").trim());
  return {
    title: page.querySelector("h2")?.textContent ?? "",
    rows: [...page.querySelectorAll("tr")].map(cells),
    text: page.body.textContent ?? "",
  };
}

test("the godown's slip lists what the buyer fetches there", () => {
  // Two names are given on purpose: the one on the card wins over the customer's. The CNIC comes
  // from the card since the bill has none, and the village, which is missing in both, must leave
  // no row.
  const buyer = { kissanCard: { name: "Aslam", cnic: "35202-1" }, customerName: "Bilal", cashier: "Ali" };
  const slip = read(godownSlipHtml(sale(buyer), { name: "A & B", phone: "042" }, "Back Store", "@font-face {}"));
  expect(slip.title).toBe("Back Store Delivery Slipگودام ڈیلیوری سلپ");
  expect(slip.text).toContain("A & B");
  // The sale was at 09:07 UTC, so 14:07 holds only where the tests run five hours ahead of UTC.
  // The numbering starts at 1 after the filtering, which makes the urea number 1 although it is
  // second in the sale.
  expect(slip.rows).toEqual([
    ["Bill no", "INV-7"],
    ["Date", "05-03-2025 14:07"],
    ["Buyer", "Aslam"],
    ["CNIC", "35202-1"],
    ["Issued by", "Ali"],
    ["#", "Item", "Qty"],
    ["1", "Urea <50 kg>Large", "2.5 Kg"],
    ["2", "DAP", "4"],
  ]);
  expect(read(godownSlipHtml(sale(), { name: "A" }, "Godown")).rows[2]).toEqual(["Buyer", "Walk-in"]);
});

test.each([
  ["godown", "Shop", "Back Store"],
  ["dukaan", "Back Store", "Shop"],
] as const)("a transfer to the %s leads from %s to %s", (to, from, place) => {
  // An empty note must leave its row out, whereas the missing user leaves an empty "By".
  const move = { id: "GM-1", createdAt: "2025-03-05T09:07:00.000Z", to, qty: 2, note: "" } as GodownMove;
  const slip = read(transferSlipHtml(move, { name: "Urea", label: "50 kg", unit: "Bag" }, { name: "A" }, "Back Store"));
  expect(slip.rows).toEqual([
    ["Slip no", "GM-1"],
    ["Date", "05-03-2025 14:07"],
    ["From", from],
    ["To", place],
    ["Item", "Urea50 kg"],
    ["Quantity", "2 Bag"],
    ["By", ""],
  ]);
});

async function show(button: ReactNode) {
  const page = document.body.appendChild(document.createElement("div"));
  // Awaiting `act` lets effects and the updates they cause finish before the text is read.
  await act(async () => createRoot(page).render(button));
  return page;
}

test("a bill has no slip without goods from the godown, nor when all of them came back", async () => {
  const back = (originalOrderId: string, returnQty: number) =>
    ({ id: originalOrderId, originalOrderId, items: [{ cartId: "DAP", name: "DAP", returnQty }] }) as SaleReturn;
  // Both bills have 4 DAP from the godown. All 4 of INV-8 came back, so nothing is left to hand
  // out; of INV-9 one is left, which is enough for a slip.
  const shop = await openRealShop({
    godown_settings: { enabled: true, name: "Back Store" },
    pos_returns: [back("INV-8", 4), back("INV-9", 3)],
  });
  const items = [line("Shelf", 1, { fromGodown: false })];
  expect((await show(<GodownSlipButton order={sale({ items })} />)).textContent).toBe("");
  const ofBill = async (id: string) => {
    const order = sale({ id, items: [line("DAP", 4)] });
    return (
      await show(
        <OrdersProvider>
          <GodownSlipButton order={order} />
        </OrdersProvider>,
      )
    ).textContent;
  };
  // The returns may not be there at the first render, when the button would still show, so the
  // bill is rendered anew until it stays away. This has to come before INV-9: once INV-8 has no
  // button, the returns are known to be loaded, and the next line judges INV-9 with its 3 taken
  // off.
  await expect.poll(() => ofBill("INV-8")).toBe("");
  expect(await ofBill("INV-9")).toMatch(/^Print back store slip/);
  const button = await show(<GodownSlipButton order={sale()} />);
  expect(button.textContent).toBe("Print back store slip · گودام سلپ");
  // The button stays mounted here, so its new text shows that it follows a change of the settings
  // by itself.
  await act(async () => shop.changeOutside({ godown_settings: { enabled: true, name: "Barn" } }));
  expect(button.textContent).toBe("Print barn slip · گودام سلپ");
});
