/*
 * Shows the stock audits as a searchable table under cards that count them by status, and starts,
 * opens or deletes them. The audits and what can be done with them come in from the caller; only
 * the search, the chosen status and the two dialogs are state of this screen. Cards and table
 * share one status test, so a card's number is what its click lists while the search is empty.
 * Deleting takes two steps: a row's button sets the audit to ask about, and only the confirmed
 * question removes it.
 */
import { Ban, CircleCheck, ClipboardCheck, ClipboardList, FilePen, Hourglass, Plus, Trash2 } from "lucide-react";
import { useEffect, useMemo, useRef, useState } from "react";
import { isClosed } from "../../../../shared/events/stockAuditCounts";
import type { StockAuditSession } from "../../../../shared/records/stock";
import { useGodownSettings } from "../../../core/settings";
import { formatDate } from "../../../core/text/format";
import { matchesRecordSearch } from "../../../core/text/searchMatching";
import {
  Badge,
  Button,
  ClearFilterButton,
  type Column,
  DangerQuestion,
  DataTable,
  DottedTexts,
  EmptyState,
  FilterBar,
  FilterSummaryCard,
  IconButton,
  Page,
  SearchField,
  StatCardContent,
  statCardCls,
  TwoLines,
} from "../../../kit";
import { PAGE, STATUSES } from "../auditTexts";
import { ScopeBadge } from "../ScopeBadge";
import type { StockAudits } from "../useStockAudits";
import { CreateAuditModal } from "./CreateAuditModal";
import { LostCounts } from "./LostCounts";

type StatusFilter = StockAuditSession["status"] | "all";

/**
 * The order is that of the cards on the screen, and the grid below has five columns, so a sixth
 * card would wrap into a new line. `as const` keeps each status a literal that fits
 * `StatusFilter`.
 */
const CARDS = [
  { status: "all", label: "Total Audits", icon: ClipboardList, tone: "slate" },
  { status: "in_progress", label: "In Progress", icon: Hourglass, tone: "sky" },
  { status: "completed", label: "Completed", icon: CircleCheck, tone: "emerald" },
  { status: "draft", label: "Drafts", icon: FilePen, tone: "amber" },
  { status: "cancelled", label: "Cancelled", icon: Ban, tone: "red" },
] as const;
/**
 * Search and status are one state and are replaced together: whoever changes one has to pass the
 * other along, or it is lost.
 */
const EVERYTHING: { search: string; status: StatusFilter } = { search: "", status: "all" };

const hasStatus = (status: StatusFilter) => (audit: StockAuditSession) => status === "all" || audit.status === status;

/** The shop's audits, newest first. */
export function AuditListView({ audits: { audits, panel, may, open, create, remove } }: { audits: StockAudits }) {
  const godown = useGodownSettings().name;
  const [{ search, status }, choose] = useState(EVERYTHING);
  const [isCreating, setCreating] = useState(false);
  // Holds the audit to be deleted and is at the same time what opens the question: null means that
  // nothing is asked.
  const [deleteTarget, askToDelete] = useState<StockAuditSession | null>(null);

  // `filter` has made a new array by the time `sort` runs, so sorting in place leaves the caller's
  // `audits` as they were. The dates are compared as text, which gives the order of time only
  // while they are all stored in one sortable format.
  const listed = useMemo(
    () =>
      audits
        .filter(hasStatus(status))
        .filter(({ ref, name, createdBy }) => matchesRecordSearch(search, ref, name, createdBy))
        .sort((a, b) => b.createdAt.localeCompare(a.createdAt)),
    [audits, search, status],
  );
  const searchField = useRef<HTMLInputElement>(null);
  // Whoever comes back from an audit has left the cursor there.
  useEffect(() => {
    // The body is the active element when nothing has the focus. A field or dialog that already
    // has it keeps it.
    if (document.activeElement === document.body) searchField.current?.focus();
  }, []);
  const startCount = () => setCreating(true);
  // The permission is asked for when the deletion is confirmed, not when the button is drawn. If
  // it is refused, the question closes and the audit stays. If `remove` throws, the question stays
  // open, as the last line isn't reached.
  const deleteAudit = async (audit: StockAuditSession) => {
    if (may("delete")) await remove(audit);
    askToDelete(null);
  };

  // The cards count all audits, whatever is searched: with 12 audits and a search that fits 3, the
  // first card still says 12. Clicking a card keeps the search.
  return (
    <Page
      title={PAGE}
      subtitle="Count your stock, check the differences, then apply them"
      actions={
        <Button variant="main" icon={Plus} onClick={startCount}>
          New Audit
        </Button>
      }
    >
      {panel}
      <LostCounts />
      <div className="grid grid-cols-5 gap-2.5">
        {CARDS.map(({ status: each, label, icon, tone }) => (
          <FilterSummaryCard
            key={each}
            label={label}
            selected={each === status}
            onClick={() => choose({ search, status: each })}
            className={statCardCls(tone)}
          >
            <StatCardContent Icon={icon} tone={tone} label={label} value={audits.filter(hasStatus(each)).length} />
          </FilterSummaryCard>
        ))}
      </div>
      <FilterBar>
        <SearchField
          ref={searchField}
          shortcut="F1"
          label="Search audits..."
          value={search}
          onChange={(text) => choose({ search: text, status })}
        />
        <ClearFilterButton active={search !== "" || status !== "all"} onClick={() => choose(EVERYTHING)} />
      </FilterBar>
      <DataTable
        label="Stock audits"
        columns={auditColumns(godown, open, askToDelete)}
        rows={listed}
        rowKey={({ id }) => id}
        onOpen={open}
        empty={audits.length === 0 ? <NoAudits onStart={startCount} /> : <NoneFound />}
      />
      {isCreating && (
        <CreateAuditModal onCreate={create} mayCreate={() => may("create")} onClose={() => setCreating(false)} />
      )}
      {deleteTarget && (
        <DangerQuestion
          title="Delete Audit"
          description={`Delete audit "${deleteTarget.name}"? This cannot be undone.`}
          icon={Trash2}
          action="Delete"
          onConfirm={() => deleteAudit(deleteTarget)}
          onCancel={() => askToDelete(null)}
        />
      )}
    </Page>
  );
}

