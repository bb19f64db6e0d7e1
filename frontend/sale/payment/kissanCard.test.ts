/*
 * Runs payByCard and leaveCard on a bare draft, without a screen.
 */
import { expect, test } from "vitest";
import { DraftStore } from "../../core/posDrafts";
import { saleIn } from "../draft/saleDraft";
import { leaveCard, payByCard } from "./kissanCard";

test("a bill on account is on it again when its customer doesn't pay with a Kissan Card after all", () => {
  const sale = saleIn(new DraftStore());
  const bilal = { customerId: "1", name: "Bilal", phone: "0300", credit: true, paid: "500", creditLimit: 0 };
  sale.set("account", bilal);
  payByCard(sale, bilal);
  expect([sale.get("kissanCard")?.name, sale.get("account")]).toEqual(["Bilal", { ...bilal, credit: false, paid: "" }]);
  leaveCard(sale);
  expect([sale.get("kissanCard"), sale.get("account")]).toEqual([null, bilal]);

  // Now the customer changes while the card is chosen. The remembered account has id 1 and the
  // present one id 2, so leaveCard puts nothing back, and Asim's account stays the very same
  // object.
  payByCard(sale, bilal);
  const asim = { ...bilal, customerId: "2", name: "Asim", credit: false, paid: "" };
  sale.set("account", asim);
  leaveCard(sale);
  expect(sale.get("account")).toBe(asim);
});
