import { ArrowDownToLine, ArrowLeftRight, ArrowUpFromLine, Warehouse } from "lucide-react";
import { useNavigate } from "react-router";
import { formatQty } from "../../../shared/money/quantities";
import { howMany } from "../../core/text/format";
import {
  Button,
  ClearFilterButton,
  DateRangeFilter,
  EmptyState,
  ErrorLine,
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
import { ExportButtons, type ExportFormat, exportCsvPdf, FeaturePrintButton, saveFile } from "../../printing";
import { ALL_TYPES, MovementTable } from "./MovementTable";
import { movementCsv } from "./movementCsv";
import { useStockMovement } from "./useStockMovement";

const PAGE = "Stock Movement";

/** Everything that changed the shop's stock, in one list. */
export function StockMovement() {
  const movement = useStockMovement();
  const may = useFeatureGuard(PAGE);
  const { rows, totals, loading } = movement;

  const exportRows = async (format: ExportFormat) => {
    if (!may("export")) return;
    const csv = movementCsv(rows);
    if (format === "pdf") await exportCsvPdf(csv, PAGE, PAGE);
    else saveFile("stock-movement.csv", new Blob([csv], { type: "text/csv" }));
  };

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
      <ErrorLine>{movement.error}</ErrorLine>
      <section aria-label="Totals" className="grid grid-cols-3 gap-2.5">
        <StatCard Icon={ArrowDownToLine} tone="emerald" label="Total In" value={formatQty(totals.stockIn)} />
        <StatCard Icon={ArrowUpFromLine} tone="red" label="Total Out" value={formatQty(totals.stockOut)} />
        <StatCard
          Icon={ArrowLeftRight}
          tone={totals.net >= 0 ? "emerald" : "red"}
          label="Net Change"
          value={`${totals.net >= 0 ? "+" : ""}${formatQty(totals.net)}`}
        />
      </section>
      <Filters {...movement} />
      {movement.isEmpty && !loading ? <NoMovements /> : <MovementList movement={movement} />}
    </Page>
  );
}

function Filters({
  search,
  product,
  type,
  productNames,
  choose,
  range,
  isFiltered,
  clear,
}: ReturnType<typeof useStockMovement>) {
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

function MovementList({ movement }: { movement: ReturnType<typeof useStockMovement> }) {
  const { rows, pageItems, running, loading } = movement;
  return (
    <>
      <MovementTable
        rows={pageItems}
        running={running}
        none={loading ? "Loading older sales…" : "No movements match your filters."}
      />
      <PaginationBar pages={movement} itemLabel="movements" />
      <p role="status" className="text-sm text-page-muted print:hidden">
        {`${howMany(rows.length, "movement")} shown${loading && rows.length > 0 ? " · Loading older sales…" : ""}`}
      </p>
    </>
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
