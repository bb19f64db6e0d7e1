/*
 * Turns the variants it is given into batches with their days left, soonest expiry first, and
 * lists those within the chosen window. The window narrows only the table and its export: the
 * expired figure, its cost and the write-off button are worked out from all the batches, so they
 * stay the same when another window is chosen. The report changes no stock itself but hands the
 * shop handle to the return form of a line and to the write-off question.
 */
import { CalendarClock } from "lucide-react";
import { useMemo, useState } from "react";
import { costValue } from "../../../shared/money/costValue";
import { type CatalogueItem, EXPIRY_REPORT_DAYS, expiryText, itemOptions, NEAR_EXPIRY_DAYS } from "../../catalogue";
import type { Shop } from "../../core/shopServer/useShop";
import { rupees } from "../../core/text/rupees";
import { useCalendarDay } from "../../core/useCalendarDay";
import { type Column, DataTable, EmptyState, LongText, Segments, TwoLines } from "../../kit";
import { ExportButtons, serializeCSV, useTableExport } from "../../printing";
import { ViewHeading } from "../inventory/ViewHeading";
import {
  batchesIn,
  batchReader,
  type ExpiringBatch,
  type ExpiryWindow,
  expiringBatches,
  expiryTable,
  packTitle,
  WINDOWS,
} from "./expiryRows";
import { ReturnToSupplier } from "./ReturnToSupplier";
import { WriteOffExpired } from "./WriteOffExpired";

interface Props {
  variants: readonly CatalogueItem[];
  stock: Shop;
}

/** The batches in stock by the days until they expire, with the ways to be rid of them. */
export function ExpiryReport({ variants, stock }: Props) {
  const today = useCalendarDay();
  const [window, chooseWindow] = useState<ExpiryWindow>("report");
  const exportTable = useTableExport("Inventory");
  // The reader remembers what it has read, so it is kept while the day stays the same and a
  // narrowed list reuses it. A new day needs a new reader, or the days left would still be counted
  // from yesterday.
  const read = useMemo(() => batchReader(today), [today]);
  const batches = useMemo(() => expiringBatches(variants, read), [variants, read]);
  const shown = useMemo(() => batchesIn(batches, window), [batches, window]);
  const expired = useMemo(() => batchesIn(batches, "expired").map(({ item }) => item), [batches]);
  // A window has no lower bound, so it takes in the expired batches too, and they are subtracted
  // here. With 3 expired and 5 due within the near window, batchesIn finds 8 and this gives 5. The
  // report figure still includes the near ones.
  const within = (window: ExpiryWindow) => batchesIn(batches, window).length - expired.length;

  const columns: Column<ExpiringBatch>[] = [
    { key: "product", title: "Product", cell: ({ item }) => <Pack item={item} /> },
    { key: "batch", title: "Batch", width: "7.5rem", cell: ({ item }) => <LongText>{item.batch || "—"}</LongText> },
    {
      key: "expiry",
      title: "Expiry",
      width: "5.5rem",
      // The column title already says it, so "Exp 03/2026" is shown as "03/2026".
      cell: ({ item }) => expiryText(item.expiry).replace("Exp ", ""),
    },
    { key: "days", title: "Days left", width: "8.5rem", cell: ({ days }) => <DaysLeft days={days} /> },
    { key: "stock", title: "Stock", width: "5rem", right: true, cell: ({ item }) => item.stock },
    { key: "value", title: "Cost value", width: "7.5rem", right: true, cell: ({ item }) => rupees(costValue([item])) },
    {
      key: "supplier",
      title: "To supplier",
      width: "6.5rem",
      // Table rows are keyed by their place, so another batch can move into the same row. The
      // item's id as key makes the form start anew then; otherwise an open form would carry its
      // chosen supplier and return id over to the wrong batch.
      cell: ({ item }) => <ReturnToSupplier key={item.id} batch={item} stock={stock} />,
    },
  ];
  return (
    <>
      <ViewHeading title="Expiry Report">
        <p className="flex flex-1 gap-4 whitespace-nowrap text-page-muted">
          <span>
            <b className="text-bad">{expired.length}</b>
            {` expired · ${rupees(costValue(expired))}`}
          </span>
          <span>
            <b className="text-warn">{within("near")}</b>
            {` within ${NEAR_EXPIRY_DAYS} days`}
          </span>
          <span>
            <b>{within("report")}</b>
            {` within ${EXPIRY_REPORT_DAYS} days`}
          </span>
        </p>
        {expired.length > 0 && <WriteOffExpired expired={expired} stock={stock} />}
        <Segments label="Expiry window" choices={WINDOWS} value={window} onChange={chooseWindow} />
        {shown.length > 0 && (
          <ExportButtons
            onExport={(format) =>
              exportTable(format, () => ({
                title: "Expiry Report",
                filename: "expiry-report.csv",
                csv: serializeCSV(expiryTable(shown), "\n"),
                isPlain: true,
              }))
            }
          />
        )}
      </ViewHeading>
      <DataTable
        label="Batches by expiry"
        columns={columns}
        rows={shown}
        rowKey={(_, place) => place}
        empty={<EmptyState icon={CalendarClock} title="No batches in stock in this range." />}
      />
    </>
  );
}

/** The pack on a line of its own: behind a long name it would be cut off. */
function Pack({ item }: { item: CatalogueItem }) {
  return (
    <div title={packTitle(item)}>
      <TwoLines main={item.name} sub={itemOptions({ ...item, variantLabel: item.baseLabel })} />
    </div>
  );
}

/**
 * Day 0 isn't expired yet and is shown as a warning; -3 reads "Expired 3d ago". A date that
 * couldn't be read also arrives here as 0.
 */
function DaysLeft({ days }: { days: number }) {
  if (days < 0) return <span className="font-semibold text-bad">{`Expired ${-days}d ago`}</span>;
  return days <= NEAR_EXPIRY_DAYS ? <span className="font-semibold text-warn">{days}</span> : days;
}
