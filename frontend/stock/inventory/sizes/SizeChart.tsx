/*
 * Draws a table with a row per article and a column per size, and exports the same figures as CSV.
 * `chartPlan` fixes rows and columns from all items; `sizeGrid` then fills in the variants that
 * the filters left and drops what stays empty. `SizeChart` shows the summary and the export, and
 * `Chart` draws only the rows in view. Screen and file share one `grid`, so their totals agree.
 */
import { Ruler } from "lucide-react";
import { useMemo, useRef } from "react";
import { type CatalogueItem, type StockStatus, stockStatus, useAttributes } from "../../../catalogue";
import { howMany } from "../../../core/text/format";
import { Badge, EmptyState, useVisibleRows } from "../../../kit";
import { ExportButtons, serializeCSV, useTableExport } from "../../../printing";
import { ColorMark } from "../ColorMark";
import { ViewHeading } from "../ViewHeading";
import { type Article, chartPlan, type SizeGrid, sizeGrid, sizeTable } from "./sizeGrid";
import "./sizeChart.css";

/**
 * Limits the rows on the screen only: with 450 articles, 300 can be scrolled to, while the totals
 * and the exported file cover all 450.
 */
const ROW_LIMIT = 300;

interface Props {
  /** All items that a filter can leave. */
  items: readonly CatalogueItem[];
  /**
   * Those to show. One that isn't among `items` has no place in the plan and is skipped.
   */
  variants: readonly CatalogueItem[];
}

/** The stock of each article size by size, so that gaps show. */
export function SizeChart({ items, variants }: Props) {
  const { sizes } = useAttributes();
  // Depends on `items` and not on `variants`, so a change of filter repeats only the cheaper
  // `sizeGrid` and the sorting is kept.
  const plan = useMemo(() => chartPlan(items, sizes), [items, sizes]);
  const grid = useMemo(() => sizeGrid(variants, plan), [variants, plan]);
  const exportTable = useTableExport("Inventory");
  const { articles, columns, outOfStock } = grid;
  return (
    <>
      <ViewHeading title="Size-wise Stock">
        <span className="flex-1 text-page-muted">{`(${articles.length} articles · ${columns.length} sizes)`}</span>
        {outOfStock > 0 && (
          <span className="font-semibold text-bad">{`${howMany(outOfStock, "size")} out of stock`}</span>
        )}
        <Badge tone="bad">Out</Badge>
        <Badge tone="warn">Low</Badge>
        {articles.length > 0 && (
          <ExportButtons
            size="sm"
            onExport={(format) =>
              exportTable(format, () => ({
                title: "Size-wise Stock",
                filename: "size-wise-stock.csv",
                csv: serializeCSV(sizeTable(grid), "\n"),
                isPlain: true,
              }))
            }
          />
        )}
      </ViewHeading>
      <Chart grid={grid} />
      {articles.length > ROW_LIMIT && (
        <p className="text-page-muted">
          {`Showing the first ${ROW_LIMIT} of ${articles.length} articles — search or pick a category to narrow the list.`}
        </p>
      )}
    </>
  );
}

/**
 * `columns` leaves out empty sizes, so a cell is looked up by the `column` it has in the plan, not
 * by its position here. With S, M and L planned and M empty, L comes second but is read from
 * `cells[2]`.
 */
function Chart({ grid: { columns, articles, total } }: { grid: SizeGrid }) {
  const frame = useRef<HTMLDivElement>(null);
  const count = Math.min(articles.length, ROW_LIMIT);
  // Two blank rows stand in for those not drawn, to keep the scroll height. With 300 rows, `first`
  // 40 and `end` 60, they are 40 and 240 rows high. The aria numbers describe the full table: the
  // header is row 1, so the first article is row 2, and the header and footer add 2 to the count.
  const { first, end, rowHeight } = useVisibleRows(frame, count);
  return (
    <div ref={frame} className="card list-frame">
      {count === 0 ? (
        <EmptyState icon={Ruler} title="No sized products match these filters." />
      ) : (
        <table aria-label="Size-wise Stock" aria-rowcount={count + 2} className="size-chart">
          <thead>
            <tr>
              <th scope="col">Article</th>
              {columns.map(({ size }) => (
                <th key={size} scope="col">
                  {size}
                </th>
              ))}
              <th scope="col">Total</th>
            </tr>
          </thead>
          <tbody>
            <tr style={{ height: first * rowHeight }} />
            {articles.slice(first, end).map((article, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: other texts in the old cells are drawn faster than new cells
              <tr key={place} data-row aria-rowindex={first + place + 2} className="list-row">
                <ArticleName article={article} />
                {columns.map(({ size, column }) => (
                  <SizeCell key={size} item={article.cells[column]} />
                ))}
                <td className="font-semibold">{article.total}</td>
              </tr>
            ))}
            <tr style={{ height: (count - end) * rowHeight }} />
          </tbody>
          <tfoot>
            <tr>
              <th scope="row">Total per size</th>
              {columns.map(({ size, total }) => (
                <td key={size} className={total === 0 ? "text-bad" : undefined}>
                  {total}
                </td>
              ))}
              <td>{total}</td>
            </tr>
          </tfoot>
        </table>
      )}
    </div>
  );
}

function ArticleName({ article: { first } }: { article: Article }) {
  const { name, color, category } = first;
  // "No Color" is treated like an empty name: there is no mark, and the second line holds the
  // category alone instead of "Red · Shirts".
  const hasColor = color.name !== "" && color.name !== "No Color";
  return (
    <th scope="row" title={name}>
      <div className="truncate font-semibold">{name}</div>
      <div className="flex items-center gap-1.5 text-sm text-muted">
        {hasColor && <ColorMark {...color} />}
        <span className="truncate">{[hasColor && color.name, category].filter(Boolean).join(" · ")}</span>
      </div>
    </th>
  );
}

/**
 * The `Record` type demands an entry for each status, so a new one fails to compile until it has a
 * look here.
 */
const CELL_LOOKS: Record<StockStatus, string | undefined> = {
  "Out of Stock": "bg-bad-soft text-bad",
  "Low Stock": "bg-warn-soft text-warn",
  "In Stock": undefined,
};

/**
 * A dot means that the article has no variant in this size, unlike a 0, which is a variant without
 * stock. Stock is shown as it is, even below zero, though the totals count that as zero: cells of
 * 5 and -2 give a total of 5.
 */
function SizeCell({ item }: { item: CatalogueItem | undefined }) {
  if (!item) return <td className="text-muted">·</td>;
  return (
    <td title={`${item.sku} · ${item.size}`} className={CELL_LOOKS[stockStatus(item)]}>
      {item.stock}
    </td>
  );
}
