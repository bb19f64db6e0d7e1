import { useMemo, useState } from "react";
import { calendarBusinessDay } from "../../../shared/day/businessDay";
import { openPeriodFrom } from "../../../shared/day/dayClose";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import { useAuth } from "../../core/auth";
import { useBusinessDays } from "../../core/providers/businessDayClient";
import { useCashBook } from "../../core/providers/cashBook";
import { useExpenses } from "../../core/providers/expenses";
import { useOrders } from "../../core/providers/orders";
import { readList } from "../../core/settings";
import { useShopCustomers } from "../../core/shopServer/counterQueue";
import { showToast } from "../../core/showToast";
import { useSalesRange } from "../../core/store/historyRange";
import { refreshDataKeys } from "../../core/store/storeClient";
import { useStoredState } from "../../core/store/storedState";
import { useStored } from "../../core/store/useStored";
import { useAction, useFeatureGuard, useWhileShown } from "../../kit";
import { cashDifference } from "./drawer";
import {
  type DayRecords,
  firstDayOf,
  ofCounter,
  openingKey,
  periodClosingDate,
  periodSummary,
  periodTotals,
} from "./openPeriod";
import { saveDayClose } from "./saveDayClose";

const readCloses = () => readList("pos_day_closes");
const readOtherCloses = () => readList("mc_counter_day_closes");
const NO_OPENINGS = {};

/** Everything since the last close, and whether all of it is there. */
function useDayRecords(firstDay: string) {
  const { returns, ...orders } = useOrders();
  const { orders: sales, ...history } = useSalesRange(firstDay, "");
  const { txns: cash, ...cashBook } = useCashBook();
  const { expenses, ...others } = useExpenses();
  const lists = [orders, cashBook, others];
  const isLoading = history.loading || lists.some(({ loading }) => loading);
  return {
    records: useWhileShown(
      useMemo((): DayRecords => ({ sales, returns, cash, expenses }), [sales, returns, cash, expenses]),
    ),
    isLoading,
    isComplete: !isLoading && !history.error && lists.every(({ ready }) => ready),
    readAgain: () => refreshDataKeys(["pos_completed_orders", "pos_returns", "pos_cash_txns", "pos_expenses"]),
  };
}

/** The open business period: what should lie in the drawer, what was counted, and how it is closed. */
export function useDayClose(onClosed: (close: Pick<DayCloseRecord, "date"> & { id?: string }) => void) {
  const { user } = useAuth();
  const isShared = user?.multiCounter === true;
  const shop = useShopCustomers(isShared);
  const may = useFeatureGuard("Day Close");
  const closes = useStored(["pos_day_closes"], readCloses);
  const otherCloses = useStored(["mc_counter_day_closes"], readOtherCloses);
  const { open: openDate, today } = useBusinessDays();
  const from = openPeriodFrom(closes, openDate);
  const period = useMemo(() => ({ openDate, today, from }), [openDate, today, from]);

  const { records: all, ...loaded } = useDayRecords(firstDayOf(period));
  const records = useMemo(() => (isShared ? ofCounter(all, shop.counterId) : all), [all, isShared, shop.counterId]);
  const closing = useMemo(() => periodClosingDate(period, records), [period, records]);
  const summary = useMemo(() => periodSummary(period, records), [period, records]);

  const [openings, setOpenings] = useStoredState("pos_day_openings", NO_OPENINGS);
  const openingFor = openingKey(openDate, closes);
  const opening = openings[openingFor] ?? "0";
  const totals = useMemo(() => periodTotals(period, Number(opening) || 0, records), [period, opening, records]);

  const [counted, setCounted] = useState("");
  const difference = counted.trim() ? cashDifference(Number(counted), totals.expected) : null;

  const failed = isShared ? "The day could not be closed." : "The day could not be saved. Try again.";
  const action = useAction(failed, showToast.error);
  const [asksAhead, setAsksAhead] = useState(false);

  const problem = () => {
    if (!loaded.isComplete) return "Wait for sales history to load, then refresh the totals.";
    if (isShared && (shop.blocked || !shop.counterId)) return "Refresh shared shop records before closing the day.";
    if (!counted.trim() || !isAmount(counted) || !isAmount(opening)) return "Enter valid opening and counted cash.";
    if (totals.unresolvedSplit > 0) return "Historical split payments need a cash breakdown before closing this date.";
    return null;
  };

  const closeHere = async () => {
    const record: DayCloseRecord = {
      id: crypto.randomUUID(),
      date: closing,
      periodFrom: new Date(from).toISOString(),
      totals,
      counted: Number(counted),
      difference: cashDifference(Number(counted), totals.expected),
      closedAt: new Date().toISOString(),
      user: user?.name || "Unknown",
    };
    await saveDayClose(record);
    showToast.success("Day closed. New sales now use the next business date.");
    return record;
  };
  const closeInShop = async () => {
    const amounts = { opening: Number(opening), counted: Number(counted) };
    const { dayClose } = await shop.submit({ kind: "dayClose", date: closing, ...amounts, totals });
    showToast.success("Day closed on the shop server. Summary saved.");
    return dayClose;
  };

  /** `isConfirmed`: the cashier has been asked about a date that has not started. */
  const closeDay = (isConfirmed = false) => {
    if (action.busy || !may("create")) return;
    const refusal = problem();
    if (refusal) return showToast.error(refusal);
    if (closing > calendarBusinessDay(Date.now()) && !isConfirmed) return setAsksAhead(true);
    void action.run(async () => {
      const closed = await (isShared ? closeInShop() : closeHere());
      setCounted("");
      if (closed) onClosed(closed);
    });
  };

  return {
    shop,
    closes,
    /** What the shop's other counters have closed on this date; for administrators. */
    otherCounters: isShared && user?.role === "admin" ? otherCloses.filter(({ date }) => date === closing) : [],
    period,
    closing,
    summary,
    totals,
    ...loaded,
    opening,
    setOpening: (text: string) => may("edit") && setOpenings((known) => ({ ...known, [openingFor]: text })),
    counted,
    setCounted,
    difference,
    closeDay,
    isClosing: action.busy,
    asksAhead,
    setAsksAhead,
  };
}

export type DayCloseWork = ReturnType<typeof useDayClose>;

/** An emptied field counts as 0. */
const isAmount = (text: string) => Number.isFinite(Number(text)) && Number(text) >= 0;
