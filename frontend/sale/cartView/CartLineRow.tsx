/*
 * Draws one cart line as a table row or a card and turns what is pressed or typed on it into calls
 * that carry its cartId. It is memoised, so apart from its own typed quantity it draws again when
 * the item, the current mark, the stock elsewhere or the view changes. Actions come in a ref that
 * is read at the moment of the press, so the parent can replace them without a new draw. A
 * quantity being typed counts in the totals here and is reported through typeQty, while the line
 * itself changes when the field commits.
 */
import { Minus, Plus, X } from "lucide-react";
import { type MouseEvent, memo, type RefObject, useState } from "react";
import { wholeRupees } from "../../../shared/money/money";
import { saleUnit } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import { soldVariant } from "../../../shared/sale/soldVariant";
import { tightRupees } from "../../core/text/rupees";
import { IconButton } from "../../kit";
import { lineAsTyped } from "../cart/lines";
import { BusinessCartDetails } from "./BusinessCartDetails";
import { CartQuantityInput } from "./CartQuantityInput";
import { GodownLineToggle } from "./GodownLineToggle";
import { ProductCard } from "./ProductCard";
import { ProductCardOptions } from "./ProductCardOptions";
import { TradeDiscount, type TradeMode } from "./TradeDiscount";
import { UnreadQuantityNote } from "./useUnread";

/** What can be done to a line. */
export interface LineActions {
  select(cartId: string): void;
  /**
   * A change in the ref draws nothing again, so the row learns from canRemove whether to show the
   * button.
   */
  removeItem?(cartId: string): void;
  updateQty(cartId: string, change: 1 | -1): void;
  /** With `inAll` both quantities are those of the item in all its batches. */
  setQty(cartId: string, quantity: number, inAll?: boolean): number;
  /**
   * Undefined withdraws what was reported before. The quantity field sends it when the typed
   * amount changes or the field goes away.
   */
  typeQty(cartId: string, quantity: number | undefined): void;
  trade(cartId: string, value: number, mode: TradeMode): void;
  godown?(cartId: string, fromGodown: boolean): void;
}

/** How the lines are shown, and what the role may do. */
export interface LineView {
  /**
   * Decides between a tr and a div, so it has to agree with the container that CartView puts the
   * lines in.
   */
  layout: "table" | "row";
  business: string;
  canEdit: boolean;
  canRemove: boolean;
  /**
   * Tells the row whether to show the godown toggle, for the same reason as canRemove: the ref
   * can't announce that its action has come or gone.
   */
  hasGodown: boolean;
  /** Whether the shop gives trade offers, how they are typed, and whether this role may. */
  hasTrade: boolean;
  /**
   * Goes back to trade with each value, as the bare number doesn't say how it was typed.
   */
  tradeMode: TradeMode;
  canTrade: boolean;
}

interface Props {
  item: CartLine;
  /**
   * A boolean instead of the selected id: moving the selection changes it for the line left and
   * the line reached, and the others needn't draw again.
   */
  isCurrent: boolean;
  /** What it can be delivered with from the godown, or from the shop if it comes from there now. */
  stockElsewhere: number;
  /**
   * Compared by identity, so it has to stay the same object while its fields stay the same.
   */
  view: LineView;
  /** Always the newest: other functions are no reason to draw every line again. */
  actions: RefObject<LineActions>;
}

/**
 * Stands in where an item has no limit of its own; a limit of 0 is kept.
 */
const LOW_STOCK = 5;
const DENSE = ["grocery", "agri"];

