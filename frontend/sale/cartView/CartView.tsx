/*
 * Shows the lines of the sale with a filter, a switch between table and cards, and key handling
 * for the whole panel. The cart comes in by props, the selection with trade and godown from
 * PosCartContext, and a quantity being typed goes out to the sale draft. Lines share one ref of
 * actions, refilled after each render, and one memoised view, so that a change of one line needn't
 * draw the others. Scrolling and focusing wait for the next frame, because the line has to be in
 * the page first.
 */
import { LayoutList, ShoppingCart, Table2 } from "lucide-react";
import {
  type KeyboardEvent,
  type ReactNode,
  useContext,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { flushSync } from "react-dom";
import { itemCount } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import { businessCartLayout, useCartBusiness, useProducts } from "../../catalogue";
import { useTradeOfferMode, useTradeOffers } from "../../core/settings";
import { useStoredState } from "../../core/store/storedState";
import { howMany } from "../../core/text/format";
import { EmptyState, IconButton, OTHER_CODES, SearchField } from "../../kit";
import { PosCartContext } from "../draft/PosCartContext";
import { useSaleScreen } from "../draft/SaleScreenContext";
import { useSaleDraft } from "../draft/saleDraft";
import { CartLineRow, type LineActions, type LineView } from "./CartLineRow";
import { cartItemMatches } from "./cartItemMatches";
import { endHere, pressLineKey, pressPanelKey } from "./cartKeys";
import { FILTER_NAME, focusCartLine, hasModifier } from "./cartPlaces";
import "./cartView.css";

export interface CartViewProps {
  cart: readonly CartLine[];
  /** Absent without the right to remove lines. */
  removeItem?(cartId: string): void;
  /** One step up (1) or down (-1). */
  updateQty(cartId: string, change: 1 | -1): void;
  /** Answers the quantity that the line has afterwards. */
  setQty: LineActions["setQty"];
}

/** The lines of the sale. */
export function CartView({ cart, removeItem, updateQty, setQty }: CartViewProps) {
  const { selectedId, select, trade, godown } = useContext(PosCartContext);
  const { permissions, focusSearch } = useSaleScreen();
  const business = useCartBusiness();
  const [stored, setStored] = useStoredState("pos_cart_layout", "table");
  const hasTrade = useTradeOffers();
  const tradeMode = useTradeOfferMode();
  const { products } = useProducts();
  const [filter, setFilter] = useState("");
  // Any stored value other than "row-cards" means the table.
  const isTable = stored !== "row-cards";

  const isShown = (line: CartLine) => cartItemMatches(line, filter, products);
  // A filter of blanks counts as none, and the cart is then shown whole.
  const shown = filter.trim() ? cart.filter(isShown) : cart;
  const [, setTyped] = useSaleDraft("typedQuantity");
  // The draft has room for one typed quantity, so the cartId goes with it; null empties that
  // place.
  const typeQty: LineActions["typeQty"] = (cartId, quantity) =>
    setTyped(quantity === undefined ? null : { cartId, quantity });
  const newest: LineActions = { select, removeItem, updateQty, setQty, typeQty, trade, godown: godown?.deliver };
  const actions = useRef(newest);
  // Without a dependency list it runs after each render and before the paint, so that a press
  // reaches the functions that belong to what is on screen. Skipping a run would leave the rows
  // calling functions with an old cart.
  useLayoutEffect(() => {
    actions.current = newest;
  });

  // As an effect event it reads the newest cart and filter without being run by them. The effect
  // below fires for another selection or number of lines, so a mere change of quantity doesn't
  // scroll the cart.
  const showCurrent = useEffectEvent(() => {
    // Focusing the filter field selects an empty id, which finds no line here, so the filter isn't
    // cleared while it is being typed.
    const current = cart.find((line) => line.cartId === selectedId);
    if (!current) return;
    // A selected line that the filter hides couldn't be scrolled to, so the filter gives way, as
    // when an item is added that doesn't match it.
    if (!isShown(current)) setFilter("");
    // Once the line is there.
    requestAnimationFrame(() => scrollToCurrent());
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another number of lines moves them
  useEffect(showCurrent, [selectedId, cart.length]);

  const { canEditCart: canEdit, canApplyTradeDiscount: canTrade } = permissions;
  const canRemove = removeItem !== undefined;
  const hasGodown = godown !== undefined;
  const layout = isTable ? "table" : "row";
  // CartLineRow compares this object by identity, and a new one would draw each line again. Rights
  // go in as booleans, so that a new removeItem function or godown object alone doesn't count as a
  // change.
  const view = useMemo<LineView>(
    () => ({ layout, business, canEdit, canRemove, hasGodown, hasTrade, tradeMode, canTrade }),
    [layout, business, canEdit, canRemove, hasGodown, hasTrade, tradeMode, canTrade],
  );
  // The stock elsewhere is worked out here and passed as a plain number, 0 without a godown, so
  // that the memoised row can compare it by value.
  const rows = shown.map((item) => (
    <CartLineRow
      key={item.cartId}
      item={item}
      isCurrent={item.cartId === selectedId}
      stockElsewhere={godown?.stockElsewhere(item) ?? 0}
      view={view}
      actions={actions}
    />
  ));
  const empty =
    cart.length === 0 ? (
      <EmptyCart />
    ) : (
      shown.length === 0 && <p className="px-6 py-12 text-center text-muted">No matching cart items</p>
    );

  const toggleView = () => {
    // The first line shown gets the selection and the focus, whichever was current before. With
    // none shown the id is empty, which clears the selection.
    const first = shown[0]?.cartId ?? "";
    // Table rows and cards are different elements, so the switch replaces them and the old focus
    // goes with them. flushSync has the new ones in the page before the frame below looks for the
    // line.
    flushSync(() => {
      setStored(isTable ? "row-cards" : "table");
      select(first);
    });
    requestAnimationFrame(() => focusCartLine(first));
  };

  // Tab leads from the filter to the first line shown and Shift+Tab back to the product search.
  // With no line shown a plain Tab is left to the browser, as is one pressed with another
  // modifier.
  const leaveFilter = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.key !== "Tab" || hasModifier(event)) return;
    const first = shown[0];
    if (!event.shiftKey && !first) return;
    endHere(event);
    if (event.shiftKey) focusSearch();
    else if (first) focusCartLine(first.cartId);
  };

  // Rebuilt on each render, so that both handlers see the current selection. Line keys are taken
  // on the way down, before a field inside gets them; panel keys on the way up, so that a field
  // can stop them, as the quantity field does with Enter.
  const keyActions = { selectedId, select, removeItem, focusSearch };
  return (
    <section
      aria-label="Cart"
      data-layout={businessCartLayout(business).mode}
      className="card cart-panel"
      onKeyDownCapture={(event) => pressLineKey(event, keyActions)}
      onKeyDown={(event) => pressPanelKey(event, keyActions)}
    >
      <header className="flex items-center gap-2.5 px-2.5 py-2">
        <h2 className="flex-1 font-strong">{howMany(itemCount(cart), "item")}</h2>
        <SearchField
          label={FILTER_NAME}
          aria-label={FILTER_NAME}
          {...OTHER_CODES}
          placeholder="Find cart item..."
          value={filter}
          onChange={setFilter}
          onFocus={() => select("")}
          onKeyDown={leaveFilter}
          className="max-w-50"
        />
        <IconButton
          icon={isTable ? LayoutList : Table2}
          label="Toggle cart table view"
          title={isTable ? "Switch to row cards" : "Switch to compact table"}
          aria-pressed={isTable}
          onClick={toggleView}
        />
      </header>
      <div className="cart-scroll">
        {isTable ? <CartTable hasTrade={hasTrade}>{rows}</CartTable> : <div className="grid gap-1.5 p-2">{rows}</div>}
        {empty}
      </div>
    </section>
  );
}

function EmptyCart() {
  // Scans waiting in the draft mean that the cart is empty for want of products, so the note asks
  // for patience instead of another scan.
  const [early] = useSaleDraft("early");
  const [title, note] =
    early.length > 0
      ? ["Products are still loading", "What you have scanned comes into the cart in a moment"]
      : ["Cart is empty", "Search or scan a barcode to add your first item"];
  return <EmptyState icon={ShoppingCart} title={title} note={note} />;
}

/**
 * The trade column hangs on the same hasTrade that the rows get through their view; if the two
 * differed, cells would stand under the wrong heads.
 */
function CartTable({ hasTrade, children }: { hasTrade: boolean; children: ReactNode }) {
  return (
    <table aria-label="Cart items" className={hasTrade ? "cart-table cart-table-trade" : "cart-table"}>
      <thead>
        <tr>
          <th scope="col" className="list-head">
            Item
          </th>
          <th scope="col" className="list-head cart-price">
            Price
          </th>
          <th scope="col" className="list-head cart-quantity">
            Quantity
          </th>
          {hasTrade && (
            <th scope="col" className="list-head cart-trade">
              Trade Offer
            </th>
          )}
          <th scope="col" className="list-head cart-total">
            Total
          </th>
          <th scope="col" aria-label="Remove" className="list-head list-actions cart-remove" />
        </tr>
      </thead>
      <tbody>{children}</tbody>
    </table>
  );
}

/**
 * Finds the line by the attributes that CartLineRow sets, and does nothing when none is current.
 * With "nearest" a line already in full view stays where it is.
 */
function scrollToCurrent(): void {
  document.querySelector('[data-cart-row][aria-current="true"]')?.scrollIntoView({ block: "nearest" });
}
