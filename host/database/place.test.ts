/*
 * Checks which standing a PC's records get from the notes kept about them. The table's notes are
 * stored through `counterWork`, where `standing` reads them back. The last test lets `enterShop`
 * and `goElsewhere` write the origin instead.
 */
import { expect, test } from "vitest";
import { enterShop, goElsewhere, type Standing, standing } from "./place";
import { openTestShop } from "./testShop";

type Notes = Record<string, unknown>;

const STATE = { shop: "ours", restored: "today", counterId: "Counter 1", isServer: false };
const TODAY = { shop: "ours", restored: "today" };
/**
 * Without an origin, a number under `shop` is what makes `originHere` answer with the state's own
 * origin; `{}` gives an older state instead.
 */
const COPIED = { shop: 7, history: 9 };
const COUNTER = { paired: true, state: STATE };

const cases: [situation: string, Standing, Notes][] = [
  ["a single PC", "own", {}],
  ["a PC that has only asked to join", "own", { state: STATE }],
  ["a counter", "same", { ...COUNTER, origin: TODAY, mirrored: COPIED }],
  ["a counter that copies its shop anew", "same", { ...COUNTER, origin: TODAY, mirrored: {} }],
  ["a PC that has left its shop", "same", { state: STATE, origin: TODAY, mirrored: {} }],
  ["a restored shop", "behind", { ...COUNTER, origin: { shop: "ours" }, mirrored: {} }],
  ["a copy so old that the shop got another id", "behind", { ...COUNTER, origin: { shop: "before" } }],
  ["the same, from a server that has just taken it", "other shop", { ...COUNTER, origin: { registration: "old" } }],
  ["a shop that was brought in by mistake", "other shop", { ...COUNTER, origin: { shop: "x" }, wrongShop: "x" }],
  // What versions before have noted.
  ["a counter without an origin", "same", { ...COUNTER, mirrored: COPIED }],
  ["one that saw the shop come back", "behind", { ...COUNTER, mirrored: {} }],
  ["an upgraded PC", "same", { state: { ...STATE, isServer: true }, mirrored: { shop: 0, history: 0 } }],
  ["a server PC with its own records in the shop", "behind", { state: { ...STATE, isServer: true }, mirrored: {} }],
  ["a PC whose records are in a shop server of its own", "own", { state: STATE, mirrored: {} }],
  ["a PC that its server has forgotten", "behind", { state: STATE, mirrored: {}, forgotten: true }],
];

test.each(cases)("%s: %s", (_situation, expected, notes) => {
  const { counterWork } = openTestShop().queries;
  // A note left out of a row stays unset, which differs from `{}`: with only a state, an unset
  // `mirrored` gives "own".
  for (const [name, note] of Object.entries(notes)) counterWork.keepNote(name as "origin", note as never);
  // An origin without a registration counts as copied under "now"; one with "old" does not, so
  // that row isn't "behind".
  expect(standing(counterWork, { registrationId: "now" })).toBe(expected);
});

test("what another shop gets nothing of, it gets also after a move to another server has failed", () => {
  const database = openTestShop();
  const { counterWork } = database.queries;
  counterWork.keepNote("state", STATE as never);
  enterShop({ database }, "other shop");
  // The origin noted by `enterShop` is spread last here, so its registration outlasts "now". Were
  // "now" noted, this paired PC would count as "behind" and its records as the shop's.
  goElsewhere({ database }, { registrationId: "now" });
  expect(standing(counterWork, { registrationId: "now" })).toBe("other shop");
});
