import { useRef } from "react";
import { dueRateOrders } from "../../../shared/events/rateOrderChanges";
import { useProducts } from "../../catalogue";
import { useAuth } from "../../core/auth";
import { desktopMessage } from "../../core/desktopMessage";
import { showToast } from "../../core/showToast";
import { useStoredState } from "../../core/store/storedState";
import { howMany } from "../../core/text/format";
import { useCalendarDay } from "../../core/useCalendarDay";
import { useEvery } from "../../core/useEvery";
import { applyRateOrder } from "./applyRateOrder";
import { useMayEditRates } from "./useMayEditRates";

const EVERY_MS = 15 * 60_000;

/**
 * Changes prices on the day that was planned for them, whoever is signed in: those who planned them were allowed to. The
 * shop server asks for an administrator; without one, it goes by what was planned on its own PC (`plannedRates.ts`). It
 * shows nothing of its own.
 */
export function AgriRateScheduler() {
  const { isShared } = useAuth();
  const { loading } = useProducts();
  const [schedule] = useStoredState("pos_price_schedule", []);
  const today = useCalendarDay();
  const mayEdit = useMayEditRates();
  const isReady = (mayEdit || !isShared) && !loading;
  const isUnderWay = useRef(false);

  const applyDueRates = async () => {
    // Each applied order makes the schedule shorter, which starts another round.
    if (isUnderWay.current) return;
    isUnderWay.current = true;
    for (const order of dueRateOrders(schedule, today)) {
      const rates = `Scheduled rates for ${order.effective}`;
      try {
        const changes = await applyRateOrder(order, { isShared, isScheduled: true });
        showToast.info(`${rates} are now in effect (${howMany(changes.length, "change")}).`);
      } catch (failure) {
        // Nobody else could mend it.
        if (mayEdit) showToast.error(`${rates} could not be applied yet: ${desktopMessage(failure, "try again")}`);
        // Later rates may build on these.
        break;
      }
    }
    isUnderWay.current = false;
  };
  useEvery(isReady ? EVERY_MS : null, applyDueRates, undefined, `${schedule.length} ${today} ${mayEdit}`);
  return null;
}
