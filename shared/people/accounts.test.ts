/*
 * Checks the username rules and what becomes of a signed-in account when its record changes. One
 * small set of accounts serves the username table, and an administrator with two staff records
 * serves the session cases. No storage is involved: records are passed in directly, and stored
 * texts go straight to the reader.
 */
import { describe, expect, it } from "vitest";
import type { SetupAdmin, UserAccount } from "../records/account";
import { presentAccount, readUserAccounts, toSessionUser, USERNAME_ERRORS, validateUsername } from "./accounts";

const accounts = [
  { id: "setup-admin-1", username: "owner" },
  { id: "u-1", username: "Bilal" },
];

describe("usernames", () => {
  // The first failing rule decides the message. " amna" is long enough once trimmed, but the space
  // is looked for in the text as typed. "BILAL" passes for u-1 because an account doesn't clash
  // with its own name.
  it.each([
    ["  ", null, USERNAME_ERRORS.required],
    ["ab", null, USERNAME_ERRORS.short],
    [" amna", null, USERNAME_ERRORS.spaces],
    ["am-na", null, USERNAME_ERRORS.characters],
    ["OWNER", null, USERNAME_ERRORS.taken],
    ["bilal", null, USERNAME_ERRORS.taken],
    ["BILAL", "u-1", null],
    ["amna_1.x", null, null],
  ])("%j for the account %j", (typed, id, problem) => {
    expect(validateUsername(typed, accounts, id)).toBe(problem);
  });
});

describe("a signed-in account", () => {
  const admin = { id: "setup-admin-1", name: "Ayesha", role: "admin", username: "owner", passwordHash: "x" };
  const staff = [
    { id: "u-1", name: " north star shop ", role: "Cashier", status: "Active", passwordHash: "x" },
    { id: "u-2", name: "Amna", role: "Manager", status: "Inactive" },
  ] as UserAccount[];
  const present = (id: string) => presentAccount(id, admin as SetupAdmin, staff);

  it("shows without what only signing in needs", () => {
    expect(present("setup-admin-1")).toEqual({ id: "setup-admin-1", name: "Ayesha", role: "admin" });
    // The initials come from the first two words, after trimming.
    expect(present("u-1")).toMatchObject({ role: "cashier", title: "Cashier", initials: "NS" });
    expect(JSON.stringify(present("u-1"))).not.toContain("passwordHash");
    // A blank name leaves no letters, so the fallback "US" appears.
    expect(toSessionUser({ id: "u", name: "  " }, "cashier").initials).toBe("US");
  });

  it("ends when it is switched off or removed", () => {
    expect(present("u-2")).toBe("disabled");
    expect(present("u-3")).toBe("removed");
  });

  it("reads a text that is no list as no accounts", () => {
    expect([null, "", "{", '{"id":"u-1"}'].flatMap(readUserAccounts)).toEqual([]);
  });
});
