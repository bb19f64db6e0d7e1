// @vitest-environment jsdom
import { act } from "react";
import { expect, onTestFinished, test } from "vitest";
import { ean13CheckDigit } from "../../../shared/catalogue/ean13CheckDigit";
import type { Variant } from "../../../shared/records/product";
import type { ShopStockCommand } from "../../../shared/shopServer/commandSchema";
import { openScreen } from "../../core/testing/openScreen";
import { scan } from "../testing/scan";
import { StockAdjustment } from "./StockAdjustment";

/**
 * Both are valid EAN-13 codes. For the soap, 8 + 3·9 + 6 + 3·1 makes 44, and 6 more reach the next
 * ten.
 */
const SOAP = "8961000000006";
const RICE = "8961000000013";
/**
 * SKU and barcode are the same code here, and each variant starts with 10 in stock, from which the
 * expected sums are counted.
 */
const variant = (id: number, sku: string) => ({
  id,
  productId: id,
  sku,
  barcode: sku,
  price: 100,
  cost: 80,
  stock: 10,
  externalId: `mc:${id}`,
});

test("a scanned code chooses its item and is never a quantity, nor does a quantity go to another item", async () => {
  const stored = {
    pos_products: [
      { id: 1, name: "Soap", status: "Active" },
      { id: 2, name: "Rice", status: "Active" },
    ],
    pos_variants: [variant(1, SOAP), variant(2, RICE)],
  };
  const screen = await openScreen(<StockAdjustment />, { stored });
  const { shop, page, field, type, press, until, notices } = screen;

  await until(() => field("Select Product *"));
  await scan(SOAP);
  // The cursor now stands in the quantity, which is where the digits of the next scan would land
  // if the screen didn't catch them.
  expect(document.activeElement).toBe(field("Quantity *"));
  await type("Quantity", "5");
  await scan(RICE);
  expect(notices).toEqual(["Save the 5 of Soap first, or empty the quantity. Then scan again."]);
  expect(field("Quantity *").value).toBe("5");

  await press("Add 5 Units");
  await until(() => expect(page.textContent).toContain("New stock: 15"));
  // This scan meets the result of the saved adjustment, not the form. It has to open a new form
  // with the rice chosen and no quantity left over from the soap.
  await scan(RICE);
  expect([field("Select Product *").value, field("Quantity *").value]).toEqual([
    `Rice — ${RICE} (Current: 10 units)`,
    "",
  ]);
  // Only the soap has moved: 10 + 5 = 15.
  expect((shop.value("pos_variants") as Variant[]).map(({ stock }) => stock)).toEqual([15, 10]);
});

test("a barcode of several batches chooses the only one that can be there, and asks where there are more", async () => {
  const batch = (id: number, productId: number, sku: string, stock: number, expiry_date: string) => ({
    ...{ ...variant(id, sku), productId, stock },
    attributes: { expiry_date },
  });
  // The first batch of each product carries the barcode, but is empty and long expired. That
  // leaves the cream one batch to choose. The syrup keeps two: its last batch is empty as well,
  // yet its date hasn't passed, so it is still offered.
  const stored = {
    pos_products: [
      { id: 1, name: "Cream", status: "Active" },
      { id: 2, name: "Syrup", status: "Active" },
    ],
    pos_variants: [
      ...[batch(1, 1, SOAP, 0, "2020-01"), batch(2, 1, "MV-2", 5, "2099-06")],
      ...[batch(3, 2, RICE, 0, "2020-01"), batch(4, 2, "MV-4", 5, "2099-06"), batch(5, 2, "MV-5", 0, "2099-12")],
    ],
  };
  const { field, until, notices, page } = await openScreen(<StockAdjustment />, { stored });
  await until(() => field("Select Product *"));
  await scan(RICE);
  // `splice(0)` also empties the list, so that the check after the next scan sees only its own
  // notice.
  expect(notices.splice(0)).toEqual(["More than one batch has this barcode. Choose the right one."]);
  expect([...document.querySelectorAll('[role="option"]')].map(({ textContent }) => textContent)).toEqual([
    expect.stringContaining("Exp 06/2099"),
    expect.stringContaining("Exp 12/2099"),
  ]);
  await scan(SOAP);
  expect(notices).toEqual(["Cream: Exp 06/2099"]);
  expect(page.textContent).toContain("Cream (Exp 06/2099)");
  // The question is passed over: the cream is no longer meant.
  await scan(RICE);
  // Leaving the product field without an answer ends the question. The field must then be empty
  // and not fall back to the cream chosen before.
  await act(async () => field("Quantity *").focus());
  expect(field("Select Product *").value).toBe("");
});

