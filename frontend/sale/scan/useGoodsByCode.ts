import { useEffectEvent, useLayoutEffect, useRef } from "react";
import { normalizeSearch } from "../../../shared/searchText";
import { batchesWithCode, type CatalogueItem, LOOK_AT_DATE, type ScaleLabel } from "../../catalogue";
import { getScaleBarcode } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { isBarcode } from "../../kit";
import { cartIdOf } from "../cart/lines";
import { besideSearch, type EarlyStep, type SaleNow, takeSearch } from "../draft/saleDraft";
import type { Checkout } from "../screen/useCheckout";
import { nothingFound } from "../search/searchAdvice";
import { suggestionsFor } from "../search/suggestions";
import { isBillNumber } from "./isBillNumber";
import { NUMBER_MISSING, nextChosen, nextScanned, noteRefused } from "./refusedGoods";
import { readRequest, resolveScan, type ScanResult, splitUnread } from "./resolveScan";
import { soldWhole, whyNoPacket } from "./scaleTexts";

interface Inputs extends Pick<Checkout, "whenFree" | "whenSaved"> {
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
  /** Asks which of the goods with the same code is sold. */
  askWhich(goods: readonly CatalogueItem[]): void;
  completeSale(): void;
}

/** So many digits of a phone's number tell which one it is. */
const OF_ITS_NUMBER = /^\p{Nd}{3,}$/u;
/** A quantity, or the code of nothing that the shop has. */
const NUMBER_ALONE = /^\p{Nd}+(?:[.,/]\p{Nd}+)?$/u;

export interface GoodsByCode {
  find(code: string): ScanResult | undefined;
  /** All that a pack with this code may be of, what the till would sell first. */
  batchesOf(code: string): readonly CatalogueItem[];
  /** Takes what was scanned, or typed by hand; answers false for a text that is no code. */
  takeCode(text: string, isScanned: boolean): boolean;
  notFound(text: string, isScanned: boolean): void;
  /** Notes goods that stand in the search: the bill is leaving the screen without them. */
  noteTyped(text: string): void;
  /** Completes the sale, after the codes that still wait for the catalogue or for the sale before. */
  handleCheckout(): void;
}

