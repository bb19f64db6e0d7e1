// @vitest-environment jsdom
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { editBill } from "../../../shared/events/billEdit";
import type { BillEditRequest, SaleOrder } from "../../../shared/records/sale";
import { stockOf } from "../../catalogue/testing/goods";
import { DraftStore, TabDrafts } from "../../core/posDrafts";
import { performEvent } from "../../core/store/performEvent";
import { findSaleAsync } from "../../core/store/storeClient";
import { openScreen } from "../../core/testing/openScreen";
import { addLine } from "../cart/lines";
import { saleIn } from "../draft/saleDraft";
import { noteRefused } from "../scan/refusedGoods";
import { POSSales } from "../screen/POSSales";
import { whenFree } from "../screen/saveAlone";

// jsdom can't lay a receipt out.
vi.mock("../receipt/ReceiptDialogBody", () => ({ ReceiptDialogBody: () => null }));

const { stored, products } = stockOf({ name: "Lawn" }, { name: "Silk" }, { name: "Boski" });
const [lawn, silk, boski] = products as [(typeof products)[0], (typeof products)[0], (typeof products)[0]];
/**
 * One Lawn comes to 100, so the bill with one Silk and one Boski added ends at the 300 checked
 * last.
 */
const BILL = {
  ...{ id: "INV-1", cashier: "Sana", items: addLine([], lawn) ?? [], subtotal: 100, discount: 0, tax: 0, total: 100 },
  ...{ paymentMethod: "Cash", time: new Date().toISOString(), status: "completed" },
} satisfies Partial<SaleOrder>;

test("what is added to a bill while the answer to its edit is awaited is still there once that is recovered", async () => {
  let sent: BillEditRequest | undefined;
  // Plays the counter's part. A submit keeps the request but answers that the outcome is unknown,
  // and nothing is stored yet. While a request is kept, status reports it as pending; only a retry
  // carries it out.
  const customer = async ({ op, action }: { op: string; action?: { request: BillEditRequest } }) => {
    if (op === "status") return { ok: true, data: { pending: sent ? { requestId: sent.id, kind: "billEdit" } : null } };
    if (op === "submit") {
      sent = action?.request;
      return { ok: false, error: "No answer.", code: "OUTCOME_UNKNOWN" };
    }
    if (op !== "retry" || !sent) return { ok: true, data: {} };
    // Read afresh at each retry, because the second edit has to start from the bill that the first
    // one stored.
    const bill = (await findSaleAsync("INV-1")) as SaleOrder;
    const order = await performEvent(editBill, { bill, request: sent });
    sent = undefined;
    return { ok: true, data: { order } };
  };
  vi.stubGlobal("posCounter", { customer });
  onTestFinished(() => void vi.stubGlobal("posCounter", undefined));
  // A press that comes too soon confirms nothing.
  let skipped = 0;
  const clock = performance.now.bind(performance);
  // Real time goes on, with `skipped` on top, so a press can count as late enough without the test
  // waiting for it.
  vi.spyOn(performance, "now").mockImplementation(() => clock() + skipped);
  const drafts = new DraftStore();
  const sale = saleIn(drafts);
  const { press, texts, until, page } = await openScreen(
    <TabDrafts value={drafts}>
      <POSSales />
    </TabDrafts>,
    {
      stored: { ...stored, pos_completed_orders: [BILL], pos_tax_enabled: false },
      user: { multiCounter: true },
      posPermissions: { canEditCart: true, canCompleteSale: true, canDeleteCartItem: true, canProcessReturn: true },
      address: "/pos?edit=INV-1",
    },
  );
  // Where `addLine` gives no new cart, the old one stays.
  const add = (item: (typeof products)[0]) => act(async () => sale.set("cart", (cart) => addLine(cart, item) ?? cart));
  const cart = () => sale.get("cart").map(({ name }) => name);
  // The cart has its line once the bill named in the address has been opened.
  await until(() => expect(cart()).toEqual(["Lawn"]));
  await until(() => expect(texts("button")).toContain("Refresh accounts"));

  const sendWithoutAnswer = async () => {
    // Both the review and its confirmation need the clock moved on first.
    for (const name of ["Review Bill Changes", "Confirm & save bill"]) {
      skipped += 800;
      await press(name);
    }
    await until(() => expect(texts("button")).toContain("Recover change"));
  };
  const recover = async () => {
    await press("Recover change");
    await until(() => expect(texts("button")).not.toContain("Recover change"));
  };

  await add(silk);
  await act(async () => noteRefused(sale, { name: "Cola", lines: ["Cola"], quantity: 2, why: "out of stock" }));
  await press("Review Bill Changes");
  expect(texts("[role=alertdialog], [role=dialog]").join()).toContain("Not on this bill: 2 × Cola, out of stock.");
  // Work that comes up while the review is open has to wait, and the dialog counts it as scanned
  // since.
  await act(async () => whenFree(() => undefined));
  expect(texts("[role=alertdialog], [role=dialog]").join()).toContain(
    "1 scanned since: on the next bill, or on this one",
  );
  skipped += 800;
  await press("Back to editing");
  await sendWithoutAnswer();
  // Boski comes after the request was sent, so the recovered edit holds Lawn and Silk only, and
  // the cart differs from it.
  await add(boski);
  await recover();
  // The stored bill now stands at 200 and the cart at 300, which leaves 100 to receive. The edit
  // is still open.
  await until(() => expect(page.textContent).toContain("Updated payable: Rs. 300Receive: Rs. 100"));
  // Nothing is added this time: the cart equals what was sent, so recovering ends the edit and
  // empties the sale.
  await sendWithoutAnswer();
  await recover();
  expect([cart(), sale.get("billEditing")]).toEqual([[], null]);
  expect(await findSaleAsync("INV-1")).toMatchObject({ total: 300 });
});
