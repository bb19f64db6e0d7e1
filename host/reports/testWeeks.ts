import { Refusal } from "../../shared/refusal";
import type { Dice } from "../../shared/testing/dice";
import type { TestOwner } from "./testOwner";

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

/** A PC with its drawer, as the people at it use it. */
export interface TestPc {
  sell(quantity: number, cost: number): unknown;
  /** Of a bill of these weeks. */
  takeBack(dice: Dice): unknown;
  /** One of the last bills. */
  edit(dice: Dice): unknown;
  spend?(amount: number): unknown;
  count(): unknown;
  /** The line to the shop server; a single PC has none. */
  line?: "cut" | "whole";
}

/** At which hours drawers are counted; 25 is one in the night. */
const HABITS = [[22], [14, 22], [14, 25], [13, 18, 23], [26], [8.5]] as const;

/**
 * Two weeks of a shop at random. Drawers are forgotten, or made up for the next morning, a Sunday can be a day of rest, and on
 * some nights there is no internet. In the end everything is counted. `told` follows each count.
 */
export async function liveTwoWeeks(
  pcs: readonly TestPc[],
  { dice, time, owner, told }: { dice: Dice; time: { now: number }; owner: TestOwner; told(): Promise<unknown> },
): Promise<void> {
  const { below, chance, pick } = dice;
  const first = new Date(time.now).setHours(0, 0, 0, 0);
  const acts: { at: number; act(): unknown }[] = [];
  const plan = (day: number, hour: number, act: () => unknown) =>
    acts.push({ at: first + day * DAY + hour * HOUR, act });
  const count = (pc: TestPc) => async () => {
    if (pc.line === "cut") return;
    await pc.count();
    await told();
  };

  for (const pc of pcs) {
    const [hours, forgets, rests] = [pick(HABITS), pick([0, 0.1, 0.4]), chance(0.4)];
    const last = Math.max(22, ...hours);
    plan(0, 8, () => pc.sell(1, 6));
    for (let day = 0; day < 14; day++) {
      const isOpen = !(rests && day % 7 === 6);
      const atWork = () => 8 + below((last - 8) * 60) / 60;
      for (let bills = isOpen ? 1 + below(10) : 0; bills > 0; bills--) {
        plan(day, atWork(), () => pc.sell(1 + below(300), pick([6, 7, 8.25])));
      }
      if (isOpen && chance(0.4)) plan(day, atWork(), () => pc.takeBack(dice));
      if (chance(0.4)) plan(day, atWork(), () => pc.edit(dice));
      if (chance(0.3)) plan(day, atWork(), () => pc.spend?.(10 + below(500)));
      for (const hour of isOpen ? hours : []) if (!chance(forgets)) plan(day, hour + below(30) / 60, count(pc));
      if (chance(0.1)) plan(day, 9.5, count(pc));
      if (pc.line && chance(0.05)) {
        const hour = atWork();
        plan(day, hour, () => Object.assign(pc, { line: "cut" }));
        plan(day, hour + 1 + below(20), () => Object.assign(pc, { line: "whole" }));
      }
    }
    for (const hour of [10, 10.5]) plan(15, hour, count(pc));
  }
  for (let day = 0; day < 14; day += 1 + below(6)) {
    plan(day, 18, () => Object.assign(owner, { isCutOff: true }));
    plan(day, 19 + below(30), () => Object.assign(owner, { isCutOff: false }).read());
  }

  for (const { at, act } of acts.sort((a, b) => a.at - b.at)) {
    time.now = at;
    try {
      await act();
    } catch (error) {
      // As a bill that can't be edited any more.
      if (!(error instanceof Refusal)) throw error;
    }
  }
}
