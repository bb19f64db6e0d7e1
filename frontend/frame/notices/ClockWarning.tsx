import { TriangleAlert } from "lucide-react";
import { useEffect, useMemo, useState } from "react";
import { clockBehind, latestBillTime, noteLatestBill } from "../../core/clock";
import { useOrders } from "../../core/providers/orders";
import { formatDateTime } from "../../core/text/format";
import { useEvery } from "../../core/useEvery";

const LOOK_EVERY_MS = 30_000;

/** Warns while the PC's clock is so far behind that new bills would be dated before old ones. */
export function ClockWarning() {
  const { completedOrders } = useOrders();
  const latest = useMemo(() => latestBillTime(completedOrders), [completedOrders]);
  const [now, setNow] = useState(Date.now);

  const lookNow = useEvery(LOOK_EVERY_MS, Date.now, setNow, latest);
  useEffect(() => noteLatestBill(latest), [latest]);
  useEffect(() => {
    window.addEventListener("focus", lookNow);
    return () => window.removeEventListener("focus", lookNow);
  }, [lookNow]);

  if (!clockBehind(latest, now)) return null;
  return (
    <div role="alert" className="notice-bar bg-bad-soft font-strong text-bad">
      <TriangleAlert size={16} aria-hidden />
      This PC's date is wrong. It shows {formatDateTime(now)}, but a bill was already saved on {formatDateTime(latest)}.
      Fix the Windows date and time.
    </div>
  );
}