test("Tab behind a typed name leads to the quantity, and not past it", async () => {
  const stored = { pos_products: [{ id: 1, name: "Soap", status: "Active" }], pos_variants: [variant(1, SOAP)] };
  const { field, type, until } = await openScreen(<StockAdjustment />, { stored });
  await until(() => expect(document.activeElement).toBe(field("Select Product *")));
  await type("Select Product *", "soa");
  // Sending a Tab event by script moves no focus of its own, so the cursor can reach the quantity
  // only through the screen's code. The event has to be cancelable for `defaultPrevented` to show
  // that the browser's own step was held back.
  const tab = new KeyboardEvent("keydown", { key: "Tab", bubbles: true, cancelable: true });
  await act(async () => void document.activeElement?.dispatchEvent(tab));
  expect([document.activeElement, tab.defaultPrevented]).toEqual([field("Quantity *"), true]);
});

test("of phones that share the barcode on their boxes, Enter takes none before its number is scanned or one is chosen", async () => {
  const [first, second] = ["356938035643809", "356938035643817"] as const;
  const phone = (id: number, sku: string, serial_imei: string) => ({
    ...{ ...variant(id, sku), productId: 1, stock: 1 },
    attributes: { serial_imei },
  });
  // Both phones belong to one product. The first has the box's barcode as its SKU, the second its
  // own number, so a scan of the box can't tell which one is meant.
  const stored = {
    pos_products: [{ id: 1, name: "Galaxy A15", status: "Active" }],
    pos_variants: [phone(1, RICE, first), phone(2, second, second)],
  };
  const { field, key, until, notices } = await openScreen(<StockAdjustment />, { stored });
  await until(() => field("Select Product *"));
  const chosen = () => field("Select Product *").value;
  await scan(RICE);
  await key("Enter", field("Select Product *"));
  // The field holds the bare name without a number: Enter has taken neither phone.
  expect([notices.length, chosen()]).toEqual([1, "Galaxy A15"]);
  await scan(second);
  expect(chosen()).toContain(second);
  await scan(RICE);
  // An arrow key points at one entry, and from then on Enter may take it.
  await key("ArrowDown", field("Select Product *"));
  await key("Enter", field("Select Product *"));
  expect(chosen()).toContain(first);
});

test("the packets of an article add up as they are scanned, also where each is asked for its batch", async () => {
  const loose = (id: number, name: string) => ({ id, name, status: "Active", attributes: { unit: "Kg" } });
  const batch = (id: number, sku: string, expiry_date: string) => ({
    ...{ ...variant(id, sku), productId: 2, attributes: { expiry_date } },
  });
  // Labels from the scale begin with 21 and carry a weight. Almonds have a single variant, cumin
  // has two batches, so only cumin asks which one is meant.
  const stored = {
    scale_barcode: { enabled: true, prefix: "21", value: "weight" },
    pos_products: [loose(1, "Almonds"), loose(2, "Cumin")],
    pos_variants: [variant(1, "11"), batch(2, "12", "2099-06"), batch(3, "MV-3", "2099-12")],
  };
  const { field, key, press, type, until, notices } = await openScreen(<StockAdjustment />, { stored });
  // After the prefix come five digits for the item and five for the weight: 00011 and 00250 mean
  // 0.25 kg of the almonds with SKU 11. The check digit is worked out and added at the end.
  const [almonds = "", cumin = ""] = ["210001100250", "210001200250"].map((digits) => digits + ean13CheckDigit(digits));
  const chosen = () => [field("Select Product *").value.slice(0, 22), field("Quantity *").value];
  await until(() => field("Select Product *"));
  await press("Remove Stock");
  // Three packets of 0.25 make 0.75.
  for (const label of [almonds, almonds, almonds]) await scan(label);
  expect(chosen()).toEqual(["Almonds — 11 (Current:", "0.75"]);

  // A quantity that is still there would hold up the scan of another item, as the first test
  // shows.
  await type("Quantity", "");
  // Scans the cumin as often as `packets` says, then moves down the list by `steps` and takes the
  // entry with Enter.
  const pick = async (steps: number, packets = 1) => {
    for (let packet = 0; packet < packets; packet += 1) await scan(cumin);
    for (let step = 0; step < steps; step += 1) await key("ArrowDown", field("Select Product *"));
    await key("Enter", field("Select Product *"));
  };
  // Four packets are scanned over the three picks, but only 3 × 0.25 = 0.75 are expected in the
  // quantity, along with the notice to save first.
  await pick(1);
  await pick(1, 2);
  await pick(0);
  expect(chosen()).toEqual(["Cumin (Exp 12/2099) — ", "0.75"]);
  expect(notices.at(-1)).toBe("Save the 0.75 of Cumin (Exp 12/2099) first, or empty the quantity. Then scan again.");
});

