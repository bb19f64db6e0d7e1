import { CalendarCheck, Clock, Landmark, X } from "lucide-react";
import { useState } from "react";
import type { TimedSale } from "../../core/providers/orders";
import { howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { Card, IconButton, StatCard, Tabs } from "../../kit";
import { DueBills } from "./DueBills";
import { KISSAN_LATE_DAYS } from "./kissanStatus";
import { ReceivedBills } from "./ReceivedBills";
import { useKissanReceivable } from "./useKissanReceivable";
import { waitingText } from "./waitingText";

interface Props {
  /** Sales that may be older than the last 90 days. */
  older?: readonly TimedSale[];
  /** Missing where the panel can't be closed by itself. */
  onClose?(): void;
}

/** The Kissan Card bills that the bank owes the shop, and those that it has paid. */
export function KissanReceivable({ older, onClose }: Props) {
  const { due, paid, dueTotal, oldestDays, lateCount, receivedThisMonth } = useKissanReceivable(older);
  const [tab, setTab] = useState<"due" | "received">("due");
  return (
    <Card
      title="Kissan Card · money from the bank"
      icon={Landmark}
      actions={onClose && <IconButton icon={X} label="Close Kissan Card" onClick={onClose} />}
    >
      <div className="mb-2.5 grid grid-cols-3 gap-2.5">
        <StatCard
          Icon={Landmark}
          tone="emerald"
          label="Due from bank"
          value={rupees(dueTotal)}
          sub={`${howMany(due.length, "bill")}${due.length > 0 ? ` · oldest ${waitingText(oldestDays)}` : ""}`}
        />
        <StatCard
          Icon={Clock}
          tone={lateCount > 0 ? "red" : "slate"}
          label={`Waiting ${KISSAN_LATE_DAYS}+ days`}
          value={lateCount}
          sub={lateCount > 0 ? "Ask the bank about these" : "Nothing late"}
        />
        <StatCard
          Icon={CalendarCheck}
          tone="blue"
          label="Received this month"
          value={rupees(receivedThisMonth)}
          sub={`${howMany(paid.length, "bill")} received in all`}
        />
      </div>
      <Tabs<"due" | "received">
        fill
        label="Kissan Card bills"
        tabs={[
          { id: "due", label: `Due from bank (${due.length})` },
          { id: "received", label: `Received (${paid.length})` },
        ]}
        value={tab}
        onChange={setTab}
      >
        {tab === "due" ? <DueBills lines={due} /> : <ReceivedBills lines={paid} />}
      </Tabs>
      <p className="mt-2.5 text-sm text-muted">
        Bills of the last 90 days are always listed; for older bills choose their dates in Sales History. Those that the
        bank still owes are listed however old.
      </p>
    </Card>
  );
}
