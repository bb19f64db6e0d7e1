import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { calendarBusinessDay } from "../../../shared/day/businessDay";
import { clocksDiffer } from "../../../shared/day/clocks";
import {
  cashDatedAhead,
  closesEarlierDay,
  daysWithoutBill,
  lastRecordedDay,
  periodClosingDate,
  soldBeforeClose,
} from "../../../shared/day/closing";
import {
  type DayRecords,
  firstDayOf,
  type OpenPeriod,
  ofCounter,
  openingKey,
  openPeriod,
  periodSummary,
  periodTotals,
} from "../../../shared/day/openPeriod";
import { closeBusinessDay } from "../../../shared/events/closeBusinessDay";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import { useAuth } from "../../core/auth";
import { useBusinessDays } from "../../core/providers/businessDayClient";
import { useCashBook } from "../../core/providers/cashBook";
import { useExpenses } from "../../core/providers/expenses";
import { useOrders } from "../../core/providers/orders";
import { readList } from "../../core/settings";
import { useLostRecords } from "../../core/shopServer/useLostRecords";
import { useServerClocks } from "../../core/shopServer/useServerClocks";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { useSalesRange } from "../../core/store/historyRange";
import { refreshDataKeys } from "../../core/store/storeClient";
import { useStoredState } from "../../core/store/storedState";
import { useStored } from "../../core/store/useStored";
import { formatDate } from "../../core/text/format";
import { useEvery } from "../../core/useEvery";
import { useAction, useFeatureGuard, useWhileShown } from "../../kit";
import { cashDifference } from "./drawer";
import { othersCloses } from "./othersCloses";

const readCloses = () => readList("pos_day_closes");
const readOtherCloses = () => readList("mc_counter_day_closes");
const NO_OPENINGS = {};
const TYPED_MS = 400;
const LOOK_EVERY_MS = 60_000;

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

/** What the cashier has entered for a period; the next one begins without it. */
interface Entered {
  /** The period's start. */
  from: number;
  /** Of its close, however often that is sent. */
  id: string;
  counted: string;
  /** Only until nobody types any more: then it is stored. */
  opening?: string;
}

const nothingEntered = (from: number): Entered => ({ from, id: crypto.randomUUID(), counted: "" });

/**
 * Why the cashier is asked first: the date is still to come, or nothing was sold for so long before it that the clock may be
 * wrong, or today is closed along with a forgotten day.
 */
export type CloseQuestion = "ahead" | "long gap" | "today too";

