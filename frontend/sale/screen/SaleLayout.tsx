/*
 * Draws the sale screen in two columns and keeps no state of its own: the cart, the search values
 * and the callbacks come in as props. The left column switches between the goods grid and the
 * search box with the cart, and the cart bar stays below either. The screen object reaches the
 * components inside through a context. The summary on the right sits in a second, nested provider
 * that differs only in `print`, so that its print action can follow the draft preview without
 * touching the rest of the screen.
 */
import type { ReactNode, RefObject } from "react";
import type { CartLine } from "../../../shared/records/sale";
import type { CatalogueItem } from "../../catalogue";
import type { TimedSale } from "../../core/providers/orders";
import { orSayUnprinted, printOrderReceipt } from "../../printing";
import { CartView, type CartViewProps } from "../cartView/CartView";
import { type SaleScreen, SaleScreenContext } from "../draft/SaleScreenContext";
import type { SaleDraft } from "../draft/saleDraft";
import { OrderSummary } from "../payment/OrderSummary";
import { DraftReceiptPreview } from "../receipt/DraftReceiptPreview";
import { BrowseGrid } from "../search/BrowseGrid";
import { ProductSearch, type SearchedCodes } from "../search/ProductSearch";
import { CartBar } from "./CartSheet";
import type { ProductPick } from "./useProductPick";

interface Props extends CartViewProps {
  screen: SaleScreen;
  /**
   * Only "products" brings up the grid; any other value shows the search and the cart.
   */
  leftView: SaleDraft["leftView"];
  box: RefObject<HTMLInputElement | null>;
  selectedId: string;
  products: readonly CatalogueItem[];
  codes: SearchedCodes;
  /**
   * Grid and search share the same `pickProduct`, so a product goes the same way from either;
   * `isPicking` reaches the search alone.
   */
  pick: ProductPick;
  lastReceipt: TimedSale | null;
  openSheet(): void;
  /** Offers back what was taken off the sale. */
  undo: ReactNode;
  children: ReactNode;
}

/** The cart or the goods on the left, what the sale comes to on the right. */
export function SaleLayout({ screen, leftView, box, selectedId, products, codes, pick, ...others }: Props) {
  const { cart, removeItem, updateQty, setQty, lastReceipt, openSheet, undo, children } = others;
  const { figures, focusSearch } = screen;
  // Stays null without a last receipt. It is only the fallback: `print` takes `openDraft` first,
  // then this, and a null from both becomes undefined.
  const printAgain = lastReceipt && (() => orSayUnprinted(printOrderReceipt(lastReceipt)));
  return (
    <SaleScreenContext value={screen}>
      <div className="sale-columns">
        <div className="sale-left">
          {leftView === "products" ? (
            <BrowseGrid products={products} pick={pick.pickProduct} onClose={focusSearch} />
          ) : (
            <>
              <ProductSearch
                {...{ box, selectedId, products, codes }}
                isPicking={pick.isPicking}
                pick={pick.pickProduct}
              />
              <div className="min-h-0 flex-1">
                <CartView {...{ cart, removeItem, updateQty, setQty }} />
              </div>
            </>
          )}
          <CartBar cart={cart} total={figures.total} onOpen={openSheet} />
        </div>
        <div className="sale-summary">
          <DraftReceiptPreview order={draftOrder(cart, screen)}>
            {(openDraft) => (
              <SaleScreenContext value={{ ...screen, print: openDraft ?? printAgain ?? undefined }}>
                <OrderSummary />
              </SaleScreenContext>
            )}
          </DraftReceiptPreview>
        </div>
        {undo}
      </div>
      {children}
    </SaleScreenContext>
  );
}

/** The sale as it would be billed now. */
function draftOrder(items: readonly CartLine[], { figures, cashier, customer }: SaleScreen) {
  const { subtotal, orderDiscount: discount, tax, total } = figures;
  // Without a customer `customerName` is undefined. The items are the cart's own array, not a
  // copy, so whoever gets this order must not change them.
  return { items, subtotal, discount, tax, total, cashier, customerName: customer?.name };
}
