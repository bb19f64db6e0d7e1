/*
 * Takes one server PC through a single long test: unpaired with its own administrator, connected,
 * paired as its own counter, at work, and at last with a damaged shop database. Each stage builds
 * on what the one before left in the same context, so the steps can't be reordered or run alone.
 * The sign-in and password helpers act on the PC's administrator before pairing and on the shop's
 * owner after it. Settings and products go through the counter's methods and are then checked in
 * the PC's own database.
 */
import { randomUUID } from "node:crypto";
import { readdirSync, rmSync } from "node:fs";
import { dirname, join } from "node:path";
import { expect, test } from "vitest";
import type { CounterAnswer } from "../../shared/bridge/counterChannel";
import type { ShopUser } from "../../shared/bridge/serverOperations";
import { productEditCommand } from "../../shared/events/productCommand";
import type { ActivityEntry } from "../../shared/records/activity";
import type { Variant } from "../../shared/records/product";
import type { SentProduct } from "../../shared/shopServer/commandSchema";
import { postgresHome } from "../shopServer/database/postgresHome";
import { askProgram, stopProgram } from "../shopServer/program/askProgram";
import { OWNER, openServerPc } from "../shopServer/testServerPc";
import { createRecoveryMethods } from "../signIn/recovery";
import { sessionMethods } from "../signIn/session";
import { counterMethods } from "./counterMethods";

const NEW_PASSWORD = "brand-new-9";

/**
 * Each call draws a new requestId, so two products with the same barcode are two separate
 * requests, while the same object sent again is a repeat of one.
 */
function newProduct(barcode: string) {
  const row = {
    barcode,
    price: 10,
    cost: 5,
    stock: 5,
    status: "Active" as const,
    attributes: {},
    shopId: randomUUID(),
  };
  const header = {
    name: `Tea ${barcode}`,
    category: "Tea",
    brand: "",
    description: "",
    supplierId: null,
    taxRate: null,
  };
  // The edit form's image is taken out of the command, since the sent product carries its picture
  // as imageData.
  const { image: _none, ...command } = productEditCommand({
    product: null,
    header: { ...header, image: "", attributes: {}, status: "Active" },
    rows: [{ ...row, sku: barcode, discount: 0, lowStockLimit: 0 }],
    variants: [],
    variantOnly: false,
    detachedId: randomUUID(),
    requestId: randomUUID(),
  });
  return { ...command, imageData: "" };
}

