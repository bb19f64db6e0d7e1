/*
 * Shows the bill from subtotal to total, with the fields that change it as a whole. The discount
 * is typed into the draft and the tax switch goes through the screen's context. The amounts shown
 * are read back from the context's figures, so nothing is added up here. The split payment comes
 * last, under the total it divides.
 */
import { X } from "lucide-react";
import { ProductIcon } from "../../catalogue";
import { usePosShortcuts } from "../../core/settings/usePosShortcuts";
import { formatMoney } from "../../core/text/rupees";
import { Badge, classes, IconButton, Kbd, NumberField, Switch } from "../../kit";
import { useSaleScreen } from "../draft/SaleScreenContext";
import { useSaleDraft } from "../draft/saleDraft";
import { ExchangeTotals } from "../exchange/ExchangeTotals";
import { SplitPayment } from "./SplitPayment";

/** What the bill comes to, and what changes it as a whole. */
export function TotalsBlock({ onPaymentsTyped }: { onPaymentsTyped(): void }) {
  const { figures, exchange, isEditing, permissions, taxEnabled } = useSaleScreen();
  const [{ length }] = useSaleDraft("cart");
  const [showSplit] = useSaleDraft("showSplit");
  // A bill under edit shows no totals here, not even the "No items" text, so this check has to
  // come before the one for an empty cart.
  if (isEditing) return null;
  if (length === 0) {
    return (
      <div className="m-auto grid justify-items-center gap-1 py-6 text-center">
        <ProductIcon size={40} />
        <p className="font-strong">No items</p>
        <p className="text-muted">Add products from the left panel</p>
      </div>
    );
  }
  // The discount is a positive figure and is negated only for display: 150 off 1,000 shows as -150
  // under a subtotal of 1,000. For an exchange, ExchangeTotals takes the place of the plain total
  // row.
  return (
    // No element around them: the total stays in view within the panel that scrolls.
    <>
      <div className="flex-1" />
      {permissions.canApplyOrderDiscount && <OrderDiscount />}
      <div className="sum-row">
        <span>Subtotal</span>
        <span>{formatMoney(figures.subtotal)}</span>
      </div>
      {figures.orderDiscount > 0 && (
        <div className="sum-row">
          <span>Discount</span>
          <span>{formatMoney(-figures.orderDiscount)}</span>
        </div>
      )}
      {taxEnabled && <TaxRow />}
      {exchange ? (
        <ExchangeTotals credit={exchange} total={figures.total} />
      ) : (
        <div className="sum-row sum-total">
          <span>Total</span>
          <span className="sum-amount">{formatMoney(figures.total)}</span>
        </div>
      )}
      {showSplit && <SplitPayment onDone={onPaymentsTyped} />}
    </>
  );
}

/**
 * What is typed and what is taken off are kept apart: the field shows the draft's text, the badge
 * the discount in the figures. 150 off a subtotal of 1,000 gives "-15% off". Until there is a
 * discount, its shortcut stands in the badge's place, if one is set.
 */
function OrderDiscount() {
  const { figures, discountField } = useSaleScreen();
  const [typed, setTyped] = useSaleDraft("discountInput");
  const keys = usePosShortcuts();
  const { subtotal, orderDiscount } = figures;
  return (
    <div className="flex flex-wrap items-center gap-x-2 gap-y-1 py-1">
      <h3 className="text-muted">Order Discount</h3>
      {orderDiscount > 0 ? (
        <Badge tone="good">{`-${Math.round((orderDiscount / subtotal) * 100)}% off`}</Badge>
      ) : (
        keys.discount && <Kbd>{keys.discount}</Kbd>
      )}
      <div className="discount-field">
        <span aria-hidden>Rs.</span>
        <NumberField
          ref={discountField}
          label="Order discount in rupees"
          hideLabel
          placeholder="Enter discount amount"
          className="control-sm"
          value={typed}
          onChange={setTyped}
          end={typed && <IconButton icon={X} label="Clear discount" className="size-6" onClick={() => setTyped("")} />}
        />
      </div>
    </div>
  );
}

function TaxRow() {
  // The switch reads the draft but changes it through the context's setTaxed, not through the
  // draft's own setter.
  const { figures, taxRate, setTaxed, permissions } = useSaleScreen();
  const [isTaxed] = useSaleDraft("cartTaxEnabled");
  // Untaxed, the row stays with its amount struck through, so the switch remains within reach. The
  // rate is rounded for the label only: 17.5 reads "Tax (18%)".
  return (
    <div className="sum-row">
      <span className="flex-1">{`Tax (${Math.round(taxRate)}%)`}</span>
      {permissions.canToggleTax && (
        <Switch label="Apply tax to this sale" hideLabel checked={isTaxed} onChange={setTaxed} />
      )}
      <span className={classes("min-w-16 text-right", !isTaxed && "text-muted line-through")}>
        {formatMoney(figures.tax)}
      </span>
    </div>
  );
}
