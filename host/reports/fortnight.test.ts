/*
 * Plays days of trade on a test server with three tills and checks that what the owner is told
 * adds up to what was sold and spent. The tests share one server and set its clock by hand. Tills
 * then sell or count, and `told` is awaited before time moves on. At the end `owner.knows` must
 * equal `truth()` and `owner.heardAgain` must be empty.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { dice } from "../../shared/testing/dice";
import { MAIN_COUNTER } from "../shopServer/counters/shopCounters";
import { openTestServer, type TestCounter, type TestServer } from "../shopServer/testServer";
import { openIn } from "./testOwner";
import { openTills, type TestTill } from "./testTills";
import { liveTwoWeeks } from "./testWeeks";

const FIRST = "2026-03-02";
const HOUR = 3_600_000;
const DAY = 24 * HOUR;

let server: TestServer;
const counters = new Map<string, TestCounter>();
beforeAll(async () => {
  server = await openTestServer();
  server.time.now = Date.parse(`${FIRST}T06:00:00`);
  for (const name of [MAIN_COUNTER, "Counter 1", "Counter 2"]) counters.set(name, await server.pair(name));
});
// `server` stays undefined when it fails to open, and the `?.` keeps that first error from being
// followed by a second one.
afterAll(() => server?.close());

const openShop = () => {
  // The server is shared and the test before has moved its clock on by days, so it goes back to
  // the first morning.
  server.time.now = Date.parse(`${FIRST}T06:00:00`);
  return openTills(server, counters, FIRST);
};

test("the mails of a fortnight with three tills, one of which counts twice a day, add up to what was sold", async () => {
  const { tills, owner, told, truth } = await openShop();
  const [main, twice, forgetful] = tills as [TestTill, TestTill, TestTill];

  const FORGOTTEN = [5, 9];
  const isForgotten = (day: number) => FORGOTTEN.includes(day);
  // Each amount fills another decimal place, so a wrong sum shows which sale it lacks: an ordinary
  // day makes 654,321, a forgotten one 7,654,321.
  const acts: [time: string, till: TestTill, what: "count" | number, isOn?: (day: number) => boolean][] = [
    ["09:00", main, 1],
    ["09:10", twice, 20],
    ["09:20", forgetful, 300],
    // Once it is made up for in the morning, and once in the evening.
    ["09:30", forgetful, "count", (day) => day === 6],
    ["14:00", twice, "count"],
    ["17:00", twice, 4_000],
    ["21:00", forgetful, 50_000],
    ["21:30", forgetful, "count", (day) => !isForgotten(day)],
    ["21:40", forgetful, 600_000],
    ["22:00", twice, "count", (day) => day !== 12],
    ["22:00", main, "count"],
    ["22:30", forgetful, 7_000_000, isForgotten],
  ];
  const named: [day: number, ...pcs: string[]][] = [];
  for (let day = 1; day <= 14; day += 1) {
    for (const [time, till, what, isOn = () => true] of acts) {
      if (!isOn(day)) continue;
      server.time.now = Date.parse(`${FIRST}T${time}:00`) + (day - 1) * DAY;
      if (what !== "count") await till.sell(what);
      else await till.count();
      // What is closed at about the same time comes in together.
      if (what !== "count" || (till === twice && time === "22:00")) continue;
      const [last] = (await told()).slice(-1);
      // The till `twice` was passed over at 22:00, so this comes after the main till's count. Days
      // 5 and 9 lack the count of 21:30, day 12 the second one of `twice`.
      if (time === "22:00" && last && openIn([last]).length > 0) named.push([day, ...openIn([last])]);
    }
  }
  expect(owner.knows).toEqual(await truth());
  expect(owner.heardAgain).toEqual([]);
  expect(named).toEqual([
    [5, "Counter 2"],
    [9, "Counter 2"],
    [12, "Counter 1"],
  ]);
});

test("a drawer that nobody counts is named each night for a week", async () => {
  const { tills, told } = await openShop();
  const [main, , forgotten] = tills as [TestTill, TestTill, TestTill];
  await forgotten.sell(300);
  const named: number[] = [];
  for (let day = 1; day <= 10; day += 1) {
    server.time.now = Date.parse(`${FIRST}T18:00:00`) + (day - 1) * DAY;
    await main.sell(1);
    server.time.now += 4 * 3_600_000;
    await main.count();
    if (openIn((await told()).slice(-1)).includes("Counter 2")) named.push(day);
  }
  // It sold on day 1 and was not counted: named that night and on the seven after it, no more on
  // days 9 and 10.
  expect(named).toEqual([1, 2, 3, 4, 5, 6, 7, 8]);
});

test("what the office spends after the first of two counts, or enters a day late, is told with the next report", async () => {
  const { tills, owner, told, truth, spend } = await openShop();
  const [, ...counted] = tills;
  for (let day = 0; day < 4; day += 1) {
    for (const time of ["14:00", "22:00"]) {
      server.time.now = Date.parse(`${FIRST}T${time}:00`) + day * DAY;
      for (const till of counted) await till.sell(10);
      for (const till of counted) await till.count();
      await told();
      // Nobody counts the drawer of a PC that sells nothing.
      if (time === "14:00" && day < 3) await spend(7);
      // Day 2 is 4 March, so this expense is dated a day back, and day 3 is left to tell it.
      if (time === "22:00" && day === 2) await spend(5, "2026-03-03");
    }
  }
  expect(owner.knows).toEqual(await truth());
  expect(owner.heardAgain).toEqual([]);
});

test.each([1, 2, 3, 4, 5])(
  "so do those of any two weeks, whatever is forgotten, cut off or wrong: %d",
  async (seed) => {
    const { tills, owner, told, truth, spend } = await openShop();
    const chance = dice(seed);
    const [main, ...others] = tills as [TestTill, ...TestTill[]];
    // In hours: 5 / 60 comes to 300,000 ms, which is five minutes, and 24 to a whole day. The main
    // till gets no error.
    for (const till of others) till.clockError = chance.pick([0, 0, 5 / 60, 3, -2, -24, 24]) * HOUR;
    Object.assign(main, { spend });
    await liveTwoWeeks(tills, { dice: chance, time: server.time, owner, told });
    expect(owner.knows).toEqual(await truth());
    expect(owner.heardAgain).toEqual([]);
  },
);
