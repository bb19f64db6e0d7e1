import { dueRateOrders } from "../../../shared/events/rateOrderChanges";
import { useAuth } from "../../core/auth";
import { useBusinessType } from "../../core/settings";
import { useStoredState } from "../../core/store/storedState";
import { useCalendarDay } from "../../core/useCalendarDay";
import { usePcRole } from "../../core/usePcRole";
import { useMayEditRates } from "./useMayEditRates";

/** What has to happen for rates to hold that were planned on a counter. */
export const NEEDS_ADMINISTRATOR = "when an administrator signs in at this PC";

/** Whether rates that are planned here need that. On the server PC, the shop server goes by them. */
export function useNeedsAdministrator(): boolean {
  const role = usePcRole();
  return useAuth().isShared && role !== "server";
}

/** The day from which planned rates should hold that wait for somebody else to sign in; mostly none. */
export function useWaitingRates(): string | undefined {
  const isAgri = useBusinessType().id === "agri";
  const { isShared } = useAuth();
  const mayEdit = useMayEditRates();
  const [schedule] = useStoredState("pos_price_schedule", []);
  const today = useCalendarDay();
  return isAgri && isShared && !mayEdit ? dueRateOrders(schedule, today)[0]?.effective : undefined;
}
