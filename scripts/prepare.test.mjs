/*
 * Checks the advice per Node.js version: unlisted ones get the newest even release, listed ones,
 * even odd, the internet.
 */
import { expect, test } from "vitest";
import { howToGetDatabase } from "./prepare.mjs";

test.each([
  ["27.1.0", /Install Node\.js 26 /],
  ["21.0.0", /Install Node\.js 26 /],
  ["25.3.0", /internet/],
])("with Node.js %s one hears how to get the database", (node, advice) => {
  expect(howToGetDatabase(node, "20.x || 22.x || 24.x || 25.x || 26.x")).toMatch(advice);
});
