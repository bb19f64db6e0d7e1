/*
 * Links one PC to a counter, blocks it, and gives the counter to a second PC with the same
 * cashier. The bills counted at the owner's PC show that the sales of both arrive there. The first
 * PC must be told why it can't go on, once when it is blocked and again when it signs in after the
 * exchange.
 */
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import { billNumbers, open, sell } from "./helper/screens";
import { addProduct, openCounter, openServer, pair, signIn } from "./helper/sharedShop";
import { openShop } from "./helper/shop";

const SOAP = { barcode: "8961014001230", price: 140, stock: 12 };
const COUNTER = "Counter 1";

test("a stolen till is blocked first, and by noon another PC sells in its place", async () => {
  const url = `https://127.0.0.1:${testPort()}`;
  const [serverPc, { page: stolen }, { page: next }] = await Promise.all([
    openShop({ as: "admin", entries: { pos_tax_enabled: false } }),
    openShop({ isNew: true }),
    openShop({ isNew: true }),
  ]);
  const owner = serverPc.page;
  await openServer(serverPc, url);
  await addProduct(owner, "Lux Soap", SOAP);
  const cashier = await openCounter(stolen, COUNTER, url, owner);
  await open(stolen, "POS Sales");
  await sell(stolen, SOAP.barcode);
  // The sale has to arrive before the counter is blocked, or the block could come between the two.
  await expect.poll(() => billNumbers(owner)).toHaveLength(1);

  await open(owner, "Settings");
  await owner.getByRole("tab", { name: "System" }).click();
  // The locator is looked up again on each use, so the row must keep both texts in every state
  // below, even while it waits for its new PC.
  const counter = owner.getByRole("listitem").filter({ hasText: COUNTER }).filter({ hasText: "Linked to PC" });
  await counter.getByRole("button", { name: "Block" }).click();
  await stolen.getByText("The shop administrator has blocked this counter.").waitFor();
  await counter.getByRole("button", { name: "Replace PC" }).click();
  await owner.getByRole("dialog").getByRole("button", { name: "Replace PC" }).click();
  await counter.getByText("Waiting for replacement PC").waitFor();

  await pair(next, COUNTER, url, owner);
  await next.reload();
  await signIn(next, cashier);
  await open(next, "POS Sales");
  await sell(next, SOAP.barcode);
  await expect.poll(() => billNumbers(owner)).toHaveLength(2);
  await counter.getByText("Active", { exact: true }).waitFor();
  await signIn(stolen, cashier);
  await stolen.getByText("Another PC has taken the place of this counter").waitFor();
});
