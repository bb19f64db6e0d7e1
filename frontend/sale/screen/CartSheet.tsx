/*
 * Shows the bill in windows narrower than the `md` breakpoint, where `md:hidden` stops applying.
 * The bar gives the number of items and the total, and its button calls `onOpen`; the sheet lists
 * the lines, steps their quantities and starts the checkout. Neither keeps state of its own: lines
 * come in as props, while the figures, the tax rate and the checkout come from the sale screen's
 * context and the bill's own tax switch from the draft.
 */
import { Minus, Plus, ShoppingCart } from "lucide-react";
import { itemCount } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import type { BillFigures } from "../../../shared/sale/billFigures";
import { soldVariant } from "../../../shared/sale/soldVariant";
import { ProductIcon, ProductImage } from "../../catalogue";
import { howMany } from "../../core/text/format";
import { tightRupees } from "../../core/text/rupees";
import { Badge, Button, Dialog, DialogContent, DialogHeading, DottedTexts, IconButton } from "../../kit";
import { useSaleScreen } from "../draft/SaleScreenContext";
import { useSaleDraft } from "../draft/saleDraft";

interface BarProps {
  cart: readonly CartLine[];
  total: number;
  onOpen(): void;
}

/** Stands for the order summary in a narrow window. */
export function CartBar({ cart, total, onOpen }: BarProps) {
  // The test has to be a comparison: with the bare `cart.length`, React would print a 0 for an
  // empty cart.
  return (
    <Button variant="main" size="lg" icon={ShoppingCart} className="justify-start md:hidden" onClick={onOpen}>
      Cart
      {cart.length > 0 && <Badge>{itemCount(cart)}</Badge>}
      <span className="flex-1 text-right">{tightRupees(total)}</span>
    </Button>
  );
}

interface SheetProps {
  cart: readonly CartLine[];
  /**
   * `change` is a step and not the new quantity. The sheet sets no lower limit, so the caller
   * decides what Minus does to a line with a quantity of 1.
   */
  onStep(cartId: string, change: 1 | -1): void;
  onClose(): void;
}

/** The sale at a glance in a narrow window, with the way to complete it. */
export function CartSheet({ cart, onStep, onClose }: SheetProps) {
  // `handleCheckout` is undefined for a cashier who may not complete sales; the button below is
  // disabled then, as it is for an empty cart.
  const { figures, handleCheckout } = useSaleScreen();
  const count = howMany(itemCount(cart), "item");
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent className="cart-sheet md:hidden">
        <DialogHeading title={`Order Summary${cart.length > 0 ? ` · ${count}` : ""}`} />
        <div className="min-h-0 flex-1 overflow-y-auto">
          {cart.length === 0 && (
            <div className="grid justify-items-center gap-1 py-8 text-center">
              <ProductIcon size={48} />
              <p className="font-strong">Cart is empty</p>
              <p className="text-muted">Add products to get started</p>
            </div>
          )}
          {cart.map((line) => (
            <div key={line.cartId} className="flex items-center gap-2.5 border-b border-line py-2">
              <ProductImage src={line.image ?? ""} alt="" className="size-10 flex-none rounded-md object-cover" />
              <div className="min-w-0 flex-1">
                <p className="truncate font-strong">{line.name}</p>
                <p className="truncate text-sm text-muted">
                  <DottedTexts texts={[soldVariant(line), line.sku]} />
                </p>
                <p>{tightRupees(line.price * line.quantity)}</p>
              </div>
              <IconButton icon={Minus} label={`Less of ${line.name}`} onClick={() => onStep(line.cartId, -1)} />
              <span className="min-w-6 text-center font-strong">{line.quantity}</span>
              <IconButton icon={Plus} label={`More of ${line.name}`} onClick={() => onStep(line.cartId, 1)} />
            </div>
          ))}
        </div>
        <SheetTotals figures={figures} />
        <Button
          variant="main"
          size="lg"
          className="mt-3 w-full"
          disabled={!handleCheckout || cart.length === 0}
          onClick={() => {
            // The sheet is told to close before the checkout starts, so that it isn't left
            // standing over what the checkout has to show.
            onClose();
            handleCheckout?.();
          }}
        >
          Complete Sale
        </Button>
      </DialogContent>
    </Dialog>
  );
}

function SheetTotals({ figures }: { figures: BillFigures }) {
  const { taxEnabled, taxRate } = useSaleScreen();
  const [cartTaxEnabled] = useSaleDraft("cartTaxEnabled");
  // Tax has a row only if the shop charges it and this bill has it switched on. The rate is
  // rounded for the label alone: 17.5 reads as 18%, while the amount is taken from the figures as
  // it is. The names serve as React keys too, so no two rows may share one.
  const rows: [string, number][] = [
    ["Subtotal", figures.subtotal],
    ...(taxEnabled && cartTaxEnabled
      ? [[`Tax (${Math.round(taxRate)}%)`, figures.tax] satisfies [string, number]]
      : []),
    ["Total", figures.total],
  ];
  return (
    <dl className="grid gap-1 pt-3">
      {rows.map(([name, amount]) => (
        <div key={name} className="flex justify-between last:text-lg last:font-strong">
          <dt>{name}</dt>
          <dd>{tightRupees(amount)}</dd>
        </div>
      ))}
    </dl>
  );
}
