// @vitest-environment jsdom
import { beforeEach, describe, expect, it } from "vitest";
import { changeRoleRights } from "../../shared/events/roleRights";
import { verifyPassword } from "../../shared/people/passwords";
import { defaultAccess, roleAccess } from "../../shared/people/roles";
import type { SetupAdmin } from "../../shared/records/account";
import { performEvent } from "../core/store/performEvent";
import { getItem, setItemAsync } from "../core/store/storeClient";
import { screenRights } from "./people/useRoleAccess";
import { previewSignIn } from "./signIn/previewSignIn";
import { createUser, deleteUser, readUsers, resetUserPassword, setUserStatus, updateUser } from "./useUsers";

/**
 * A valid entry that each case bends: the spaces around the name must be trimmed, and the
 * seven-character password is above the minimum.
 */
const amna = {
  name: " Amna ",
  email: "",
  username: "amna",
  password: "till-22",
  role: "Cashier",
  status: "Active",
} as const;

beforeEach(async () => {
  await setItemAsync("users_list", []);
  await setItemAsync("pos_setup_admin", { id: "setup-admin-1", username: "owner", role: "admin" } as SetupAdmin);
});

describe("staff accounts", () => {
  it.each([
    [{ name: " ", password: "" }, "name", "Name is required"],
    [{ password: "" }, "password", "Password is required"],
    [{ password: "12345" }, "password", "Minimum 6 characters"],
    [{ username: "Owner" }, "username", "This username is already in use. Please choose a different username."],
  ])("are refused with %j", async (wrong, field, error) => {
    // The first row has two faults but expects only the name, since a refusal carries the first
    // error in the order they are checked. "Owner" clashes with the administrator's "owner", as
    // case doesn't count.
    expect(await createUser({ ...amna, ...wrong })).toEqual({ ok: false, field, error });
    expect(readUsers()).toEqual([]);
  });

  it("start with a temporary password and keep it through other changes", async () => {
    // Both accounts must land: had each call written back the list it read at the start, one would
    // be lost.
    const [first, second] = await Promise.all([createUser(amna), createUser({ ...amna, username: "bilal" })]);
    expect(readUsers()).toHaveLength(2);
    if (!first.ok || !second.ok) throw new Error("Not created");
    const { id } = first.user;
    const stored = () => readUsers().find((user) => user.id === id);

    // The same username in capitals is no clash with the account's own, and the empty password
    // leaves the hash alone, which the check of the first password confirms.
    await updateUser(id, { ...amna, username: "AMNA", password: "" });
    expect(stored()).toMatchObject({ name: "Amna", username: "AMNA", mustResetPassword: true });
    expect(await verifyPassword("till-22", stored()?.passwordHash)).toBe(true);

    await resetUserPassword(id, "till-33", false);
    expect(stored()).toMatchObject({ mustResetPassword: false });
    await setUserStatus(id, "Inactive");
    // The password is right here, so it is the inactive status that refuses.
    expect(await previewSignIn("amna", "till-33", "cashier")).toBeNull();
    await deleteUser(id);
    expect(readUsers().map((user) => user.username)).toEqual(["bilal"]);
    // A second deletion passes without an error, while a change to the missing account is answered
    // with one.
    await deleteUser(id);
    expect(await updateUser(id, amna)).toMatchObject({ field: "username", error: "This user no longer exists" });
  });
});

it("whoever is deleted gets no more reports by e-mail, but for the owner and whom another account stands for", async () => {
  const person = (email: string) => ({ name: email, email, enabled: true });
  const user = (id: string, email: string) => ({ ...amna, id, username: id, email });
  const mails = { enabled: true, owner: person("owner@example.com"), since: 7 };
  const recipientAccess = ["partner@example.com", "amna@example.com", "till@example.com"].map(person);
  await setItemAsync("pos_daily_email", { ...mails, recipientAccess });
  // Account a matches its recipient despite the capital and the trailing space. Accounts b and c
  // share an address, so c still stands for it after b is gone; the partner belongs to no account.
  const users = [user("a", "Amna@example.com "), user("b", "till@example.com"), user("c", "till@example.com")];
  await setItemAsync("users_list", [...users, user("d", "owner@example.com"), user("e", "")]);
  for (const id of ["a", "b", "d", "e"]) await deleteUser(id);
  const [partner, , till] = recipientAccess;
  expect(JSON.parse(getItem("pos_daily_email") ?? "")).toEqual({ ...mails, recipientAccess: [partner, till] });
});

it("switches of a role flipped together all land, and go back to the defaults together", async () => {
  const change = (rights: ReturnType<typeof screenRights>, isReset?: boolean) =>
    performEvent(changeRoleRights, { role: "cashier", rights, isReset, revision: null });
  // The first two both touch the pages and each carries just its own switches, so neither may
  // replace the whole map.
  await Promise.all([
    change({ pages: { Orders: false } }),
    change({ pages: { Reports: true, "Settings: Tax": true } }),
    change(screenRights("POS Sales", false)),
    change(screenRights("Orders", false)),
  ]);
  const cashiers = () => roleAccess("cashier", getItem);
  expect(cashiers().pages).toMatchObject({ Orders: false, Reports: true, Dashboard: true, Settings: true });
  expect(Object.values(cashiers().pos)).not.toContain(true);
  expect(cashiers().features).toMatchObject({ "Orders:edit": false, "Products:edit": true });
  await change(defaultAccess("cashier"), true);
  // With nothing stored the reader answers null, so a reset has to equal a role nobody ever
  // changed.
  expect(cashiers()).toEqual(roleAccess("cashier", () => null));
});
