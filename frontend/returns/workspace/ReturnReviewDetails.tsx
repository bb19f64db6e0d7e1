/*
 * Lists the goods of a return and, where there is a discount or tax, how the refund is made up.
 * The quantities decide which lines of the order appear, and each row works out its own amount
 * from list price and item discount. The parts below come from the refund breakdown as given and
 * are not summed from the rows. The rows know nothing of a bill discount or tax, so they need not
 * add up to the return amount.
 */
import { money } from "../../../shared/money/money";
import { formatQty, isLoose } from "../../../shared/money/quantities";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import { listPrice, type RefundBreakdown } from "../../../shared/returns/refundBreakdown";
import { soldVariant } from "../../../shared/sale/soldVariant";
import { formatMoney, formatUnitPrice } from "../../core/text/rupees";
import { DottedTexts } from "../../kit";

interface Props {
  order: Pick<SaleOrder, "items">;
  /** What comes back of each line, by its `cartId`. */
  quantities: Readonly<Record<string, number>>;
  refund: RefundBreakdown;
}

/** With paisa: five tablets at Rs. 2.50 aren't five at Rs. 3. */
const exactly = (amount: number) => formatUnitPrice(money(amount));

/** What goes back, and how the refund is made up. */
export function ReturnReviewDetails({ order, quantities, refund }: Props) {
  // A line missing from the quantities counts as 0 and is left out. The heading therefore counts
  // lines, not pieces.
  const lines = order.items.filter(({ cartId }) => (quantities[cartId] ?? 0) > 0);
  return (
    <>
      <section aria-label="Items going back" className="min-w-0">
        <h3 className="field-label">{`Items going back · ${lines.length}`}</h3>
        <ul className="return-review">
          {lines.map((line) => (
            <ReviewedLine key={line.cartId} line={line} quantity={quantities[line.cartId] ?? 0} />
          ))}
        </ul>
      </section>
      {(refund.discount > 0 || refund.tax > 0) && <RefundParts refund={refund} />}
    </>
  );
}

function ReviewedLine({ line, quantity }: { line: CartLine; quantity: number }) {
  const { name, barcode, sku, discount = 0 } = line;
  const price = listPrice(line);
  // The SKU stands in where the barcode is missing or empty, and is shown under the same word.
  const code = barcode || sku;
  // The discount is per unit. For 3 units at a list price of 100 with 10 off each, the row's
  // amount is 270, and the small text gives 3 × 100 with 30 off.
  const off = discount > 0 ? ` − ${exactly(discount * quantity)} off` : "";
  return (
    <li>
      <span className="min-w-0 flex-1">
        <span className="block truncate font-strong" title={name}>
          {name}
        </span>
        <span className="block truncate text-sm text-muted">
          <DottedTexts texts={[soldVariant(line), code && `Barcode ${code}`]} />
        </span>
      </span>
      <span className="flex-none text-right">
        <strong className="block font-strong">{exactly((price - discount) * quantity)}</strong>
        <span className="text-sm text-muted">
          {`${formatQty(quantity, line.unit, isLoose(line))} × ${exactly(price)}${off}`}
        </span>
      </span>
    </li>
  );
}

/**
 * A discount or tax of 0 gets no row. The parts are formatted by exactly, the return amount by
 * formatMoney.
 */
function RefundParts({ refund: { subtotal, discount, tax, refundTotal } }: Pick<Props, "refund">) {
  return (
    <dl className="return-parts">
      <Part name="Items total" amount={exactly(subtotal)} />
      {discount > 0 && <Part name="Discount (item + bill share)" amount={`−${exactly(discount)}`} />}
      {tax > 0 && <Part name="Tax returned" amount={exactly(tax)} />}
      <Part name="Return amount" amount={formatMoney(refundTotal)} />
    </dl>
  );
}

function Part({ name, amount }: { name: string; amount: string }) {
  return (
    <div>
      <dt>{name}</dt>
      <dd>{amount}</dd>
    </div>
  );
}