test("who sends goods back is told that their supplier's account doesn't change", async () => {
  const stored = { pos_products: [{ id: 1, name: "Soap", status: "Active" }], pos_variants: [variant(1, SOAP)] };
  const { page, press, choose, until } = await openScreen(<StockAdjustment />, { stored });
  await until(() => expect(page.textContent).toContain("Remove Stock"));
  await press("Remove Stock");
  // The hint depends on this exact wording of the reason.
  await choose("Removal Reason", "Returned to supplier");
  expect(page.textContent).toContain("Enter the claim in the supplier's ledger");
});

test("an adjustment that was given up leaves an empty form, and the next one is another", async () => {
  const sent: ShopStockCommand[] = [];
  // What the fake server still holds as unfinished. It outlives a single request, so the screen
  // can ask for it by "status".
  let pending: object | null = null;
  // The first adjustment is left pending, with an answer that doesn't say whether it was done.
  // Withdrawing clears it, and the second one succeeds with 13 000 thousandths, which is 10 + 3.
  const stock = async (request: { op: string; command: ShopStockCommand }) => {
    if (request.op === "status") return { ok: true, data: { pending } };
    pending = null;
    if (request.op === "withdraw") return { ok: true };
    sent.push(request.command);
    if (sent.length > 1) return { ok: true, data: { changes: [{ afterMilli: 13_000 }] } };
    pending = { ...request.command, canWithdraw: true };
    return { ok: false, error: "The shop server did not answer.", code: "OUTCOME_UNKNOWN" };
  };
  const customer = async () => ({ ok: true });
  window.posCounter = { stock, customer } as unknown as typeof window.posCounter;
  // Runs after a failure too, so the fake server doesn't stay on `window` for later tests.
  onTestFinished(() => void delete window.posCounter);
  const stored = { pos_products: [{ id: 1, name: "Soap", status: "Active" }], pos_variants: [variant(1, SOAP)] };
  // The address names the product, so the soap is chosen without a scan.
  const screen = await openScreen(<StockAdjustment />, {
    stored,
    user: { multiCounter: true },
    address: "/?productId=1",
  });
  const { page, field, type, press, until } = screen;

  await until(() => expect(field("Select Product *").value).toContain("Soap"));
  await type("Quantity", "5");
  await press("Add 5 Units");
  await until(() => expect(page.textContent).toContain("needs recovery"));
  await press("Withdraw it");
  await until(() => expect([field("Select Product *").value, field("Quantity *").value]).toEqual(["", ""]));

  await scan(SOAP);
  await type("Quantity", "3");
  await press("Add 3 Units");
  await until(() => expect(page.textContent).toContain("New stock: 13"));
  // An adjustment after a withdrawn one must go out under an id of its own.
  expect(sent[1]?.requestId).not.toBe(sent[0]?.requestId);
});
