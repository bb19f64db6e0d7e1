import { useEffectEvent, useLayoutEffect } from "react";
import { batchesWithCode, type CatalogueItem, LOOK_AT_DATE, type ScaleLabel } from "../../catalogue";
import { getScaleBarcode } from "../../core/settings";
import { showToast } from "../../core/showToast";
import type { SaleNow } from "../draft/saleDraft";
import { resolveScan, type ScanResult } from "./resolveScan";
import { soldWhole, whyNoPacket } from "./scaleTexts";

interface Inputs {
  sale: SaleNow;
  products: readonly CatalogueItem[];
  /** The catalogue is still being read. */
  loading: boolean;
  /** Why it could not be read, or the empty text. */
  error: string;
  /** Answers whether as much of it is on the bill as was asked for. */
  addToCart(item: CatalogueItem, qty: number): boolean;
  /** The same for a packet with a scale's label. */
  addPacket(item: CatalogueItem, label: ScaleLabel): boolean;
  completeSale(): void;
}

export interface GoodsByCode {
  find(code: string): ScanResult | undefined;
  /** All that a pack with this code may be of, what the till would sell first. */
  batchesOf(code: string): readonly CatalogueItem[];
  /** Takes what was scanned or typed; answers false for a text that is no code. */
  takeCode(text: string): boolean;
  notFound(text: string): void;
  /** Completes the sale, after the codes that still wait for the catalogue. */
  handleCheckout(): void;
}

/** Puts goods on the bill by their codes. What comes before the catalogue is there is kept, and done once it is. */
export function useGoodsByCode(screen: Inputs): GoodsByCode {
  const { sale, products, loading, error, addToCart, addPacket, completeSale } = screen;
  const find = (code: string) => resolveScan(code, products, getScaleBarcode());
  const notFound = (text: string) => showToast.error(error || `Nothing found for ${text}.`);

  const take = (scan: ScanResult) => {
    const { product, qty, label, isDateOpen } = scan;
    const problem = whyNoPacket(scan);
    if (problem) {
      // With what was written before the code, or the next packet would be refused, too.
      sale.set("cartSearch", "");
      showToast.error(problem);
      return false;
    }
    const isPacket = label?.weighed !== undefined;
    const isWhole = isPacket ? addPacket(product, label) : addToCart(product, qty);
    if (label && !isPacket && isWhole) showToast.warning(soldWhole(product, qty));
    if (isDateOpen) showToast.info(LOOK_AT_DATE, LOOK_AT_DATE);
    return isWhole;
  };

  const takeEarly = useEffectEvent(() => {
    const early = sale.get("early");
    if (early.length === 0) return;
    sale.set("early", []);
    // Why there are no goods has been said.
    if (error) return;
    const typed = sale.get("cartSearch");
    sale.set("cartSearch", "");
    let isWhole = true;
    for (const { code } of early) {
      if (code === undefined) {
        // Who pressed it could not see yet that something is missing.
        if (isWhole) completeSale();
        continue;
      }
      const scan = find(code);
      if (!scan) notFound(code);
      isWhole = scan !== undefined && take(scan) && isWhole;
    }
    // The next code may be half in the box by now.
    sale.set("cartSearch", typed);
  });
  // Before the next key: what is scanned from now on comes after it.
  useLayoutEffect(() => {
    if (!loading) takeEarly();
  }, [loading]);

  return {
    find,
    batchesOf(code) {
      const scan = find(code);
      return scan ? [scan.product, ...batchesWithCode(products, code)] : [];
    },
    takeCode(text) {
      if (loading) {
        sale.set("cartSearch", "");
        sale.set("early", (early) => [...early, { code: text }]);
        return true;
      }
      const scan = find(text);
      if (scan) take(scan);
      return scan !== undefined;
    },
    notFound,
    handleCheckout() {
      if (sale.get("early").length > 0) sale.set("early", (early) => [...early, {}]);
      else completeSale();
    },
  };
}