/** The open business period: what should lie in the drawer, what was counted, and how it is closed. */
export function useDayClose(onClosed: (close: Pick<DayCloseRecord, "date"> & { id?: string }) => void) {
  const { user, isShared } = useAuth();
  const shop = useShop("accounts");
  const may = useFeatureGuard("Day Close");
  const closes = useStored(readCloses);
  const otherCloses = useStored(readOtherCloses);
  const { open: openDate, today: todayHere } = useBusinessDays();
  const clocks = useServerClocks();
  // What the server has dated belongs to the period, too, while the clock here is behind.
  const todayThere = clocks && clocksDiffer(clocks) ? calendarBusinessDay(clocks.there) : "";
  const isBehind = todayThere > todayHere;
  const today = isBehind ? todayThere : todayHere;
  const period = useMemo(() => openPeriod({ open: openDate, today }, closes), [openDate, today, closes]);
  const { from } = period;

  const { records: all, ...loaded } = useDayRecords(firstDayOf(period));
  const records = useMemo(() => (isShared ? ofCounter(all, shop.counterId) : all), [all, isShared, shop.counterId]);
  // Which day a close ends depends on how long ago the selling began.
  const [now, setNow] = useState(() => Date.now());
  useEvery(LOOK_EVERY_MS, () => Date.now(), setNow, from);
  const calendarTime = clocks && clocksDiffer(clocks) ? clocks.there : now;
  const closing = useMemo(
    () => periodClosingDate(period, records, calendarTime, now),
    [period, records, calendarTime, now],
  );
  const summary = useMemo(() => periodSummary(period, records), [period, records]);

  const lost = useLostRecords("this PC");

  const [entered, enter] = useState(() => nothingEntered(from));
  if (entered.from !== from) enter(nothingEntered(from));
  const { counted } = entered;
  const [openings, setOpenings] = useStoredState("pos_day_openings", NO_OPENINGS);
  const openingFor = openingKey(openDate, closes);
  const opening = entered.opening ?? openings[openingFor] ?? "0";
  const totals = useMemo(() => periodTotals(period, Number(opening) || 0, records), [period, opening, records]);
  const isCounted = counted.trim() !== "" && isAmount(counted);
  const difference = isCounted && isAmount(opening) ? cashDifference(Number(counted), totals.expected) : null;

  const failed = isShared ? "The day could not be closed." : "The day could not be saved. Try again.";
  const action = useAction(failed, showToast.error);
  const [question, ask] = useState<CloseQuestion | null>(null);

  const keepOpening = () => {
    if (entered.opening === undefined || !isAmount(opening)) return;
    setOpenings((known) => ({ ...known, [openingFor]: opening }));
    enter({ ...entered, opening: undefined });
  };

  const keepTyped = useEffectEvent(keepOpening);
  // A pause is enough: who counts the drawer next may never leave the field. Each key alone would fill the activity log.
  useEffect(() => {
    if (entered.opening === undefined) return;
    const timer = setTimeout(() => keepTyped(), TYPED_MS);
    return () => clearTimeout(timer);
  }, [entered.opening]);

  const problem = () => {
    if (!loaded.isComplete) return "Wait for sales history to load, then refresh the totals.";
    if (isShared && (shop.blocked || !shop.counterId)) return "Refresh shared shop records before closing the day.";
    if (!isCounted || !isAmount(opening)) return "Enter valid opening and counted cash.";
    if (totals.unresolvedSplit > 0) return "Historical split payments need a cash breakdown before closing this date.";
    return null;
  };

  const store = async () => {
    const close: DayCloseRecord = {
      id: entered.id,
      date: closing,
      periodFrom: new Date(from).toISOString(),
      totals,
      counted: Number(counted),
      difference: cashDifference(Number(counted), totals.expected),
      closedAt: new Date().toISOString(),
      user: user?.name || "Unknown",
    };
    const lastDay = lastRecordedDay(period, records);
    const closed = await shop.perform(closeBusinessDay, { close, openDate, lastDay });
    showToast.success(closedText(isShared, closed));
    if (closed) onClosed(closed);
  };

  /** `isConfirmed`: the cashier has said yes to the question. */
  const closeDay = (isConfirmed = false) => {
    if (action.busy || !may("create")) return;
    const refusal = problem();
    if (refusal) return showToast.error(refusal);
    const asked = isConfirmed ? null : questionFor(period, closing, records);
    if (asked) return ask(asked);
    keepOpening();
    void action.run(store);
  };

  return {
    shop,
    closes,
    /** What the shop's other counters have closed; for administrators. */
    otherCounters: isShared && user?.role === "admin" ? othersCloses(closing, otherCloses) : [],
    period,
    records,
    closing,
    /** Of the day total, what an earlier close has counted. */
    soldBefore: useMemo(() => soldBeforeClose(period, records.sales, now), [period, records, now]),
    /** Bills that the clock has put on later dates, and that are counted with this close. */
    datedAhead: useMemo(() => cashDatedAhead(period, records, now), [period, records, now]),
    summary,
    totals,
    ...loaded,
    /** Until the shop's newest records are here, the close would be refused, and they can change what was to be counted. */
    canClose: loaded.isComplete && !shop.busy,
    opening,
    setOpening: (text: string) => may("edit") && enter({ ...entered, opening: text }),
    /** Once the field is left. */
    keepOpening,
    counted,
    setCounted: (text: string) => enter({ ...entered, counted: text }),
    difference,
    /** What the drawer holds, or lacks, and the shop doesn't know of since it was brought back from a copy. */
    lost: lost.filter(({ drawer }) => drawer && drawer.day >= openDate && drawer.day <= today),
    closeDay,
    isClosing: action.busy,
    question,
    ask,
  };
}

export type DayCloseWork = ReturnType<typeof useDayClose>;

/** A question that came each Monday, after the day of rest, would be answered without being read. */
function questionFor(period: OpenPeriod, closing: string, records: DayRecords): CloseQuestion | null {
  // The open day stays open, and no date changes.
  if (closing < period.openDate) return null;
  const now = Date.now();
  const calendarDay = calendarBusinessDay(now);
  if (closing > calendarDay) return "ahead";
  if (daysWithoutBill(period, closing, records.sales)) return "long gap";
  return closing === calendarDay && closesEarlierDay(period, closing, records, now) ? "today too" : null;
}

function closedText(isShared: boolean, closed?: DayCloseRecord): string {
  if (closed?.leavesDayOpen) return `Drawer counted. New sales keep the date ${formatDate(closed.nextBusinessDate)}.`;
  return isShared
    ? "Day closed on the shop server. Summary saved."
    : "Day closed. New sales now use the next business date.";
}

/** An emptied field counts as 0. */
const isAmount = (text: string) => Number.isFinite(Number(text)) && Number(text) >= 0;
