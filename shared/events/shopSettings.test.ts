/*
 * Checks what changes to shop-wide settings and to the rights of a role send to the shop server,
 * and which settings a PC writes. The tests call `command` and `plan` directly on hand-made stored
 * answers, so no shop is opened and nothing is sent. `actionOf` unwraps a command down to the
 * action, whose settings, permissions and revision the assertions compare.
 */
import { expect, test } from "vitest";
import { defaultAccess } from "../people/roles";
import { changeRoleRights } from "./roleRights";
import { changeShopSettings } from "./shopSettings";

const user = "Nadia";

/** What a command asks the server to change. */
const actionOf = (command: unknown) =>
  (command as { request: { action: { settings: object; permissions: object } } }).request.action;

test.each([
  ["grocery", undefined, { enabled: false }, { enabled: false, mode: "pkr" }, ["agri", "godown"]],
  ["grocery", { enabled: false, name: "Barn" }, { mode: "percent" }, { enabled: true, mode: "percent" }, ["agri"]],
  ["agri", undefined, { enabled: true }, { enabled: true, mode: "pkr" }, ["godown"]],
] as const)("a %s shop with the godown %j sends all its settings with one change", (...shop) => {
  const [businessType, godown, tradeDiscount, sent, missing] = shop;
  // The raw text of the stored godown decides whether it is sent. Even a godown that is turned off
  // has such text, so the second row sends it, while the first row has none and leaves it out.
  const chosenGodown = godown && JSON.stringify(godown);
  const stored = { businessType, godown, chosenGodown, customerSales: { creditSales: false } } as never;
  const request = { changes: { tradeDiscount }, user, revision: 4 };
  const action = actionOf(changeShopSettings.inShop?.command(request, stored));
  const customerSales = { customerSelection: true, creditSales: false };
  expect(action).toMatchObject({ expectedRevision: 4, settings: { tradeDiscount: sent, customerSales } });
  const parts = ["cashierSidebar", "cashierFeatures", "customerSales", "tradeDiscount", "agri", "godown"];
  expect(parts.filter((part) => !(part in action.settings))).toEqual(missing);
});

test("a setting that is stored already is not written again", () => {
  const stored = { godown: { enabled: true, name: "Barn" } } as never;
  const change = (name: string) => ({ changes: { godown: { name } }, user, revision: null });
  expect(changeShopSettings.plan(change("Barn"), stored, new Date())).toEqual({ answer: undefined });
  // The request names only `name`; `enabled` is merged in from the stored godown. No other key
  // stands in `sets`, because each value is compared with what is stored.
  expect(changeShopSettings.plan(change("Back"), stored, new Date()).sets).toEqual({
    godown_settings: { enabled: true, name: "Back" },
  });
});

test("the first rights that the shop server gets are the usual ones, whatever this PC's cashiers could do before", () => {
  const stored = { rolePos: { canCompleteSale: false } } as never;
  const permissions = (revision: number | null) => {
    // The same request is made with both revisions, so only `revision` decides whether the stored
    // `canCompleteSale: false` reaches the server.
    const request = { role: "cashier", rights: { pos: { canHoldOrder: false } }, revision } as const;
    return actionOf(changeRoleRights.inShop?.command(request, stored)).permissions;
  };
  const usual = defaultAccess("cashier").pos;
  expect(permissions(null)).toEqual({ ...usual, canHoldOrder: false });
  expect(permissions(3)).toEqual({ ...usual, canCompleteSale: false, canHoldOrder: false });
});

test("cashiers of a shop server that go back to their defaults keep no settings tab, and the other settings stay", () => {
  const stored = { pages: { "Settings: Tax": true, Reports: true }, customerSales: { creditSales: false } } as never;
  const { pages, features } = defaultAccess("cashier");
  const request = { role: "cashier", rights: { pages, features }, isReset: true, revision: 3 } as const;
  const { settings } = actionOf(changeRoleRights.inShop?.command(request, stored));
  // `toHaveProperty` compares the whole value, so a stored page that the defaults lack would fail
  // here. `toMatchObject` would let it pass.
  expect(settings).toHaveProperty("cashierSidebar", pages);
  expect(settings).toMatchObject({ customerSales: { creditSales: false } });
});
