// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import type { GodownMove } from "../../../shared/records/stock";
import { saveGodownSettings } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { openRealShop } from "../../core/testing/realShop";
import type { PrintableOrder } from "../../printing";
import { GodownSlipButton } from "./GodownSlipButton";
import { godownSlipHtml } from "./godownSlip";
import { transferSlipHtml } from "./transferSlip";
import { WhatsAppReceiptButton } from "./WhatsAppReceiptButton";

(globalThis as { IS_REACT_ACT_ENVIRONMENT?: boolean }).IS_REACT_ACT_ENVIRONMENT = true;

const line = (name: string, quantity: number, more = {}) => ({
  cartId: name,
  name,
  quantity,
  fromGodown: true,
  ...more,
});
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
  const cells = (row: HTMLTableRowElement) =>
    [...row.cells].map((cell) => cell.textContent?.replace(/[^ -~]/g, "").trim());
  return {
    title: page.querySelector("h2")?.textContent ?? "",
    rows: [...page.querySelectorAll("tr")].map(cells),
    text: page.body.textContent ?? "",
  };
}

test("the godown's slip lists what the buyer fetches there", () => {
  const buyer = { kissanCard: { name: "Aslam", cnic: "35202-1" }, customerName: "Bilal", cashier: "Ali" };
  const slip = read(godownSlipHtml(sale(buyer), { name: "A & B", phone: "042" }, "Back Store", "@font-face {}"));
  expect(slip.title).toBe("Back Store Delivery Slipگودام ڈیلیوری سلپ");
  expect(slip.text).toContain("A & B");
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

const send = vi.hoisted(() => vi.fn());
vi.mock("../../customers", async (original) => ({ ...(await original<object>()), sendReceiptOnWhatsApp: send }));

afterEach(() => document.body.replaceChildren());

async function show(button: ReactNode) {
  const root = document.body.appendChild(document.createElement("div"));
  await act(async () => createRoot(root).render(button));
  return {
    root,
    box: () => root.querySelector("input"),
    async press() {
      await act(async () => root.querySelector("button")?.click());
    },
    async key(key: string) {
      await act(async () =>
        root.querySelector("input")?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true })),
      );
    },
  };
}

test("a receipt goes to the customer's mobile, or to one that is asked for", async () => {
  await openRealShop({ pos_customers: [{ id: 5, name: "Bilal", phone: "0300-1234567" }] });
  const known = sale({ customerId: "5" });
  await (await show(<WhatsAppReceiptButton order={known} />)).press();
  expect(send).toHaveBeenLastCalledWith(known, "923001234567");

  const said = vi.spyOn(showToast, "error").mockImplementation(() => undefined);
  const outer = vi.fn();
  document.addEventListener("keydown", outer, { capture: true });
  const landline = await show(<WhatsAppReceiptButton order={sale({ customerPhone: "042-35761234" })} />);
  await landline.press();
  expect(landline.box()?.value).toBe("042-35761234");
  expect(said).toHaveBeenCalledWith("Enter a mobile number like 0300 1234567");
  await landline.key("Enter");
  await landline.key("Escape");
  expect(landline.box()).toBeNull();
  expect([send.mock.calls.length, said.mock.calls.length, outer.mock.calls.length]).toEqual([1, 2, 0]);
  document.removeEventListener("keydown", outer, { capture: true });

  const walkIn = await show(<WhatsAppReceiptButton order={sale()} />);
  await walkIn.press();
  expect([walkIn.box()?.value, said.mock.calls.length]).toEqual(["", 2]);
});

test("a bill without goods from the godown has no slip", async () => {
  await openRealShop({ godown_settings: { enabled: true, name: "Back Store" } });
  const items = [line("Shelf", 1, { fromGodown: false })];
  expect((await show(<GodownSlipButton order={sale({ items })} />)).root.textContent).toBe("");
  const button = await show(<GodownSlipButton order={sale()} />);
  expect(button.root.textContent).toBe("Print back store slip · گودام سلپ");
  await act(() => saveGodownSettings({ name: "Barn" }));
  expect(button.root.textContent).toBe("Print barn slip · گودام سلپ");
});
