import { meansToday } from "../../../shared/day/cashDate";
import type { CashEntry } from "../../../shared/records/cash";
import { useAuth } from "../../core/auth";
import { useBusinessDays } from "../../core/providers/businessDayClient";
import { rupees } from "../../core/text/rupees";

type Direction = CashEntry["direction"];

/** A cashier at a counter can't enter cash by hand. On the server PC, the administrator does all of it at one drawer. */
export function useIsCashierAtCounter(): boolean {
  const { isShared, user } = useAuth();
  return isShared && user?.role !== "admin";
}

/** What to do about cash of an earlier day that is entered today, where it has moved in a drawer that was counted since. */
export function earlierDrawerText(direction: Direction, amount: number, isCashierAtCounter: boolean): string {
  const [change, hasMoved, settledBy] =
    direction === "in" ? ["more", "has the money", "Cash Out"] : ["less", "has paid", "Cash In"];
  const way = isCashierAtCounter
    ? "let the administrator enter this on the server PC"
    : `enter that as ${settledBy} in the Cash Book`;
  return `Today's drawer will expect ${rupees(amount)} ${change}. If an earlier drawer ${hasMoved}, ${way}.`;
}

/** Says of cash that is entered on an account, before it is saved, that today's drawer will answer for it. */
export function usePaymentNotice(): (direction: Direction, cash: Pick<CashEntry, "date" | "amount">) => string {
  const isCashierAtCounter = useIsCashierAtCounter();
  const { open } = useBusinessDays();
  return (direction, { date, amount }) =>
    date && date < open && !meansToday(date, Date.now()) && amount > 0
      ? earlierDrawerText(direction, amount, isCashierAtCounter)
      : "";
}
