/*
 * Checks which rights the figure methods ask of a signed-in cashier, by changing the stored rights
 * step by step and seeing which questions still get through.
 */
import { expect, test, vi } from "vitest";
import type { FigureAsked, FigureName } from "../../shared/bridge/figureMethods";
import { asCashier, openTestShop } from "../access/testShop";
import { sessionMethods } from "../signIn/session";
import { figureMethods } from "./figureMethods";

// The thread is replaced by an echo of the name, so an answer means only that the rights sufficed.
vi.mock("./figureThread", () => ({ askFigures: async (_context: unknown, name: string) => name }));

test("who may open Stock Movement needs no right to the reports, and to save it the right to export there", async () => {
  const { context, database } = await openTestShop();
  await sessionMethods.login(context, asCashier);
  const ask = async (name: FigureName) => {
    const asked = {} as FigureAsked<typeof name>;
    return figureMethods.figures(context, name, asked);
  };
  const answered = async () => {
    // "overview" has no page of its own and so needs the reports; it stays refused throughout.
    const names = ["stockMovement", "stockMovementFile", "overview"] as const;
    const answers = await Promise.allSettled(names.map(ask));
    return names.filter((_, place) => answers[place]?.status === "fulfilled");
  };
  expect(await answered()).toEqual([]);
  database.set("pos_cashier_sidebar", JSON.stringify({ "Stock Movement": true }));
  // With nothing stored about exporting, the page alone allows the file as well.
  expect(await answered()).toEqual(["stockMovement", "stockMovementFile"]);
  database.set("pos_cashier_features", JSON.stringify({ "Stock Movement:export": false }));
  expect(await answered()).toEqual(["stockMovement"]);
});