/** One line of the cart. A change of another line doesn't draw it again. */
export const CartLineRow = memo(function CartLineRow(props: Props) {
  const { item, isCurrent, stockElsewhere, view, actions } = props;
  // Undefined while nothing is waiting in the field. The field clears it through onTyping, so a
  // commit needs no reset here.
  const [typed, setTyped] = useState<number>();
  // Without a list price the selling price takes its place and the discount comes to 0. With 120
  // listed and 100 charged, the card gets a price of 120 and a discount of 20.
  const { cartId, name, price, originalPrice = price } = item;
  // The total follows the typing before it is committed: at a price of 50, a line that lineAsTyped
  // gives a quantity of 3 shows 150.
  const { quantity } = typed === undefined ? item : lineAsTyped(item, typed);
  const { layout, canEdit, canRemove, hasTrade, canTrade, tradeMode } = view;
  const isTable = layout === "table";
  // An offer already given stays visible to a role that can't change it. In the table this holds
  // for each line, among cards for the current one, which keeps the others short.
  const showsTrade = hasTrade && (canTrade || Boolean(item.tradeDiscount)) && (isTable || isCurrent);

  const takeFocus = (event: MouseEvent<HTMLElement>) => {
    actions.current.select(cartId);
    // A control that is pressed keeps the focus, or a click into the quantity field would lose it
    // to the line at once. A press elsewhere focuses the line itself, from where the cart's keys
    // work.
    const isOnControl = event.target instanceof Element && event.target.closest("input, button, select, label");
    if (!isOnControl) event.currentTarget.focus();
  };

  const Line = isTable ? "tr" : "div";
  return (
    <Line
      tabIndex={-1}
      data-cart-row={cartId}
      aria-label={`Cart item ${name}`}
      aria-current={isCurrent || undefined}
      className="cart-line"
      onFocus={() => actions.current.select(cartId)}
      onClick={takeFocus}
    >
      <ProductCard
        layout={layout}
        compact
        density={DENSE.includes(view.business) ? "grocery" : undefined}
        name={name}
        image={item.image}
        sku={item.sku}
        stock={item.stock ?? quantity}
        lowStockLimit={item.lowStockLimit ?? LOW_STOCK}
        price={originalPrice}
        discount={originalPrice - price}
        lineTotal={price * quantity}
        showTradeColumn={hasTrade}
        details={<LineDetails {...{ item, stockElsewhere, view, actions }} />}
        action={
          <span className="quantity-place">
            <span className="quantity-box">
              <button
                type="button"
                tabIndex={-1}
                disabled={!canEdit}
                aria-label={`Decrease quantity of ${name}`}
                onClick={() => actions.current.updateQty(cartId, -1)}
              >
                <Minus aria-hidden />
              </button>
              <CartQuantityInput
                item={item}
                setQty={(wanted) => actions.current.setQty(cartId, wanted)}
                step={(change) => actions.current.updateQty(cartId, change)}
                onTyping={(wanted) => {
                  // Two receivers: the state feeds the totals of this row, and typeQty tells the
                  // rest of the sale.
                  setTyped(wanted);
                  actions.current.typeQty(cartId, wanted);
                }}
                disabled={!canEdit}
              />
              <button
                type="button"
                tabIndex={-1}
                disabled={!canEdit}
                aria-label={`Increase quantity of ${name}`}
                onClick={() => actions.current.updateQty(cartId, 1)}
              >
                <Plus aria-hidden />
              </button>
            </span>
            <UnreadQuantityNote cartId={cartId} />
          </span>
        }
        imageAction={
          canRemove && (
            <IconButton
              icon={X}
              label={`Remove ${name}`}
              title="Remove item"
              tabIndex={-1}
              className="size-6"
              onClick={() => actions.current.removeItem?.(cartId)}
            />
          )
        }
        priceNote={
          !isTable &&
          quantity !== 1 && (
            <div className="text-sm text-muted">{`Total ${tightRupees(wholeRupees(price * quantity))}`}</div>
          )
        }
        footer={
          showsTrade && (
            <TradeDiscount
              item={item}
              mode={tradeMode}
              allowed={canTrade}
              onChange={(value) => actions.current.trade(cartId, value, tradeMode)}
            />
          )
        }
      />
    </Line>
  );
});

/**
 * Chooses the details by the kind of shop. It gets the ref and not single functions, so that its
 * callbacks also reach the newest actions. The setter passes true to setQty because the dose is
 * worked out for the item as a whole, not for one batch.
 */
function LineDetails({ item, stockElsewhere, view, actions }: Omit<Props, "isCurrent">) {
  const { business, canEdit, hasGodown } = view;
  return (
    <>
      {business === "garments" || business === "footwear" ? (
        <ProductCardOptions size={item.displayVariant ?? item.size} color={item.colors?.[0]} />
      ) : business === "grocery" ? (
        <ProductCardOptions description={groceryDescription(item)} />
      ) : (
        <BusinessCartDetails
          item={item}
          business={business}
          onSetQty={canEdit ? (quantity) => actions.current.setQty(item.cartId, quantity, true) : undefined}
        />
      )}
      {hasGodown && (
        <GodownLineToggle
          item={item}
          stockElsewhere={stockElsewhere}
          disabled={!canEdit}
          onChange={(fromGodown) => actions.current.godown?.(item.cartId, fromGodown)}
        />
      )}
    </>
  );
}

function groceryDescription(item: CartLine): string {
  // Here || lets an empty variant or size fall through, down to the unit. A packed item with size
  // 1 L, no colour text and no expiry reads just "1 L", as the empty parts are dropped before
  // joining.
  const parts = [
    item.displayVariant || item.size || item.unit,
    // A general store has hair colours, too.
    soldVariant({ colors: item.colors }),
    item.loose && `per ${saleUnit(item)}`,
    item.expiry && `Expiry: ${item.expiry}`,
  ];
  return parts.filter(Boolean).join(" / ");
}
