// @vitest-environment jsdom
import { expect, test } from "vitest";
import { LOST_ANSWER } from "../../../shared/bridge/greeting";
import { recordExpense } from "../../../shared/events/expenses";
import { openRealShop } from "../testing/realShop";
import { performEvent } from "./performEvent";
import { sharedRows } from "./storeClient";

const tea = { date: "2025-03-10", category: "Food", description: "Tea", amount: 50, paymentMethod: "cash" };
const record = (id: string, amount = 50) => performEvent(recordExpense, { id, entry: { ...tea, amount } });

/** The next patch is stored or not, and either way its answer never comes. */
function loseNextAnswer(isStored: boolean, readsAgain = true): void {
  const channel = window.posData;
  const ask = channel?.requestAsync;
  if (!channel || !ask) return;
  const lost = { ok: false, error: "The shop does not answer.", code: LOST_ANSWER } as const;
  let isLost = false;
  channel.requestAsync = async (request) => {
    if (isLost && !readsAgain) return lost;
    if (isLost || request.op !== "patch") return ask(request);
    isLost = true;
    if (isStored) await ask(request);
    return lost;
  };
}

test("an event whose answer was lost has worked when it is stored, and what others wrote is seen", async () => {
  const shop = await openRealShop({ pos_expenses: [] });
  loseNextAnswer(true);
  await record("exp-1");
  expect(sharedRows("pos_expenses")).toMatchObject([{ id: "exp-1" }]);
  await record("exp-1");
  await record("exp-2");
  expect(shop.value("pos_expenses")).toMatchObject([{ id: "exp-1" }, { id: "exp-2" }]);
});

test("one that was not stored has failed, and can be tried again", async () => {
  const shop = await openRealShop({ pos_expenses: [] });
  loseNextAnswer(false);
  await expect(record("exp-1")).rejects.toThrow("The shop does not answer.");
  await record("exp-1");
  expect(shop.value("pos_expenses")).toHaveLength(1);
});

test("while nobody can tell, the sentence says so", async () => {
  const shop = await openRealShop({ pos_expenses: [] });
  loseNextAnswer(true, false);
  await expect(record("exp-1")).rejects.toThrow("This may have been saved");
  expect(shop.value("pos_expenses")).toHaveLength(1);
});

test("a refusal is passed on as it is", async () => {
  await openRealShop({ pos_expenses: [] });
  const gone = performEvent(recordExpense, { id: "exp-9", entry: tea, shown: { ...tea, id: "exp-9" } });
  await expect(gone).rejects.toThrow("This expense is no longer available.");
});
