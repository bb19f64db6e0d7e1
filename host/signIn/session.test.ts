/*
 * Checks who may sign in and what the signed-in person may then read and write. The first tests
 * follow the session through sign-in, forced password change, failure and the end of the account.
 * The later ones send requests to the store under changing rights and look at what it accepts or
 * leaves out. Accounts and rights are often written straight to the database, past those checks,
 * to set the scene while somebody stays signed in.
 */
import { describe, expect, it } from "vitest";
import type { RowChange, StoreAnswer, StoreRequest } from "../../shared/bridge/storeChannel";
import type { UserAccount } from "../../shared/records/account";
import type { StorageKey } from "../../shared/records/stored";
import { ADMIN, asAdmin, asCashier, CASHIER, openTestShop } from "../access/testShop";
import { callMethod } from "../bridge/calls";
import { storeMethods } from "../bridge/store/storeChannel";
import type { HostContext } from "../context";
import { sessionMethods } from "./session";

/**
 * Reads the accounts as they are stored, hashes included, without the limits that the store puts
 * on a reader.
 */
const staffOf = ({ database }: HostContext): UserAccount[] => JSON.parse(database.get("users_list") ?? "[]");
const actions = ({ database }: HostContext) =>
  JSON.parse(database.get("pos_activity_log") ?? "[]").map((entry: { action: string }) => entry.action);
/**
 * Goes through the checks of rights, unlike context.database. A refusal comes back as an answer
 * with ok false and isn't thrown, so that tests can collect several.
 */
const store = (context: HostContext, request: StoreRequest) => storeMethods.request(context, request) as StoreAnswer;

describe("signing in", () => {
  it("needs the right password for the chosen role, and names the person in the activity log", async () => {
    const { context } = await openTestShop();
    // Each entry spoils one field of a sign-in that is otherwise right: the administrator's
    // password, two roles that the cashier doesn't have, and a misspelt name. All answer the same
    // null, which doesn't tell what was wrong.
    for (const wrong of [{ password: "owner-1" }, { role: "manager" }, { role: "admin" }, { username: "bila" }]) {
      expect(await sessionMethods.login(context, { ...asCashier, ...wrong })).toBeNull();
    }
    expect(sessionMethods.currentSession(context)).toBeNull();

    expect(await sessionMethods.login(context, asCashier)).toMatchObject({ id: CASHIER.id, role: "cashier" });
    expect(sessionMethods.currentSession(context)).toMatchObject({ name: "Bilal" });
    sessionMethods.setSession(context, null);
    expect(sessionMethods.currentSession(context)).toBeNull();
    expect(actions(context).sort()).toEqual(expect.arrayContaining(["login", "logout"]));
  });

  it("asks for another password first while the present one is temporary", async () => {
    const { context } = await openTestShop();
    const [cashier] = staffOf(context);
    // This replaces the whole list, so the cashier is the only account from here on.
    context.database.set("users_list", JSON.stringify([{ ...cashier, mustResetPassword: true }]));
    // The password was right, but no session begins yet. The host remembers who is to choose a new
    // one, since completePasswordChange is given only the password.
    expect(await sessionMethods.login(context, asCashier)).toEqual({ mustChangePassword: true });
    expect(sessionMethods.currentSession(context)).toBeNull();

    // "short" has five characters, one too few. This refusal and the next leave the change open,
    // so the third try still succeeds.
    await expect(sessionMethods.completePasswordChange(context, { password: "short" })).rejects.toThrow("at least 6");
    const again = sessionMethods.completePasswordChange(context, { password: asCashier.password });
    await expect(again).rejects.toThrow("temporary password");
    // Completing the change signs the person in without another login, and uses up the pending
    // change: the call after it finds nobody.
    await sessionMethods.completePasswordChange(context, { password: "my own" });
    expect(sessionMethods.currentSession(context)).toMatchObject({ id: CASHIER.id });
    await expect(sessionMethods.completePasswordChange(context, { password: "again1" })).rejects.toThrow("sign in");
    expect(await sessionMethods.login(context, { ...asCashier, password: "my own" })).toMatchObject({ id: CASHIER.id });
  });

  it("replaces a password that an early version stored as it was typed", async () => {
    const { context } = await openTestShop();
    context.database.set("users_list", JSON.stringify([{ ...CASHIER, password: "1234" }]));
    // Four characters are enough here, because the least length applies to new passwords and not
    // to signing in. The sign-in itself swaps the typed password for a hash.
    expect(await sessionMethods.login(context, { ...asCashier, password: "1234" })).toMatchObject({ id: CASHIER.id });
    expect(staffOf(context)[0]).not.toHaveProperty("password");
    expect(staffOf(context)[0]?.passwordHash).toMatch(/^pbkdf2/);
  });

  it("says why nobody is signed in when it can't be noted", async () => {
    const { context, database } = await openTestShop();
    await sessionMethods.login(context, asCashier);
    // SQLite now refuses every write on this connection. Signing in has to write its entry in the
    // activity log, and so it fails.
    database.importConnection.pragma("query_only = ON");
    // callMethod turns the error into an answer with a text for the screens, where the method
    // alone would throw.
    const answer = await callMethod(context, "posDesktop", "login", [asAdmin]);
    expect(answer).toMatchObject({ ok: false, error: expect.stringMatching("This did not work, because the folder") });
    // Not even the cashier from before is left signed in: a failed change of person must not go on
    // under the earlier name.
    expect(sessionMethods.currentSession(context)).toBeNull();
  });

  it("ends with the account", async () => {
    const { context } = await openTestShop();
    await sessionMethods.login(context, asCashier);
    // Nobody signs out here. The stored account becoming inactive is enough to end the session.
    context.database.set("users_list", JSON.stringify([{ ...CASHIER, status: "Inactive" }]));
    expect(sessionMethods.currentSession(context)).toBeNull();
  });

  it("leaves whoever is signed out over an open sale the time to put it on hold, and to do nothing else", async () => {
    const { context } = await openTestShop();
    // The patch changes no rows and sets one whole key, so the answer depends on that key alone.
    const write = (key: string) => store(context, { op: "patch", changes: {}, sets: { [key]: "[]" } }).ok;
    expect(write("pos_held_orders")).toBe(false);
    await sessionMethods.login(context, asCashier);
    context.database.set("users_list", JSON.stringify([{ ...CASHIER, status: "Inactive" }]));
    // The account has ended, yet held orders are still accepted, so the open sale isn't lost. The
    // price schedule shows that no other right remains with it.
    expect([write("pos_price_schedule"), write("pos_held_orders")]).toEqual([false, true]);
    // Signing out properly takes away this last right too.
    sessionMethods.setSession(context, null);
    expect(write("pos_held_orders")).toBe(false);
  });
});

