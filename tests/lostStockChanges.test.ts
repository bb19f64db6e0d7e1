/*
 * Makes the server drop its answer to a stock change and checks that recovering it doesn't do the
 * change a second time. This happens once with an adjustment and once with a return to the
 * supplier, where the page is loaded again in between and another screen finishes the work. The
 * stock runs from 2 to 7, to 10 and to 0, and each step rests on the one before.
 */
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import { localDay } from "../shared/day/businessDay";
import type { LedgerEntry } from "../shared/records/ledger";
import type { Variant } from "../shared/records/product";
import { openFaultyServer } from "./helper/faultyServer";
import { scan } from "./helper/scanner";
import { open, press, stored } from "./helper/screens";
import { addProduct, ask, openServer } from "./helper/sharedShop";

const SOAP = "8961014001230";
const inTwentyDays = localDay(Date.now() + 20 * 86_400_000);

test("a counter that loses its answers adds 5, then 3, and reads what it has claimed from a supplier", async () => {
  const server = await openFaultyServer();
  const { page } = server;
  await openServer(server, `https://127.0.0.1:${testPort()}`);
  const metro = { name: "Metro", phone: "03001234567" };
  // Neither an id nor a revision is given, as the supplier doesn't exist yet.
  const added = { kind: "profile", localId: null, expectedRevision: null, profile: metro };
  await ask(page, "purchase", { op: "supplier", action: added });
  const attributes = { batch_no: "B1", expiry_date: inTwentyDays };
  await addProduct(page, "Lux Soap", { barcode: SOAP, price: 100, stock: 2, attributes });

  const stock = async () => (await stored<Variant[]>(page, "pos_variants"))[0]?.stock;
  // The fault has to be set before the press, as it is meant for the request that the button
  // sends. The text then shows that the page has noticed the missing answer.
  const loseAnswer = async (button: string) => {
    server.nextFault("hangs up");
    await press(page, button);
    await page.getByText("needs recovery").waitFor();
  };

  await open(page, "Inventory");
  await press(page, "Actions");
  await page.getByRole("menuitem", { name: "Stock Adjustment" }).click();
  await page.getByLabel("Select Product").waitFor();
  await scan(page, SOAP);
  await page.keyboard.type("5");
  await loseAnswer("Add 5 Units");
  // The stock was 2, so 7 means that the 5 were added once. Had the recovery added them again, it
  // would be 12.
  await press(page, "Recover stock change");
  await page.getByText("Adjustment Applied!").waitFor();
  await page.getByText("New stock: 7").waitFor();
  await press(page, "Do Another Adjustment");
  await page.keyboard.type("3");
  // This is a new change and must not be taken for the recovered one: 7 and 3 make 10.
  await press(page, "Add 3 Units");
  await page.getByText("New stock: 10").waitFor();

  await open(page, "Inventory");
  await page.getByRole("button", { name: "Expiry" }).click();
  await page.getByRole("button", { name: /^Return Lux Soap/ }).click();
  await page.getByLabel("Supplier of Lux Soap").selectOption("Metro");
  // All 10 pieces go back, which comes to Rs. 80 for each.
  await loseAnswer("Return Rs. 800");
  // Whoever comes next recovers it, on another screen.
  await page.reload();
  await open(page, "Stock Audit");
  await press(page, "Recover stock change");
  await page.getByText("went back to Metro, from whom Rs. 800 are claimed").waitFor();
  expect(await stock()).toBe(0);
  const claim = { party: "supplier", type: "return", debit: 800 };
  // The list must have exactly one entry, so a claim that was booked twice would fail here even
  // with the right amount.
  expect(await stored<LedgerEntry[]>(page, "pos_ledger_txns")).toEqual([expect.objectContaining(claim)]);
});
