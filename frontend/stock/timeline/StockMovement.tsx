/*
 * Puts the list of stock movements on a page with totals, filters, paging and export. The state
 * lives in useStockMovement: filters change it through `choose`, `range` and `clear`, and the
 * answer comes back in `figures`. While that answer isn't current, the totals are marked as
 * outdated and the count under the table is hidden. Rows pass through `withVariant` on their way
 * to the table, and the export is given the same function.
 */
import { ArrowDownToLine, ArrowLeftRight, ArrowUpFromLine, Warehouse } from "lucide-react";
import { useNavigate } from "react-router";
import type { MovementPage } from "../../../shared/bridge/figureMethods";
import { formatQty } from "../../../shared/money/quantities";
import { howMany } from "../../core/text/format";
import {
  Button,
  ClearFilterButton,
  classes,
  DateRangeFilter,
  EmptyState,
  FilterBar,
  nameOptions,
  Page,
  PaginationBar,
  SearchField,
  SearchSelect,
  SelectField,
  StatCard,
  useFeatureGuard,
} from "../../kit";
import { ExportButtons, type ExportFormat, FeaturePrintButton } from "../../printing";
import { Answered } from "../../reports";
import { exportMovements } from "./exportMovements";
import { ALL_TYPES, MovementTable } from "./MovementTable";
import { type StockMovementList, useStockMovement } from "./useStockMovement";

/**
 * The rights to this page are asked for under this name, and it appears in the message to a user
 * who lacks one.
 */
const PAGE = "Stock Movement";

/** Everything that changed the shop's stock, in one list. */
export function StockMovement() {
  const movement = useStockMovement();
  const may = useFeatureGuard(PAGE);
  const { figures, asked, withVariant } = movement;
  // `value` is missing until there is a first answer, which is why Totals accepts undefined.
  const { value, isCurrent } = figures;

  const exportRows = async (format: ExportFormat) => {
    // The right is checked at the click, before anything is gathered. The export gets the
    // question, `asked`, and not the rows on screen, which are just one page.
    if (may("export")) await exportMovements(asked, format, withVariant);
  };

  // An empty list has two faces: `isEmpty` brings the hint that leads to the inventory, while an
  // answer that merely has no rows leaves it to MovementTable to say that nothing matches the
  // filters.
  return (
    <Page
      title="Stock Movement"
      subtitle="Full inventory movement timeline — purchases, sales, returns & adjustments"
      actions={
        <>
          <FeaturePrintButton page={PAGE} />
          <ExportButtons onExport={exportRows} />
        </>
      }
    >
      <Totals totals={value?.totals} isCurrent={isCurrent} />
      <Filters {...movement} />
      <Answered figures={figures}>
        {({ rows, isEmpty }) => (isEmpty ? <NoMovements /> : <MovementTable rows={rows.map(withVariant)} />)}
      </Answered>
      <PaginationBar pages={movement.pages} itemLabel="movements" />
      <p role="status" className="text-sm text-page-muted print:hidden">
        {isCurrent && `${howMany(movement.pages.total, "movement")} shown`}
      </p>
    </Page>
  );
}

/** Those of other filters can't be taken for the ones that are waited for. */
function Totals({ totals, isCurrent }: { totals?: MovementPage["totals"]; isCurrent: boolean }) {
  // The zeros only keep the code below simple. They are never read as figures, because `shown`
  // writes "…" as long as there are no totals.
  const { stockIn, stockOut, net } = totals ?? { stockIn: 0, stockOut: 0, net: 0 };
  // Totals that are no longer current stay visible but are marked, so the cards don't go blank
  // with each change of a filter.
  const shown = (text: string) => <span className={classes(!isCurrent && "outdated")}>{totals ? text : "…"}</span>;
  // A net change of 0 counts as a gain in colour and sign, "+0" in emerald. A negative one brings
  // its own minus, as in "-2".
  return (
    <section aria-label="Totals" className="grid grid-cols-3 gap-2.5">
      <StatCard Icon={ArrowDownToLine} tone="emerald" label="Total In" value={shown(formatQty(stockIn))} />
      <StatCard Icon={ArrowUpFromLine} tone="red" label="Total Out" value={shown(formatQty(stockOut))} />
      <StatCard
        Icon={ArrowLeftRight}
        tone={net >= 0 ? "emerald" : "red"}
        label="Net Change"
        value={shown(`${net >= 0 ? "+" : ""}${formatQty(net)}`)}
      />
    </section>
  );
}

/**
 * An empty `type` means all types. The other options have no value of their own, so the browser
 * gives their text, and `choose` receives the type capitalised as in ALL_TYPES, for example
 * "Sale".
 */
function Filters({ search, product, type, productNames, choose, range, isFiltered, clear }: StockMovementList) {
  return (
    <FilterBar>
      <SearchField
        shortcut="F1"
        label="Search product, barcode, ref, party…"
        value={search}
        onChange={(text) => choose({ search: text })}
      />
      <div className="w-56">
        <SearchSelect
          ariaLabel="Product"
          placeholder="All"
          options={nameOptions(productNames, "All", product)}
          value={product}
          onChange={(name) => choose({ product: name })}
        />
      </div>
      <div className="w-36">
        <SelectField label="Type" hideLabel value={type} onChange={(name) => choose({ type: name })}>
          <option value="">All Types</option>
          {ALL_TYPES.map((name) => (
            <option key={name}>{name}</option>
          ))}
        </SelectField>
      </div>
      <ClearFilterButton active={isFiltered} onClick={clear} />
      <div className="basis-full">
        <DateRangeFilter {...range} />
      </div>
    </FilterBar>
  );
}

function NoMovements() {
  const navigate = useNavigate();
  return (
    <EmptyState
      icon={ArrowLeftRight}
      title="No stock movements yet"
      note="Movements appear here as you make purchases, sales, and adjustments"
      action={
        <Button icon={Warehouse} onClick={() => navigate("/inventory")}>
          Go to Inventory
        </Button>
      }
    />
  );
}
