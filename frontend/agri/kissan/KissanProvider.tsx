import { createContext, type ReactNode, useContext, useDeferredValue, useMemo } from "react";
import { hasHost } from "../../core/bridge";
import { useOrders } from "../../core/providers/orders";
import { getAgriSettings, useBusinessType } from "../../core/settings";
import { withOlder } from "../../core/store/historyQueries";
import { useOlderSales } from "../../core/store/historyRange";
import { useStoredState } from "../../core/store/storedState";
import { useStored } from "../../core/store/useStored";
import { useCalendarDay } from "../../core/useCalendarDay";
import { kissanStatus } from "./kissanStatus";

const OWED = { isOwedByBank: true };

const nothing = { ...kissanStatus([], [], ""), show: false, error: undefined as string | undefined };
const KissanContext = createContext(nothing);

/** What the bank owes an agri shop for its Kissan Card bills, however old, and what it has paid. Other shops have none. */
export const useKissanReceivable = () => useContext(KissanContext);

export function KissanProvider({ children }: { children: ReactNode }) {
  const isAgri = useBusinessType().id === "agri";
  const takesCards = useStored(getAgriSettings).kissanCard;
  const { completedOrders, ready } = useOrders();
  // After a sale the counter comes first.
  const held = useDeferredValue(completedOrders);
  const [settlements] = useStoredState("pos_kissan_settlements", []);
  const today = useCalendarDay();
  const renewal = useMemo(() => [settlements, today], [settlements, today]);
  // Where nobody has ever marked any there are thousands: the start doesn't wait for them.
  const { older, error } = useOlderSales(isAgri && ready && hasHost() ? OWED : null, renewal);

  const status = useMemo(() => {
    if (!isAgri) return nothing;
    const known = kissanStatus(withOlder(held, older), settlements, today);
    return { ...known, show: takesCards || known.due.length > 0, error };
  }, [isAgri, takesCards, held, older, settlements, today, error]);
  return <KissanContext value={status}>{children}</KissanContext>;
}