test("the owner of a server PC saves the shop's settings, and is never locked out", async () => {
  const { context, ...steps } = await openServerPc();
  const { adminRecovery } = createRecoveryMethods(() => null);
  const signIn = async (username: string, password: string) =>
    sessionMethods.login(context, { username, password, role: "admin" });
  // The code is made before the session is cleared, so the reset runs with nobody signed in. The
  // six wrong passwords come in between, their errors swallowed: the code has to work even after
  // them.
  const forgetPassword = async (username: string) => {
    const { code } = await adminRecovery.create(context);
    await sessionMethods.setSession(context, null);
    for (let tries = 0; tries < 6; tries++) await signIn(username, "forgotten").catch(() => null);
    return adminRecovery.reset(context, { code, password: NEW_PASSWORD });
  };

  context.database.set("biz_type", "grocery");
  // Until this PC is paired, its own administrator signs in, and not the new owner of the shop.
  await steps.setUpServer();
  const { username } = await forgetPassword("ayesha");
  expect(await adminRecovery.ownerUsername(context)).toBeNull();
  expect(await signIn(username, NEW_PASSWORD)).toMatchObject({ role: "admin" });
  // As any other counter, this PC would let in cashiers alone.
  await steps.connect();
  await steps.ask("server", { op: "counterCreate", name: "Counter 2" });
  const { availableCounters } = await steps.ask("pairing", { op: "available" });
  // Counter 2 exists by now too, but a PC that runs the server is offered its own place alone, and
  // asking for the other is refused.
  expect(availableCounters).toEqual([{ counterId: "Main PC", name: "Main PC" }]);
  await expect(steps.ask("pairing", { op: "requestApproval", counterId: "Counter 2" })).rejects.toThrow("“Main PC”");
  await steps.pairOwnCounter();
  // It would agree with itself in 2020, too: as on a single PC, its newest bill tells.
  expect(await counterMethods.clocks(context)).toEqual({ ok: true, data: null });
  // What the first counter is told of the shop.
  const { rows } = await askProgram(context, "feed", { part: "shop", after: 0, history: "" });
  // The value was set in this PC's database before there was a server, so finding it in the feed
  // shows that setting up carried it over.
  expect(rows).toContainEqual({ key: "biz_type", id: null, data: "grocery" });
  await expect(signIn(username, NEW_PASSWORD)).rejects.toThrow("before the shop server");
  expect(await adminRecovery.ownerUsername(context)).toBe(OWNER.username);
  await signIn(OWNER.username, OWNER.password);
  const rename = (username: string, current = OWNER.password) =>
    sessionMethods.changeUsername(context, { current, username });
  await expect(rename("amina", "a guess")).rejects.toThrow("password is not correct");
  await rename("amina");
  expect(await signIn("amina", OWNER.password)).toMatchObject({ name: "amina", role: "admin" });
  // The old name is put back because the later stages sign in and recover with OWNER.username.
  await rename(OWNER.username);

  const cashier = { username: "zara", password: "till-secret", counterId: "Main PC" };
  await steps.ask("users", { op: "userCreate", ...cashier });
  const { users } = await steps.ask("users", { op: "usersList" });
  const { id: userId = "" } = (users as unknown as ShopUser[]).find((user) => user.username === "zara") ?? {};
  await steps.ask("users", { op: "userUpdate", userId, enabled: false, password: "till-secret-2", counterId: null });
  await steps.ask("users", { op: "userArchive", userId });
  const log = JSON.parse(context.database.get("pos_activity_log") ?? "[]") as ActivityEntry[];
  // An array has to match in length as well, so creating, updating and archiving zara leave
  // exactly one entry each.
  expect(log.filter((entry) => JSON.stringify(entry).includes("zara"))).toMatchObject([
    { userName: OWNER.username, metadata: { oldValue: null, newValue: { name: "zara", counter: "Main PC" } } },
    { metadata: { oldValue: { enabled: true }, newValue: { name: "zara", enabled: false } } },
    { metadata: { oldValue: { name: "zara" }, newValue: null } },
  ]);
  // The second password begins with the first, so this one check covers both.
  expect(JSON.stringify(log)).not.toContain("till-secret");

  const ask = async (request: object) => {
    const answer = (await counterMethods.customer(context, request as never)) as CounterAnswer<
      Record<string, { revision: number } | null>
    >;
    if (!answer.ok) throw new Error(answer.error);
    return answer.data;
  };
  const save = async (kind: "taxPolicy" | "shopSettings", fields: object) => {
    // The revision is read anew before each save, as the second save of a kind has to name the one
    // the first left behind. Null stands for a kind that has no record yet.
    const expectedRevision = (await ask({ op: "status" }))[kind]?.revision ?? null;
    await ask({ op: "submit", action: { kind, expectedRevision, ...fields } });
  };
  for (const taxRate of ["5", "18"]) await save("taxPolicy", { taxEnabled: true, taxRate });
  for (const mode of ["percent", "pkr"]) {
    await save("shopSettings", { settings: { tradeDiscount: { enabled: true, mode } } });
  }
  // The later save of each kind wins: 18 over 5, and pkr over percent. The mode is kept as JSON,
  // hence the inner quotes.
  expect(["pos_tax_rate", "pos_trade_discount_mode"].map((key) => context.database.get(key))).toEqual(["18", '"pkr"']);

  const [first, twin, next] = ["B1", "B1", "B2"].map(newProduct) as [SentProduct, SentProduct, SentProduct];
  const add = (...products: SentProduct[]) => counterMethods.addProducts(context, products);
  const codes = () => JSON.parse(context.database.get("pos_variants") ?? "[]").map((pack: Variant) => pack.barcode);
  // Products are saved in order up to the first refusal. B1 is saved, its twin is refused for the
  // barcode, and B2 behind it isn't saved, though nothing is wrong with it.
  expect(await add(first, twin, next)).toMatchObject({
    ok: true,
    data: { saved: 1, refused: { code: "BARCODE_IN_USE" } },
  });
  expect(codes()).toEqual(["B1"]);
  // Nobody has heard the answer.
  expect(await add(first, next, { ...next, variants: [] })).toEqual({ ok: true, data: { saved: 2 } });
  // B1 was sent again with its old requestId: it counts as saved, but adds no second pack. Of the
  // three products sent, the one without variants is neither counted nor refused.
  expect(codes()).toEqual(["B1", "B2"]);

  expect(await forgetPassword(OWNER.username)).toMatchObject({ username: OWNER.username });
  // A wrong password answers null instead of throwing, so the old one is now simply wrong.
  expect(await signIn(OWNER.username, OWNER.password)).toBeNull();
  expect(await signIn(OWNER.username, NEW_PASSWORD)).toMatchObject({ role: "admin", multiCounter: true });

  // The shop's database is damaged: nothing of it is touched, and somebody has to bring the shop back.
  await stopProgram(context);
  const { data } = postgresHome(join(context.dataFolder, "shop-server"));
  // PostgreSQL doesn't start on a data folder without this file, so from here on the shop's
  // database can't answer.
  rmSync(join(data, "PG_VERSION"));
  expect(await signIn(OWNER.username, NEW_PASSWORD)).toMatchObject({ role: "admin", multiCounter: true });
  // A single entry shows that no new database was set up beside the damaged one, and that it
  // wasn't moved aside under another name.
  expect(readdirSync(dirname(data))).toEqual(["postgresql"]);
  expect(await adminRecovery.ownerUsername(context)).toBe(OWNER.username);
  expect(await forgetPassword(OWNER.username)).toMatchObject({ username: OWNER.username });
  expect(await signIn(OWNER.username, NEW_PASSWORD)).toMatchObject({ role: "admin", multiCounter: true });
});
