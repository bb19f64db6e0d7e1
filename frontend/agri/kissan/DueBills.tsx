/*
 * Lists the bills still owed and, for an administrator, lets them be ticked and handed to the form
 * that marks them received. The ticks are kept here as sale ids; each render looks them up in the
 * current lines, and the form gets the lines found. When the form reports that it is done, the
 * ticks are dropped. Other users get the same table with neither ticks nor form.
 */
import { Landmark } from "lucide-react";
import { useState } from "react";
import { useAuth } from "../../core/auth";
import { formatDate } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { Badge, Checkbox, type Column, DataTable, EmptyState, LongText } from "../../kit";
import { farmerOf } from "./farmer";
import { type DueLine, KISSAN_LATE_DAYS } from "./kissanStatus";
import { MarkReceivedForm } from "./MarkReceivedForm";
import { waitingText } from "./waitingText";

/** The bills that the bank owes. An administrator ticks those it has paid. */
export function DueBills({ lines }: { lines: readonly DueLine[] }) {
  const isAdmin = useAuth().user?.role === "admin";
  const [ticks, setTicks] = useState<ReadonlySet<string>>(new Set());
  // Worked out from the current lines, so a tick whose bill has left the list counts for nothing.
  // With ticks on INV-1 and INV-2 and only INV-1 still due, one bill is ticked, and that is all of
  // them.
  const ticked = lines.filter(({ sale }) => ticks.has(sale.id));
  const areAllTicked = ticked.length === lines.length;

  // Builds a new set from the one before: React wouldn't render again for the same set changed in
  // place.
  const toggle = ({ sale: { id } }: DueLine) =>
    setTicks((before) => new Set(before.has(id) ? [...before].filter((other) => other !== id) : [...before, id]));
  // With only some bills ticked this ticks the rest; it clears them only when all were ticked.
  const toggleAll = () => setTicks(new Set(areAllTicked ? [] : lines.map(({ sale }) => sale.id)));

  // Stands below the hooks, which must run in the same order at each render, also when the list
  // becomes empty.
  if (lines.length === 0) {
    return <EmptyState icon={Landmark} title="Nothing due from the bank. Every Kissan Card bill has been paid." />;
  }
  const ticking: Column<DueLine> = {
    key: "tick",
    title: "Select all bills",
    head: <Checkbox label={<Unseen>Select all bills</Unseen>} checked={areAllTicked} onChange={toggleAll} />,
    width: "2.25rem",
    // Made anew in each render because its cells read the ticks; the other columns don't depend on
    // state.
    cell: (line) => (
      <Checkbox
        label={<Unseen>{`Bank paid ${line.sale.id}`}</Unseen>}
        checked={ticks.has(line.sale.id)}
        onChange={() => toggle(line)}
      />
    ),
  };
  return (
    <>
      <DataTable
        label="Due from the bank"
        columns={isAdmin ? [ticking, ...COLUMNS] : COLUMNS}
        rows={lines}
        rowKey={({ sale }) => sale.id}
        onOpen={isAdmin ? toggle : undefined}
        standsOut={({ sale }) => ticks.has(sale.id)}
        empty={null}
      />
      {isAdmin ? (
        <>
          <MarkReceivedForm lines={ticked} onMarked={() => setTicks(new Set())} />
          <p className="mt-2.5 text-sm text-muted">
            Has the bank paid old bills that nobody marked? Tick them, choose the day it paid and untick "Add to Cash
            Book (bank)", so that their money isn't booked again. Then mark them received.
          </p>
        </>
      ) : (
        <p className="text-muted">An administrator marks bills received when the bank pays.</p>
      )}
    </>
  );
}

/**
 * Gives a checkbox its name for screen readers without showing text in the narrow column.
 */
const Unseen = ({ children }: { children: string }) => <span className="sr-only">{children}</span>;

const COLUMNS: readonly Column<DueLine>[] = [
  { key: "bill", title: "Bill", width: "8rem", cell: ({ sale }) => sale.id },
  { key: "day", title: "Date", width: "7rem", cell: ({ day }) => formatDate(day) },
  {
    key: "waiting",
    title: "Waiting",
    width: "6.5rem",
    // Turns bad on the very day the bill counts as late: 6 days is neutral, 7 is bad.
    cell: ({ waiting }) => <Badge tone={waiting >= KISSAN_LATE_DAYS ? "bad" : "neutral"}>{waitingText(waiting)}</Badge>,
  },
  { key: "farmer", title: "Farmer", cell: ({ sale }) => <LongText>{farmerOf(sale).name}</LongText> },
  { key: "cnic", title: "CNIC", width: "9.5rem", cell: ({ sale }) => farmerOf(sale).cnic },
  { key: "reference", title: "Txn ref", width: "9rem", cell: ({ sale }) => farmerOf(sale).reference },
  { key: "amount", title: "Amount", width: "8rem", right: true, cell: ({ amount }) => rupees(amount) },
];
