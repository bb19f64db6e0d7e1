import { expect, test } from "vitest";
import { hashPassword } from "../../../shared/people/passwords";
import type { ShopStore } from "../database/shopStore";
import { ShopPeople } from "./shopPeople";

const place = { counter: "Till", isServer: false, registrationId: "r-1", from: "192.0.2.1" };

test.each<[string, (people: ShopPeople) => Promise<unknown>]>([
  ["signing in", (people) => people.signIn("owner", "a guess", place)],
  ["choosing a password", (people) => people.setPassword("a-1", "a guess", "another-1")],
])("many guesses at once are slowed down like one after the other: %s", async (_where, guess) => {
  const store = { query: async () => [{ id: "a-1", password_hash: "0".repeat(64) }] } as unknown as ShopStore;
  const people = new ShopPeople(store, Date.now, () => undefined);
  // All 20 start before any comparison has ended. They are still slowed down because each is
  // counted as failed before its password is compared, not after.
  const answers = await Promise.allSettled(Array.from({ length: 20 }, () => guess(people)));
  // A refusal other than SLOW_DOWN means that the password was really compared.
  const compared = answers.filter((answer) => answer.status === "rejected" && answer.reason.code !== "SLOW_DOWN");
  expect(compared).toHaveLength(5);
});

test("a password that was chosen, but whose answer was lost, can be chosen once more", async () => {
  const account = { id: "a-1", password_hash: await hashPassword("temporary-1"), must_change_password: true };
  // The second value is the new hash in the UPDATE; the SELECT passes only the id.
  const query = async (sql: string, [, hash]: string[]) => {
    if (sql.startsWith("UPDATE")) Object.assign(account, { password_hash: hash, must_change_password: false });
    return [account];
  };
  const people = new ShopPeople({ query } as unknown as ShopStore, Date.now, () => undefined);
  // In the second round “temporary-1” no longer fits the stored hash, but the new password does,
  // and either one is enough.
  for (const _try of ["lost", "again"]) {
    expect(await people.setPassword("a-1", "temporary-1", "my-own-secret")).toMatchObject({
      mustChangePassword: false,
    });
  }
  // Now neither the password typed as the present one nor the new one fits.
  await expect(people.setPassword("a-1", "temporary-1", "another-one")).rejects.toThrow("not correct");
});

test("cashiers are known again once the database is there again", async () => {
  let isAway = true;
  const query = async () => {
    if (isAway) throw new Error("Connection terminated unexpectedly");
    return [{ id: "a-1", username: "sana", isAdmin: false, isWelcome: false }];
  };
  const people = new ShopPeople({ query } as unknown as ShopStore, Date.now, () => undefined);
  await expect(people.isBlocked("Sana")).rejects.toThrow("terminated");
  isAway = false;
  // The failed lookup must not have been kept, or this would throw again. “Sana” finds “sana”, as
  // names are compared in small letters.
  expect(await people.isBlocked("Sana")).toBe(true);
});
