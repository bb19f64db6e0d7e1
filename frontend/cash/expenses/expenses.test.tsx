// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import type { SessionUser } from "../../../shared/records/account";
import type { Expense } from "../../../shared/records/cash";
import { AuthContext } from "../../core/auth";
import { ExpensesProvider } from "../../core/providers/expenses";
import { showToast } from "../../core/showToast";
import { signedIn } from "../../core/testing/openScreen";
import { openRealShop } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { costByCategory } from "./expenseFigures";
import { useExpenseList } from "./useExpenseList";
import { useExpenseWork } from "./useExpenseWork";

/**
 * The defaults make a plain cash expense of the business day that the shop below is opened with;
 * `more` comes last and so can replace any of them.
 */
const expense = (id: string, category: string, amount: number, more: Partial<Expense> = {}): Expense => ({
  id,
  date: "2025-03-10",
  category,
  description: "Tea",
  amount,
  paymentMethod: "cash",
  ...more,
});

test("the dearest category comes first, the same sums in their usual order", () => {
  const expenses = [
    expense("1", "Gas", 0.1),
    expense("2", "Gas", 0.2),
    expense("3", "Rent", 0.3),
    expense("4", "Marketing", 9),
    expense("5", "Zakat", 99),
  ];
  // Gas comes to 10 + 20 = 30 paisa, which is exactly the 0.3 of Rent, so the tie falls back to
  // the category order and Rent stays first. "Zakat" is no known category and is missing from the
  // result although its 99 is the largest sum.
  expect(costByCategory(expenses)).toEqual([
    { category: "Marketing", total: 9 },
    { category: "Rent", total: 0.3 },
    { category: "Gas", total: 0.3 },
  ]);
});

/**
 * Opens a shop that already holds the expenses and runs the list and the work hook side by side
 * under one provider, so that what one of them saves can be seen through the other.
 */
async function openExpenses(user: Partial<SessionUser>, expenses: readonly Expense[]) {
  const shop = await openRealShop({ pos_expenses: expenses, pos_business_day: "2025-03-10" });
  const around = (screen: ReactNode) => (
    <AuthContext value={signedIn({ user })}>
      <ExpensesProvider>{screen}</ExpensesProvider>
    </AuthContext>
  );
  const screen = await renderHook(() => ({ list: useExpenseList(), work: useExpenseWork() }), around);
  // The list starts with the current month, which would hide these fixed dates of 2025. Clearing
  // sets the days to all.
  await act(async () => screen.current.list.clear());
  // The expenses may arrive after the first render; a test that went on earlier could count an
  // empty list.
  await expect.poll(() => screen.current.list.listed).toHaveLength(expenses.length);
  return { shop, screen };
}
const fields = { date: "2025-03-10", category: "Gas", description: "Cylinder", amount: 12.5, paymentMethod: "cash" };

test("a category shows its expenses alone, and a dialog that is saved twice stores one", async () => {
  const { shop, screen } = await openExpenses({}, [expense("1", "Gas", 5), expense("2", "Rent", 7)]);
  await act(async () => screen.current.list.pressCategory("Gas"));
  // Gas alone is 5, while the total of the days stays 5 + 7 = 12 because it ignores the chosen
  // category.
  expect(screen.current.list).toMatchObject({ spent: 5, rangeTotal: 12, byCategory: [{ category: "Gas" }] });
  // Pressing the chosen category a second time takes the filter away.
  await act(async () => screen.current.list.pressCategory("Gas"));
  expect(screen.current.list.spent).toBe(12);

  await act(async () => screen.current.work.open());
  // Taken once, so that both calls below work with the same opened dialog and therefore with the
  // same new id, as a double click would.
  const { save } = screen.current.work;
  await act(() => Promise.all([save(fields), save(fields)]));
  // Two expenses were there and one is new: the second save hits the id of the first and adds no
  // record.
  expect(shop.value("pos_expenses")).toHaveLength(3);
  expect(screen.current.work.opened).toBeNull();

  // The page opens on this month: one that is saved for the last would seem lost.
  const notice = vi.spyOn(showToast, "info");
  onTestFinished(() => notice.mockRestore());
  for (const date of ["2025-03-10", "2025-02-28"]) {
    // Saving closes the dialog, and a save without an open one does nothing, so each round opens
    // it anew.
    await act(async () => screen.current.work.open());
    await act(() => screen.current.work.save({ ...fields, date }));
  }
  // Only the February expense causes a notice; the one dated on the business day is saved without
  // a word.
  expect(notice.mock.calls).toEqual([[expect.stringMatching(/^Cylinder is saved for 28 Feb 2025.*“All Time”/)]]);
});

test("where the shop server keeps the expenses, its administrator sends the change with the revision he has seen", async () => {
  const sent: unknown[] = [];
  // Answers in place of the shop server and keeps what is submitted. Any other request gets an
  // empty but successful answer.
  const customer = async (input: { op: string; action?: unknown }): Promise<CounterAnswer> => {
    if (input.op === "submit") sent.push(input.action);
    return { ok: true, data: {} };
  };
  window.posCounter = { customer } as typeof window.posCounter;
  onTestFinished(() => void delete window.posCounter);
  const success = vi.spyOn(showToast, "success").mockImplementation(() => undefined);
  const shared = expense("s-1", "Gas", 5, { serverExpenseRevision: 4, recordedBy: "Ali" });
  const { screen } = await openExpenses({ role: "admin", multiCounter: true }, [shared]);
  // An administrator may change nothing while the shop is still blocked, so the test waits until
  // that has passed.
  await expect.poll(() => screen.current.work.mayChange).toBe(true);

  await act(async () => screen.current.work.open(shared));
  await act(() => screen.current.work.save(fields));
  // The same record is passed again, still with revision 4, which is why both changes expect that
  // revision.
  await act(async () => screen.current.work.askToDelete(shared));
  await act(() => screen.current.work.confirmDeletion());
  await expect.poll(() => success).toHaveBeenLastCalledWith("Shared expense removed; audit kept.");
  const change = { kind: "expense", id: "s-1", expectedRevision: 4 };
  // Texts that the expense lacks are sent as empty strings, not left out.
  const texts = { paidTo: "", receipt: "", notes: "" };
  // The id and the revision travel beside the expense, and who recorded it is not sent at all.
  const { id: _id, serverExpenseRevision: _revision, recordedBy: _by, ...before } = shared;
  expect(sent).toEqual([
    { ...change, voided: false, expense: { ...fields, ...texts } },
    { ...change, voided: true, expense: { ...before, ...texts } },
  ]);

  // The role alone decides here: the same shared expense can't be changed by a cashier.
  const { screen: cashier } = await openExpenses({ role: "cashier", multiCounter: true }, [shared]);
  expect(cashier.current.work.mayChange).toBe(false);
});
