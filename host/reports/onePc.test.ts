import { expect, test } from "vitest";
import { dice } from "../../shared/testing/dice";
import { openTestShop } from "../database/testShop";
import { OnePc } from "./testOnePc";
import { TestOwner, truthOf } from "./testOwner";
import { liveTwoWeeks } from "./testWeeks";

const FIRST = "2026-03-02";

test.each([1, 2, 3, 4, 5])(
  "the mails of a single PC add up to what two weeks have sold and earned: %d",
  async (seed) => {
    const time = { now: Date.parse(`${FIRST}T06:00:00`) };
    const place = { database: openTestShop({ clock: () => time.now }), clock: () => time.now };
    const pc = new OnePc(place.database, time, FIRST);
    const owner = new TestOwner(place);
    await liveTwoWeeks([pc], { dice: dice(seed), time, owner, told: () => owner.hear() });
    const [sales, returns, expenses] = [
      pc.list("pos_completed_orders"),
      pc.list("pos_returns"),
      pc.list("pos_expenses"),
    ];
    expect(owner.knows).toEqual(truthOf({ sales, returns, expenses }));
    expect(owner.heardAgain).toEqual([]);
  },
);