it("people change their own name and password with the present password", async () => {
  const { context } = await openTestShop();
  await sessionMethods.login(context, asAdmin);
  const rename = (current: string, username: string) => sessionMethods.changeUsername(context, { current, username });
  await expect(rename("wrong", "ayesha.k")).rejects.toThrow("current password");
  // The cashier has this name. The present password is right here, so only the name can be the
  // reason.
  await expect(rename("owner-1", "bilal")).rejects.toThrow("already in use");
  await rename("owner-1", "ayesha.k");
  // The old password still proves who is asking: a new name changes neither the password nor the
  // session.
  await sessionMethods.changePassword(context, { current: "owner-1", password: "owner-2" });
  expect(
    await sessionMethods.login(context, { username: "ayesha.k", password: "owner-2", role: "admin" }),
  ).toMatchObject({ id: ADMIN.id });
});

describe("the store", () => {
  // One request for each way of writing, all touching accounts or rights. setMany hides the rights
  // beside a harmless name, so it must not be judged by its first key.
  const ownRights: StoreRequest[] = [
    { op: "set", key: "users_list", value: "[]" },
    { op: "setMany", entries: { biz_name: "Mine", pos_cashier_sidebar: "{}" } },
    { op: "patch", changes: {}, sets: { pos_setup_admin: "null" } },
    { op: "remove", key: "pos_setup_admin" },
    { op: "restore", entries: { pos_setup_admin: "{}" } },
  ];

  it("takes accounts and rights from nobody but the administrator", async () => {
    const { context } = await openTestShop();
    const before = context.database.get("users_list");
    // A function, because the same requests are sent again once the cashier is signed in.
    const refusals = () => ownRights.map((request) => store(context, request).ok);
    expect(refusals()).not.toContain(true);
    await sessionMethods.login(context, asCashier);
    expect(refusals()).not.toContain(true);
    // The cashier may keep a cart layout, which shows that the refusals above come from the keys
    // and not from a store that takes nothing.
    expect(store(context, { op: "set", key: "pos_cart_layout", value: "table" }).ok).toBe(true);
    // The same text as before: no refused request was carried out in part.
    expect(context.database.get("users_list")).toBe(before);

    await sessionMethods.login(context, asAdmin);
    expect(store(context, { op: "set", key: "pos_cashier_sidebar", value: "{}" }).ok).toBe(true);
  });

  it("shows and changes the shop's people by the rights on Employees", async () => {
    const { context } = await openTestShop();
    const { database } = context;
    database.set("pos_employees", '[{"id":"e1","name":"Asif"}]');
    database.set("pos_salary_records", '[{"id":"s1","employeeId":"e1","amount":30000}]');
    const shown = () => store(context, { op: "get", key: "pos_salary_records" });
    const patch = (key: string, change: RowChange) =>
      store(context, { op: "patch", changes: { [key]: change }, sets: {} }).ok;
    // Replaces both sets of rights in the database. The cashier stays signed in, and the very next
    // request must go by the new ones.
    const grant = (pages: object, features: object) => {
      database.set("pos_cashier_sidebar", JSON.stringify(pages));
      database.set("pos_cashier_features", JSON.stringify(features));
    };
    const salary = { upsert: ['{"id":"s2","employeeId":"e1","amount":1}'] };

    await sessionMethods.login(context, asCashier);
    // Reading everything at once must leave the people out as well, or it would be a way around
    // the single key.
    expect(JSON.stringify(store(context, { op: "preload", stage: "full" }))).not.toContain("Asif");
    expect(JSON.stringify(store(context, { op: "export" }))).not.toContain("Asif");
    // Reading without the right isn't refused but answers an empty list. Writing is refused, as
    // the attempts below show.
    expect(shown()).toEqual({ ok: true, value: "[]" });
    const attempts: StoreRequest[] = [
      { op: "set", key: "pos_salary_records", value: "[]" },
      { op: "remove", key: "pos_salary_records" },
      { op: "set", key: "whatsapp_reports", value: "{}" },
    ];
    expect(attempts.map((request) => store(context, request).ok)).toEqual([false, false, false]);
    expect(patch("pos_salary_records", salary)).toBe(false);

    // The page alone opens the salaries for reading. Payroll guards writing them and delete guards
    // removing an employee; edit isn't named, and changing the name goes through.
    grant({ Employees: true }, { "Employees:payroll": false, "Employees:delete": false });
    expect(shown()).toMatchObject({ value: expect.stringContaining("30000") });
    expect(patch("pos_salary_records", salary)).toBe(false);
    expect(patch("pos_employees", { remove: ["e1"] })).toBe(false);
    expect(patch("pos_employees", { upsert: ['{"id":"e1","name":"Asif Ali"}'] })).toBe(true);
    // The other way round: payroll now lets the salary in, while the same kind of change to an
    // employee is refused for want of edit.
    grant({ Employees: true }, { "Employees:payroll": true, "Employees:edit": false });
    expect(patch("pos_salary_records", salary)).toBe(true);
    expect(patch("pos_employees", { upsert: ['{"id":"e1","name":"Asif"}'] })).toBe(false);
  });

  it("takes a setting from those alone who may open its tab", async () => {
    const { context } = await openTestShop();
    // The order matters: the last expectation picks the first four by position, and filter keeps
    // the order of this list.
    const settings: StorageKey[] = [
      ...(["agri_settings", "godown_settings", "pos_customer_sales_settings", "pos_trade_discount_enabled"] as const),
      ...(["pos_tax_enabled", "pos_tax_rate", "biz_name", "invoice_footer", "printer_paper_size"] as const),
      ...(["pos_admin_email", "scale_barcode", "pos_shortcuts", "pos_fbr_settings", "backup_daily_enabled"] as const),
    ];
    // A key counts as taken when either way of writing accepts it, so a check that is missing from
    // one of them shows up.
    const taken = () =>
      settings.filter(
        (key) =>
          store(context, { op: "set", key, value: '"mine"' }).ok ||
          store(context, { op: "patch", changes: {}, sets: { [key]: '"mine"' } }).ok,
      );
    await sessionMethods.login(context, asCashier);
    expect(taken()).toEqual([]);
    const tabs = { "Settings: POS Settings": true, "Settings: Business Information": true };
    context.database.set("pos_cashier_sidebar", JSON.stringify(tabs));
    // Opening a tab goes together with the right to edit settings, so both are given here.
    context.database.set("pos_cashier_features", '{"Settings:edit":true}');
    // Not the registered e-mail: backups go to whom it names.
    expect(taken()).toEqual([...settings.slice(0, 4), "biz_name"]);
  });

  it("shows the passwords' hashes to the administrator alone", async () => {
    const { context } = await openTestShop();
    // The same accounts can be reached by single keys and by the preload, so all three answers are
    // searched together.
    const shown = () =>
      JSON.stringify([
        store(context, { op: "get", key: "users_list" }),
        store(context, { op: "get", key: "pos_setup_admin" }),
        store(context, { op: "preload", stage: "full" }),
      ]);
    await sessionMethods.login(context, asCashier);
    // The people themselves are still there for the cashier. Without this line, an empty answer
    // would pass the check for hashes too.
    expect(shown()).toContain(CASHIER.id);
    expect(shown()).not.toContain("pbkdf2");
    await sessionMethods.login(context, asAdmin);
    expect(shown()).toContain("pbkdf2");
  });
});
