/*
 * Checks that the joined pieces parse to the same value as the text JSON.stringify gives.
 */
import { expect, test } from "vitest";
import { jsonPieces } from "./jsonPieces";

test("a large answer goes out in pieces and reads as the whole", () => {
  // Five code units repeated make 3,500,001 with the x, over three times PIECE, so the string
  // itself is sliced.
  const sales = `x${'"چ😀\\'.repeat(700_000)}`;
  const answer = { ok: true, value: { entries: { sales, 'a"b': "1" }, lazy: ["a"], none: undefined, at: new Date(0) } };
  const pieces = [...jsonPieces(answer)];
  expect(pieces.length).toBeGreaterThan(2);
  expect(JSON.parse(pieces.join("")).value.entries.sales === sales).toBe(true);
  expect(JSON.parse(pieces.join(""))).toEqual(JSON.parse(JSON.stringify(answer)));
  expect([...jsonPieces({ ok: true, value: {} })]).toEqual(['{"ok":true,"value":{}}']);
});