/**
 * For when there are audits but none is listed, which a status without audits brings about too,
 * even with an empty search.
 */
const NoneFound = () => <EmptyState icon={ClipboardList} title="No audits match your search" />;

function NoAudits({ onStart }: { onStart(): void }) {
  return (
    <EmptyState
      icon={ClipboardCheck}
      title="No audits yet — create your first audit"
      action={
        <Button variant="main" onClick={onStart}>
          Start a count
        </Button>
      }
    />
  );
}

/**
 * Closed audits are sorted out first, so what is left is either a draft or already under way. The
 * label is all that differs: each button calls the same `onOpen`.
 */
function openLabel(audit: StockAuditSession): string {
  if (isClosed(audit)) return "View";
  return audit.status === "draft" ? "Start" : "Resume";
}

/**
 * The godown's name and the handlers are passed in because the columns are built outside the
 * component and can't use its hooks.
 */
function auditColumns(
  godown: string,
  onOpen: (audit: StockAuditSession) => void,
  onDelete: (audit: StockAuditSession) => void,
): Column<StockAuditSession>[] {
  return [
    {
      key: "audit",
      title: "Audit",
      // Long notes are cut to keep the row at two lines: of 200 characters the first 60 are shown,
      // without a sign that more follow.
      cell: ({ name, ref, notes }) => <TwoLines main={name} sub={<DottedTexts texts={[ref, notes.slice(0, 60)]} />} />,
    },
    {
      key: "counting",
      title: "Counting",
      width: "11rem",
      cell: ({ scope }) => <ScopeBadge scope={scope} godown={godown} />,
    },
    {
      key: "type",
      title: "Type",
      width: "6rem",
      spare: true,
      // Whatever isn't "blind" reads as Standard, so a further type would need its own case here.
      cell: ({ auditType }) => (auditType === "blind" ? "Blind" : "Standard"),
    },
    { key: "createdBy", title: "Created By", width: "10rem", cell: ({ createdBy }) => createdBy },
    { key: "date", title: "Date", width: "7rem", cell: ({ createdAt }) => formatDate(createdAt) },
    {
      key: "status",
      title: "Status",
      width: "7.5rem",
      // Each status needs its entry in `STATUSES`: one without it would throw here and take the
      // table down.
      cell: ({ status }) => <Badge tone={STATUSES[status].tone}>{STATUSES[status].label}</Badge>,
    },
    {
      key: "actions",
      title: "Actions",
      width: "8rem",
      right: true,
      // Only drafts can be deleted from the list. An audit that was started, completed or
      // cancelled has no button for it.
      cell: (audit) => (
        <div className="flex items-center justify-end gap-1">
          <Button size="sm" onClick={() => onOpen(audit)}>
            {openLabel(audit)}
          </Button>
          {audit.status === "draft" && (
            <IconButton icon={Trash2} label={`Delete audit ${audit.name}`} onClick={() => onDelete(audit)} />
          )}
        </div>
      ),
    },
  ];
}
