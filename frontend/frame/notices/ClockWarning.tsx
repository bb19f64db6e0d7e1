import { TriangleAlert } from "lucide-react";
import { type ReactNode, useEffect, useMemo, useState } from "react";
import { clocksAgree, clocksDiffer } from "../../../shared/day/clocks";
import { useAuth } from "../../core/auth";
import { clockBehind, latestBillTime, noteLatestBill } from "../../core/clock";
import { useOrders } from "../../core/providers/orders";
import { useClockLook, useServerClocks } from "../../core/shopServer/useServerClocks";
import { useStoredState } from "../../core/store/storedState";
import { formatDateTime } from "../../core/text/format";
import { useEvery } from "../../core/useEvery";

const LOOK_EVERY_MS = 30_000;

/**
 * Warns while the clocks of this PC and of the shop server give bills different dates, or new bills would be dated before old
 * ones. A clock that agrees with the server's is right, whatever the newest bill says: it may be the one that was wrong.
 * Without a server the administrator can say so, else nothing would for as long as that bill lies ahead.
 */
export function ClockWarning() {
  const { completedOrders } = useOrders();
  const clocks = useServerClocks();
  const lookAtServer = useClockLook();
  // Until the server was asked, nobody is told on a guess.
  const isAgreed = clocks === undefined || (clocks !== null && clocksAgree(clocks));
  const isAdmin = useAuth().user?.role === "admin";
  const [wasAhead, setWasAhead] = useStoredState("pos_clock_was_ahead", null);
  const newest = useMemo(() => latestBillTime(completedOrders, wasAhead), [completedOrders, wasAhead]);
  const latest = isAgreed ? 0 : newest;
  const [now, setNow] = useState(Date.now);

  const lookNow = useEvery(LOOK_EVERY_MS, Date.now, setNow, latest);
  useEffect(() => noteLatestBill(latest), [latest]);
  useEffect(() => {
    const look = () => {
      lookNow();
      lookAtServer();
    };
    window.addEventListener("focus", look);
    return () => window.removeEventListener("focus", look);
  }, [lookNow, lookAtServer]);

  if (clocks && clocksDiffer(clocks)) {
    return (
      <ClockBar>
        This PC says {formatDateTime(clocks.here)}, the shop server {formatDateTime(clocks.there)}. Set the one that is
        wrong.
      </ClockBar>
    );
  }
  if (!clockBehind(latest, now)) return null;
  return (
    <ClockBar>
      This PC's date is wrong. It shows {formatDateTime(now)}, but a bill was already saved on {formatDateTime(latest)}.
      Fix the Windows date and time.{" "}
      {isAdmin && (
        <button type="button" className="underline" onClick={() => setWasAhead({ from: now, to: latest })}>
          No, it is {formatDateTime(now)}
        </button>
      )}
    </ClockBar>
  );
}

function ClockBar({ children }: { children: ReactNode }) {
  return (
    <div role="alert" className="notice-bar bg-bad-soft font-strong text-bad">
      <TriangleAlert size={16} aria-hidden />
      <span>{children}</span>
    </div>
  );
}
