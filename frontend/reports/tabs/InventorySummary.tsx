/*
 * Shows the worth and the state of the stock as it is now. A single answer is spread over two
 * cards: StockValue compares cost with sale price and splits the cost between shop and godown, and
 * StockHealth counts the goods that need attention. Its counts turn into links to the inventory
 * where the role may open it.
 */
import { useNavigate } from "react-router";
import type { InventoryFigures } from "../../../shared/bridge/figureMethods";
import { grouped } from "../../../shared/money/grouped";
import { EXPIRY_REPORT_DAYS } from "../../catalogue";
import { formatMoney } from "../../core/text/rupees";
import { Card, classes, useCanOpen } from "../../kit";
import { ExportButtons, type ExportFormat } from "../../printing";
import { Answered } from "../Answered";
import { ShareBar } from "../ShareBar";
import { useAnswer } from "../useAnswer";

/** What the stock is worth and how it stands, whatever the period. */
export function InventorySummary({ onExport }: { onExport(format: ExportFormat): Promise<void> }) {
  // Asked with an empty object and not a period, so choosing other days on the page does not
  // change these figures.
  return (
    <Answered figures={useAnswer("inventory", {})}>
      {(figures) => (
        <>
          <StockValue {...figures} onExport={onExport} />
          <StockHealth {...figures} />
        </>
      )}
    </Answered>
  );
}

function StockValue({
  value,
  shopShare,
  onExport,
}: InventoryFigures & { onExport(format: ExportFormat): Promise<void> }) {
  // The sign moves from the number into the words. A cost of 500 and a sale value of 420 give a
  // profit of -80, shown as "Expected loss" with 80. A profit of exactly 0 still reads as
  // "Expected profit".
  const isLoss = value.profit < 0;
  // The split appears only for stock that includes a godown. Its second share is what is left of
  // 100, so a shopShare of 70 gives 30 and the two add up to the whole.
  return (
    <Card
      title="Stock value"
      subtitle="As of now"
      actions={<ExportButtons size="sm" label="Export stock list" onExport={onExport} />}
    >
      <dl className="grid grid-cols-3 gap-2.5">
        <Figure label="At cost" value={formatMoney(value.cost)} note="What you paid for the goods on hand" />
        <Figure label="At sale price" value={formatMoney(value.sale)} note="If it all sells at today's prices" />
        <Figure
          label={isLoss ? "Expected loss" : "Expected profit"}
          value={formatMoney(Math.abs(value.profit))}
          tone={isLoss ? "text-bad" : "text-good"}
          note={isLoss ? "Cost is more than the sale value" : "Sale value minus cost"}
        />
      </dl>
      {value.withGodown && (
        <div className="mt-3.5">
          <ShareBar percent={shopShare} />
          <p className="mt-1.5 flex gap-4">
            <span className="flex-1">{`In the shop ${formatMoney(value.shopCost)} (${shopShare}%)`}</span>
            <span>{`In the godown ${formatMoney(value.godownCost)} (${100 - shopShare}%)`}</span>
            <span className="text-muted">At cost</span>
          </p>
        </div>
      )}
    </Card>
  );
}

/**
 * An undefined expiring drops its count altogether, whereas 0 is still shown. The columns share
 * the width evenly, so the row stays filled with four counts or with five.
 */
function StockHealth({ value, lowStock, outOfStock, expiring }: InventoryFigures) {
  return (
    <Card title="Stock health" subtitle="As of now">
      <div className="grid auto-cols-fr grid-flow-col gap-2.5">
        <Count label="Products" count={value.items} address="/inventory" />
        <Count label="Units in stock" count={value.units} />
        <Count label="Low stock" count={lowStock} address="/inventory?stock=low" tone="text-warn" />
        <Count label="Out of stock" count={outOfStock} address="/inventory?stock=out" tone="text-bad" />
        {expiring !== undefined && (
          <Count
            label={`Expiring in ${EXPIRY_REPORT_DAYS} days`}
            count={expiring}
            address="/inventory?view=expiry"
            tone="text-warn"
          />
        )}
      </div>
    </Card>
  );
}

/**
 * The div keeps the term and its two descriptions together as one cell of the grid, which a dl
 * allows.
 */
function Figure({ label, value, note, tone }: { label: string; value: string; note: string; tone?: string }) {
  return (
    <div>
      <dt className="stat-label">{label}</dt>
      <dd className={classes("text-2xl font-heavy", tone)}>{value}</dd>
      <dd className="text-sm text-muted">{note}</dd>
    </div>
  );
}

interface CountProps {
  label: string;
  count: number;
  /** Where the counted goods are listed. */
  address?: string;
  /** The colour of a count above nothing. */
  tone?: string;
}

function Count({ label, count, address, tone }: CountProps) {
  const navigate = useNavigate();
  const canOpen = useCanOpen();
  // Built once, because the plain box and the button show the same content. The tone applies only
  // above 0, so a shop without low stock sees no warning colour.
  const figure = (
    <>
      <span className={classes("block text-xl font-heavy", count > 0 && tone)}>{grouped(count)}</span>
      <span className="stat-label">{label}</span>
    </>
  );
  // The right is checked for the bare path, since the addresses carry a query such as
  // "?stock=low". All of them lead to the inventory, so one check covers them; an address to
  // another page would need its own. A count without an address, like the units, stays plain text.
  if (!address || !canOpen("/inventory")) return <div className="px-3 py-2">{figure}</div>;
  return (
    <button
      type="button"
      onClick={() => navigate(address)}
      className="rounded-lg border border-border px-3 py-2 text-left hover:bg-soft"
    >
      {figure}
    </button>
  );
}
