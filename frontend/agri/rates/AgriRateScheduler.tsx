import { useRef } from "react";
import { localDay } from "../../../shared/day/businessDay";
import { dueRateOrders } from "../../../shared/events/rateOrderChanges";
import { useProducts } from "../../catalogue";
import { useAuth } from "../../core/auth";
import { desktopMessage } from "../../core/desktopMessage";
import { showToast } from "../../core/showToast";
import { useStoredState } from "../../core/store/storedState";
import { howMany } from "../../core/text/format";
import { useEvery } from "../../core/useEvery";
import { applyRateOrder } from "./applyRateOrder";
import { useMayEditRates } from "./useMayEditRates";

const EVERY_MS = 15 * 60_000;

/**
 * Changes prices on the day that was planned for them, or once somebody is there who may change them. It shows nothing of
 * its own.
 */
export function AgriRateScheduler() {
  const { isShared } = useAuth();
  const { loading } = useProducts();
  const [schedule] = useStoredState("pos_price_schedule", []);
  const isReady = useMayEditRates() && !loading;
  const isUnderWay = useRef(false);

  const applyDueRates = async () => {
    // Each applied order makes the schedule shorter, which starts another round.
    if (isUnderWay.current) return;
    isUnderWay.current = true;
    for (const order of dueRateOrders(schedule, localDay(new Date()))) {
      const rates = `Scheduled rates for ${order.effective}`;
      try {
        const changes = await applyRateOrder(order, { isShared, isScheduled: true });
        showToast.info(`${rates} are now in effect (${howMany(changes.length, "change")}).`);
      } catch (failure) {
        showToast.error(`${rates} could not be applied yet: ${desktopMessage(failure, "try again")}`);
        // Later rates may build on these.
        break;
      }
    }
    isUnderWay.current = false;
  };
  useEvery(isReady ? EVERY_MS : null, applyDueRates, undefined, schedule.length);
  return null;
}
