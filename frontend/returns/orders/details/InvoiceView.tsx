/*
 * Shows a bill's lines, totals and edit history. The returns are first summed up per line, which
 * gives each row the returned and the kept quantity; the table then shows and prices what was
 * kept. The totals start from the amounts stored on the bill and leave the returned money to
 * `InvoiceReturnSummary`.
 */
import { useMemo } from "react";
import type { CartLine } from "../../../../shared/records/sale";
import { netQuantity } from "../../../../shared/returns/netSale";
import { givenBackOf } from "../../../../shared/returns/returnsOfBills";
import { soldName } from "../../../../shared/sale/soldVariant";
import { ItemCodes } from "../../../catalogue";
import type { TimedReturn, TimedSale } from "../../../core/providers/orders";
import { formatUnitPrice } from "../../../core/text/rupees";
import { Badge, type Column, classes, Table } from "../../../kit";
import { billAdjustment } from "../../../printing";
import { InvoiceReturnSummary } from "../../history/InvoiceReturnSummary";
import { TotalRow } from "../../history/TotalRow";
import { lineQuantity, rowAmount } from "../orderTexts";
import { BillEditHistory } from "./BillEditHistory";

interface Props {
  order: TimedSale;
  returns: readonly TimedReturn[];
}

interface ShownLine {
  line: CartLine;
  /**
   * 0 for a line of which nothing came back.
   */
  returned: number;
  /** What the customer has kept. */
  kept: number;
}

/** The bill as it is now: what came back is taken off its lines. */
export function InvoiceView({ order, returns }: Props) {
  // `givenBackOf` is worked out once for the bill and then read for each line by `cartId`.
  const lines = useMemo(() => {
    const givenBack = givenBackOf(returns, order.id);
    return order.items.map((line): ShownLine => {
      return { line, returned: givenBack.quantities.get(line.cartId) ?? 0, kept: netQuantity(line, givenBack) };
    });
  }, [order, returns]);
  return (
    <>
      <div className="order-goods">
        <Table label="Items" columns={COLUMNS} rows={lines} rowKey={({ line }) => line.cartId} />
      </div>
      <Totals order={order} returns={returns} />
      <BillEditHistory order={order} />
    </>
  );
}

/**
 * These are the amounts as sold, not reduced by returns, hence "Original Subtotal" once there are
 * any. The rows above may therefore add up to less.
 */
function Totals({ order, returns }: Props) {
  const { subtotal, discount, tax, total } = order;
  const adjustment = billAdjustment(order);
  // The sign is put in front by hand and the amount made positive, so an adjustment of -3 gets one
  // minus; zero has no row.
  const sign = adjustment > 0 ? "+" : "-";
  return (
    <div className="ml-auto grid w-72 gap-1">
      <TotalRow label={returns.length > 0 ? "Original Subtotal" : "Subtotal"} value={rowAmount(subtotal)} />
      {discount > 0 && <TotalRow label="Discount" value={`-${rowAmount(discount)}`} />}
      {tax > 0 && <TotalRow label="Tax" value={rowAmount(tax)} />}
      {adjustment !== 0 && <TotalRow label="Adjustment" value={sign + rowAmount(Math.abs(adjustment))} />}
      <InvoiceReturnSummary total={total} returns={returns} />
    </div>
  );
}

/**
 * Built once for all bills. `satisfies` checks each column while it is written, and the `map` then
 * lets all of them wrap.
 */
const COLUMNS = (
  [
    { key: "item", title: "Item", cell: (row) => <ItemName {...row} /> },
    {
      key: "code",
      title: "Barcode",
      width: "8rem",
      cell: ({ line }) => (
        <span className="font-mono">
          <ItemCodes item={line} />
        </span>
      ),
    },
    {
      key: "quantity",
      title: "Qty",
      right: true,
      width: "5.25rem",
      // The kept quantity, not the sold one; `ItemName` tells how much came back.
      cell: ({ line, kept }) => lineQuantity(line, kept),
    },
    {
      key: "price",
      title: "Price",
      right: true,
      width: "9rem",
      cell: ({ line }) => formatUnitPrice(line.price, line),
    },
    {
      key: "total",
      title: "Total",
      right: true,
      width: "7.75rem",
      // Follows the kept quantity: 3 sold at 100 with 1 returned shows 200, and a line returned in
      // full shows 0.
      cell: ({ line, kept }) => rowAmount(line.price * kept),
    },
  ] satisfies Column<ShownLine>[]
).map((column): Column<ShownLine> => ({ ...column, wrap: true }));

function ItemName({ line, returned, kept }: ShownLine) {
  // Needs a return as well as nothing kept. With 2 of 2 returned the name is marked as gone and
  // the badge reads "Returned"; with 1 of 2 the badge gives the quantity.
  const isGone = returned > 0 && kept === 0;
  return (
    <>
      <span className={classes("font-medium", isGone && "line-gone")}>{soldName(line)}</span>
      {returned > 0 && (
        <span className="ml-1.5">
          <Badge tone={isGone ? "bad" : "warn"}>
            {isGone ? "Returned" : `${lineQuantity(line, returned)} returned`}
          </Badge>
        </span>
      )}
    </>
  );
}