/** Puts goods on the bill by their codes. What comes before the catalogue is there is kept, and done once it is. */
export function useGoodsByCode(screen: Inputs): GoodsByCode {
  const { sale, products, loading, error, addToCart, addPacket, askWhich, completeSale } = screen;
  const { whenFree, whenSaved } = screen;
  const find = (code: string) => resolveScan(code, products, getScaleBarcode());

  /** The phone that is missing on the bill, by some digits of its number. */
  const phoneWith = (digits: string) => {
    const missing = sale.get("refused").flatMap(({ why, lines }) => (why === NUMBER_MISSING ? lines : []));
    const wanted = normalizeSearch(digits);
    const fitting = products.filter((item) => item.serial?.includes(wanted) && missing.includes(cartIdOf(item)));
    return fitting.length === 1 ? fitting[0] : undefined;
  };

  /** A phone's number is asked for once the bill before is saved: a quick hand has typed its last digits by then. */
  const notFound = (text: string, isScanned: boolean) => {
    if (isScanned || !OF_ITS_NUMBER.test(text)) return sayNotFound(text, isScanned);
    const putBack = takeSearch(sale);
    let hasWaited = false;
    whenFree(() => {
      const phone = latest.current.phoneWith(text);
      if (phone) return besideSearch(sale, () => addToCart(phone, 1));
      // By then, another name would be typed behind it.
      if (!hasWaited) putBack();
      sayNotFound(text, isScanned);
    });
    hasWaited = true;
  };

  const sayNotFound = (text: string, isScanned: boolean) => {
    const { qty, term } = readRequest(products, text);
    if (isBillNumber(term)) return showToast.error(`${term} is a bill, not an article. Look for it in Orders.`);
    const unread = splitUnread(text, (code) => find(code) !== undefined);
    if (unread) return notCounted(unread);
    // Many a price begins with a digit: a number alone names goods by their code.
    const named = (typed: string) =>
      NUMBER_ALONE.test(typed) ? find(typed)?.product : suggestionsFor(products, typed)[0]?.first;
    showToast.error(error || nothingFound(term, named));
    // Nobody has a word that was searched for in the bag.
    if (!isScanned && !isBarcode(term)) return;
    whenFree(() => noteRefused(sale, { name: term, lines: [term], quantity: qty, why: "nothing found" }));
  };

  /** It is known, but not how many of it there are. */
  const notCounted = ({ typed, code }: { typed: string; code: string }) => {
    const name = find(code)?.product.name ?? code;
    const why = `“${typed}” is no quantity`;
    showToast.error(`${name}: ${why}. Type one such as 3* or 2.5*, then scan again.`);
    whenFree(() => noteRefused(sale, { name, lines: [code], quantity: 1, why }));
  };

  const sell = (scan: ScanResult) => {
    const { product, qty, label, isDateOpen } = scan;
    const problem = whyNoPacket(scan);
    if (problem) {
      noteRefused(sale, { name: product.name, lines: [product.name], quantity: qty, why: "label not taken" });
      return showToast.error(problem);
    }
    const isPacket = label?.weighed !== undefined;
    const isWhole = isPacket ? addPacket(product, label) : addToCart(product, qty);
    if (label && !isPacket && isWhole) showToast.warning(soldWhole(product, qty));
    if (isDateOpen) showToast.info(LOOK_AT_DATE, LOOK_AT_DATE);
  };

  const take = (code: string, isScanned: boolean) => {
    const scan = find(code);
    if (!scan) return notFound(code, isScanned);
    // Packets that are scanned one by one take the place of five at once.
    const named = scan.label ? [scan.product.name] : [];
    const { term } = readRequest(products, code);
    if (isScanned) nextScanned(sale, term, ...named);
    else nextChosen(sale, scan.product.name);
    const { product, qty, choices } = scan;
    if (!choices) return besideSearch(sale, () => sell(scan));
    const lines = [term, ...choices.map(cartIdOf)];
    noteRefused(sale, { name: product.name, lines, quantity: qty, why: NUMBER_MISSING });
    askWhich(choices);
  };

  /** Complete Sale or Hold was pressed in place of Enter: what stands in the search is on no bill. */
  const noteTyped = (text: string) => {
    const typed = text.trim();
    const scan = find(typed);
    const found = scan ? [] : suggestionsFor(products, typed).flatMap(({ variants }) => variants);
    if (!scan && !NUMBER_ALONE.test(typed) && found.length === 0) return;
    // Whichever of them comes on the bill later is what was meant.
    const lines = [typed, ...(scan ? [scan.product] : found).map(cartIdOf)];
    // The question for their size or weight may have been left just now.
    const known = new Set([...lines, ...found.map(({ name }) => name)]);
    if (sale.get("refused").some((goods) => goods.lines.some((line) => known.has(line)))) return;
    const goods = { name: scan?.product.name ?? `“${typed}”`, quantity: scan?.qty ?? 1 };
    noteRefused(sale, { ...goods, lines, why: scan ? `“${typed}” wasn't entered` : "which wasn't entered" });
  };

  /** What waits works with the goods and the customer of its moment. */
  const latest = useRef({ take, phoneWith, noteTyped, completeSale });
  useLayoutEffect(() => {
    latest.current = { take, phoneWith, noteTyped, completeSale };
  });
  const perform = ({ code, isScanned = true }: EarlyStep) => {
    if (code === undefined) whenSaved(() => latest.current.completeSale());
    else whenFree(() => latest.current.take(code, isScanned));
  };

  const takeEarly = useEffectEvent(() => {
    const early = sale.get("early");
    if (early.length === 0) return;
    sale.set("early", []);
    // Why there are no goods has been said.
    if (error) return;
    for (const step of early) perform(step);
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
    takeCode(text, isScanned) {
      if (!loading && !find(text)) return false;
      // At once, so that the next scan finds an empty box.
      sale.set("cartSearch", "");
      const step = { code: text, isScanned };
      if (loading) {
        sale.set("early", (early) => [...early, step]);
        return true;
      }
      perform(step);
      return true;
    },
    notFound,
    noteTyped,
    handleCheckout() {
      if (sale.get("early").length > 0) return sale.set("early", (early) => [...early, {}]);
      const typed = sale.get("cartSearch");
      whenSaved(() => {
        latest.current.noteTyped(typed);
        latest.current.completeSale();
      });
    },
  };
}
