/*
 * Puts three totals above two tabs, one for the bills still due and one for those received.
 * Everything comes from a single read of the Kissan context, so totals, tab counts and lists agree
 * with each other. Marking bills in the first tab changes the stored settlements, from which the
 * context works out both lists again.
 */
import { CalendarCheck, Clock, Landmark, X } from "lucide-react";
import { useState } from "react";
import { howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { Card, ErrorLine, IconButton, StatCard, Tabs } from "../../kit";
import { DueBills } from "./DueBills";
import { useKissanReceivable } from "./KissanProvider";
import { KISSAN_LATE_DAYS } from "./kissanStatus";
import { ReceivedBills } from "./ReceivedBills";
import { waitingText } from "./waitingText";

interface Props {
  /** Missing where the panel can't be closed by itself. */
  onClose?(): void;
}

/** The Kissan Card bills that the bank owes the shop, and those that it has paid. */
export function KissanReceivable({ onClose }: Props) {
  // The error comes from reading older sales. The figures are shown beside it all the same, worked
  // out from the sales at hand.
  const { due, paid, dueTotal, oldestDays, lateCount, receivedThisMonth, error } = useKissanReceivable();
  // Only the chosen tab's list is mounted, so a change to the received tab drops any ticks made
  // among the due bills.
  const [tab, setTab] = useState<"due" | "received">("due");
  // The received card mixes two spans: its value covers this calendar month, while the line below
  // counts every settlement ever marked.
  return (
    <Card
      title="Kissan Card · money from the bank"
      icon={Landmark}
      actions={onClose && <IconButton icon={X} label="Close Kissan Card" onClick={onClose} />}
    >
      <ErrorLine>{error ?? ""}</ErrorLine>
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
        {tab === "due" ? <DueBills lines={due} /> : <ReceivedBills settlements={paid} />}
      </Tabs>
    </Card>
  );
}
