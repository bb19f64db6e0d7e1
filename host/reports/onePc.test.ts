/*
 * Plays the trading days of one shop on one PC against a database with a settable clock, and
 * checks that what the owner's mails tell agrees with the shop's own records. Both tests share the
 * same loop: set the time, trade, count, let the owner hear. In the end what the owner knows must
 * equal the truth.
 */
import { expect, test } from "vitest";
import { dice } from "../../shared/testing/dice";
import { openTestShop } from "../database/testShop";
import { OnePc } from "./testOnePc";
import { TestOwner, truthOf } from "./testOwner";
import { liveTwoWeeks } from "./testWeeks";

const FIRST = "2026-03-02";

function openShop() {
  const time = { now: Date.parse(`${FIRST}T06:00:00`) };
  const place = { database: openTestShop({ clock: () => time.now }), clock: () => time.now };
  const pc = new OnePc(place.database, time, FIRST);
  // Reads the lists anew at each call, so call it after the last entry.
  const truth = () =>
    truthOf({
      sales: pc.list("pos_completed_orders"),
      returns: pc.list("pos_returns"),
      expenses: pc.list("pos_expenses"),
    });
  return { pc, time, owner: new TestOwner(place), truth };
}

test("what is entered as spent on a day whose report is out, is told along with the next one", async () => {
  const { pc, time, owner, truth } = openShop();
  for (const day of ["2026-03-02", "2026-03-03", "2026-03-04", "2026-03-05"]) {
    time.now = Date.parse(`${day}T15:00:00`);
    pc.sell(100, 6);
    if (day === "2026-03-04") pc.spend(333, FIRST);
    time.now = Date.parse(`${day}T22:00:00`);
    pc.count();
    // Must come within the loop: the first day's mail has to be out before 333 is entered for that
    // day on 4 March.
    await owner.hear();
  }
  expect(owner.mails.map(({ date, sold, earned }) => [date, sold, earned])).toEqual([
    ["2026-03-02", 1000, 400],
    ["2026-03-03", 1000, 400],
    ["2026-03-02", 0, -333],
    ["2026-03-04", 1000, 400],
    ["2026-03-05", 1000, 400],
  ]);
  expect(owner.knows).toEqual(truth());
});

test.each([1, 2, 3, 4, 5])(
  "the mails of a single PC add up to what two weeks have sold and earned: %d",
  async (seed) => {
    const { pc, time, owner, truth } = openShop();
    await liveTwoWeeks([pc], { dice: dice(seed), time, owner, told: () => owner.hear() });
    expect(owner.knows).toEqual(truth());
    expect(owner.heardAgain).toEqual([]);
  },
);
