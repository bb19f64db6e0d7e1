/*
 * Lists one supplier's schemes with what each has earned, and lets the user add, remove or claim
 * them. The supplier's ledger rows go into `useSchemeProgress`, which returns the table rows with
 * their progress. A claim turns such a row into an adjustment through `claimOf` and the shop
 * object. Adding is left to a dialog that is mounted on demand.
 */
import { Gift, Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import { claimSupplierScheme, removeSupplierScheme } from "../../../../shared/events/supplierScheme";
import { grouped } from "../../../../shared/money/grouped";
import type { LedgerEntry } from "../../../../shared/records/ledger";
import type { SupplierScheme } from "../../../../shared/records/supplierScheme";
import { schemeRule } from "../../../agri";
import { useAuth } from "../../../core/auth";
import type { SupplierSummary } from "../../../core/providers/suppliers";
import type { Shop } from "../../../core/shopServer/useShop";
import { showFailure } from "../../../core/showFailure";
import { showToast } from "../../../core/showToast";
import { howMany } from "../../../core/text/format";
import { formatMoney } from "../../../core/text/rupees";
import {
  Button,
  Card,
  type Column,
  ErrorLine,
  IconButton,
  Table,
  TwoLines,
  useAction,
  useFeatureGuard,
} from "../../../kit";
import { SchemeDialog } from "./SchemeDialog";
import { claimOf, seasonLabel } from "./schemeClaim";
import { type SchemeRow, useSchemeProgress } from "./useSchemeProgress";

interface Props {
  supplier: SupplierSummary;
  /** The supplier's account. */
  rows: readonly LedgerEntry[];
  /**
   * Both claiming and removing are carried out through this object, and its `blocked` flag hides
   * the claim buttons.
   */
  shop: Shop;
}

/** What a company has promised the shop for a season, and how much of it is earned. For agri shops. */
export function SupplierSchemes({ supplier: { id, name }, rows, shop }: Props) {
  const { user } = useAuth();
  const schemes = useSchemeProgress(id, rows);
  // The dialog exists only while this is true, so each opening starts with a fresh form and a new
  // scheme id.
  const [isAdding, setAdding] = useState(false);
  const may = useFeatureGuard("Suppliers");
  // One action serves all the rows, so while a claim is being posted every claim button shows as
  // busy.
  const posting = useAction("The claim could not be posted.", showToast.error);
  // Decides only whether the button is shown. The guard's "account" right is a separate condition,
  // tested on the click.
  const mayClaim = user?.role === "admin" && !shop.blocked;

  // `claimOf` runs at the click, so the claim bears that day's date and the amount shown in the
  // row. `||` rather than `??` makes an empty user name fall back to "Staff" as well.
  const claim = (row: SchemeRow) => {
    if (!may("account")) return;
    void posting.run(async () => {
      await shop.perform(claimSupplierScheme, claimOf(row, user?.name || "Staff"));
      showToast.success(`${formatMoney(row.progress.claimable)} claimed from ${name}`);
    });
  };
  // This does not go through `useAction`, so the second handler of `then` has to report the
  // failure. Only the scheme is removed; its posted claims stay in the ledger, as the message
  // tells the user.
  const remove = (scheme: SupplierScheme) => {
    if (!may("edit")) return;
    shop.perform(removeSupplierScheme, scheme).then(
      () => showToast.success(`Scheme ${scheme.name} removed (claims already posted stay on the ledger)`),
      (failure) => showFailure(failure, "The scheme could not be removed."),
    );
  };

  // Built inside the component because its cells need `claim`, `posting` and `mayClaim`. The other
  // columns depend on the row alone and are shared constants.
  const actions: Column<SchemeRow> = {
    key: "actions",
    title: "Actions",
    hideTitle: true,
    width: "12.5rem",
    right: true,
    // There is no claim button when nothing is left to claim. It is also held back while
    // `isPartial` is true, because the amount was then worked out without the sales figures and
    // would post a wrong sum.
    cell: (row) => (
      <div className="flex items-center justify-end gap-0.5">
        {mayClaim && row.progress.claimable > 0 && !row.isPartial && (
          <Button size="sm" busy={posting.busy} onClick={() => claim(row)}>
            {`Claim ${formatMoney(row.progress.claimable)}`}
          </Button>
        )}
        <IconButton
          icon={Trash2}
          label={`Remove scheme ${row.scheme.name}`}
          className="size-7"
          onClick={() => remove(row.scheme)}
        />
      </div>
    ),
  };
  // A problem with the sales figures is shown under the table and does not replace it, so schemes
  // counted by purchases stay usable.
  return (
    // What is longer than the window scrolls past the page's own edge, and brings one along.
    <div className="-mb-3 pb-3 print:hidden">
      <Card
        flush
        title="Company schemes & targets"
        icon={Gift}
        actions={
          <Button size="sm" icon={Plus} onClick={() => may("edit") && setAdding(true)}>
            Add scheme
          </Button>
        }
      >
        {schemes.rows.length > 0 ? (
          <Table
            label="Company schemes & targets"
            columns={[...COLUMNS, actions]}
            rows={schemes.rows}
            rowKey={({ scheme }) => scheme.id}
          />
        ) : (
          <p className="px-3.5 py-3 text-muted">
            No schemes for this company yet. Add free bags (10+1), a per-bag bonus, a season target or a rebate.
          </p>
        )}
        <ErrorLine className="mx-3.5 my-2">{schemes.error}</ErrorLine>
        <p className="border-t border-line px-3.5 py-2 text-sm text-muted">
          {`Counts received purchases from ${name} in the season. A claim is posted to this ledger as an adjustment and `}
          reduces what the shop owes; only an administrator posts it. Free bags are valued at the average purchase cost
          — claim them only if they did not come on the bill.
        </p>
      </Card>
      {isAdding && <SchemeDialog supplierId={id} onClose={() => setAdding(false)} />}
    </div>
  );
}

/**
 * The component reads this only when it renders, after the whole module has run, so it may be
 * declared below it.
 */
const COLUMNS: Column<SchemeRow>[] = [
  {
    key: "scheme",
    title: "Scheme",
    // The name carries a `title`, so it can be read in full when the column cuts it; the rule
    // beneath may wrap.
    cell: ({ scheme }) => (
      <div className="py-1">
        <TwoLines
          main={<span title={scheme.name}>{scheme.name}</span>}
          sub={<span className="whitespace-normal">{schemeRule(scheme)}</span>}
        />
      </div>
    ),
  },
  { key: "season", title: "Season", width: "7rem", cell: ({ scheme }) => seasonLabel(scheme.season) },
  { key: "bags", title: "Bags", width: "5rem", right: true, cell: ({ progress }) => grouped(progress.bags) },
  { key: "value", title: "Value", width: "7.5rem", right: true, cell: ({ progress }) => formatMoney(progress.value) },
  { key: "progress", title: "Progress", width: "7.5rem", cell: (row) => <Progress row={row} /> },
  { key: "earned", title: "Earned", width: "7rem", right: true, cell: ({ progress }) => formatMoney(progress.earned) },
  {
    key: "claimed",
    title: "Claimed",
    width: "7rem",
    right: true,
    // `posted` is what is already on the ledger. What can still be claimed is `claimable`, shown
    // on the button.
    cell: ({ progress }) => formatMoney(progress.posted),
  },
];

/**
 * Only a target has a goal to measure against. Free-bag schemes show the bags earned, and the
 * other two types a dash. A `progress` of 0.25 draws a bar 25% wide, a missing one draws none, and
 * anything above 1 is clipped by the frame. The bar is hidden from screen readers because the text
 * below gives the bags.
 */
function Progress({ row: { scheme, progress } }: { row: SchemeRow }) {
  if (scheme.type === "free") return howMany(progress.freeBags, "free bag");
  if (scheme.type !== "target") return "—";
  return (
    <>
      <div className="h-1.5 overflow-hidden rounded-full bg-line" aria-hidden>
        <div className="h-full bg-primary" style={{ width: `${(progress.progress ?? 0) * 100}%` }} />
      </div>
      <span className="text-sm">{`${grouped(progress.bags)}/${grouped(scheme.target ?? 0)}`}</span>
    </>
  );
}
