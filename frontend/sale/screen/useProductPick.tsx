import { type ReactNode, useState } from "react";
import { flushSync } from "react-dom";
import { isLoose } from "../../../shared/money/quantities";
import { normalizeSearch } from "../../../shared/searchText";
import { type CatalogueItem, scanItsNumber } from "../../catalogue";
import { showToast } from "../../core/showToast";
import { cannotSell } from "../cart/cannotSell";
import { cartIdOf } from "../cart/lines";
import { type SaleDraft, type SaleNow, useSaleDraft } from "../draft/saleDraft";
import { autoBatch } from "../scan/autoBatch";
import { NUMBER_MISSING, nextScanned, noteRefused } from "../scan/refusedGoods";
import { endsSerial } from "../scan/searchItems";
import { groupByProduct, groupStock, type ProductGroup, whyNoneIsSold } from "../search/productGroups";
import { QtyPrompt } from "../search/QtyPrompt";
import { SizePicker } from "../search/SizePicker";
import type { LoosePrice } from "../search/weighedQuantity";

interface Inputs {
  sale: SaleNow;
  canEditCart: boolean;
  addToCart(item: CatalogueItem, qty: number, isEntered?: boolean): void;
  /** What an item costs on this bill. */
  priceOf(item: CatalogueItem): LoosePrice;
  focusSearch(): void;
  /** Runs the work now, or for the next customer when a sale is being saved. */
  whenFree(work: () => void): void;
}

export interface ProductPick {
  /** Takes a product that was found. With a quantity typed before its name none is asked for. */
  pickProduct(group: ProductGroup, qty?: number): void;
  /** Asks which of them is sold. Who scans a box has the goods in the hand: that they are missing is noted by then. */
  askWhich(goods: readonly CatalogueItem[]): void;
  /** One of them was scanned: that is the answer, though it may still wait for the bill before. */
  answer(scanned: CatalogueItem): void;
  /** A size or a quantity is being asked for. */
  isPicking: boolean;
  question: ReactNode;
}

interface Question {
  group: ProductGroup;
  /** Typed before the name, where several sizes can be meant. */
  qty?: number | undefined;
  /** How many of them the bill has. One more answers the question, wherever it has come from. */
  onBill: number;
  isNoted: boolean;
}

const onBillOf = ({ variants }: ProductGroup, cart: SaleDraft["cart"]): number => {
  const ids = new Set(variants.map(cartIdOf));
  return cart.reduce((sum, { cartId, quantity }) => (ids.has(cartId) ? sum + quantity : sum), 0);
};

/** What the cashier reads of goods that nobody has chosen. */
function whyOpen({ variants }: ProductGroup): string {
  if (variants.some(({ serial }) => serial)) return NUMBER_MISSING;
  return variants.some(({ size }) => size) ? "no size was chosen" : "none was chosen";
}

/** From a product to the variant and quantity that are sold, asking for what is open. */
export function useProductPick({ sale, canEditCart, addToCart, priceOf, focusSearch, whenFree }: Inputs): ProductPick {
  const [question, setQuestion] = useState<Question | null>(null);
  const [weighed, setWeighed] = useState<CatalogueItem | null>(null);
  const [cart] = useSaleDraft("cart");
  const onBill = question ? onBillOf(question.group, cart) : 0;
  // Fewer are there where the bill was sold, and the next one has begun.
  if (question && onBill !== question.onBill) setQuestion(onBill > question.onBill ? null : { ...question, onBill });

  /** Nobody has answered: the customer may have it in the bag all the same. */
  const leave = () => {
    if (!question) return;
    setQuestion(null);
    const { group, isNoted } = question;
    const missing = { name: group.first.name, lines: group.variants.map(cartIdOf), quantity: 1, why: whyOpen(group) };
    whenFree(() => (isNoted ? keepNote() : noteRefused(sale, missing)));
  };
  /** The box lies on the counter: no other article that is chosen by hand takes its place. */
  const keepNote = () => nextScanned(sale);
  const ask = (group: ProductGroup, isNoted: boolean, qty?: number) => {
    if (question?.group.key !== group.key) leave();
    setQuestion({ group, qty, onBill: onBillOf(group, sale.get("cart")), isNoted });
  };
  const take = (variant: CatalogueItem, qty?: number) => {
    // Nobody weighs what can't be sold, or is on the bill already: the cart says why.
    const isWeighed = isLoose(variant) && qty === undefined && !cannotSell(variant);
    if (isWeighed && priceOf(variant).stock > 0) return setWeighed(variant);
    addToCart(variant, qty ?? 1);
    focusSearch();
  };

  return {
    pickProduct(picked, qty) {
      if (!canEditCart) return;
      const { variants } = picked;
      if (groupStock(picked) === 0) return showToast.error(whyNoneIsSold(picked).sentence);
      const [only] = variants.length === 1 ? variants : [autoBatch(variants)];
      if (only && !isModelOf(only, sale.get("cartSearch"))) take(only, qty);
      else ask(picked, false, qty);
    },
    askWhich(goods) {
      const [group] = groupByProduct(goods);
      if (!group || !canEditCart) return;
      if (sale.get("cartSearch") === "") return ask(group, true);
      // The scan had waited for the bill before: the question would take the rest of what is being typed by now.
      keepNote();
      showToast.error(scanItsNumber(group.first.name));
    },
    answer(scanned) {
      if (!question?.group.variants.some(({ id }) => id === scanned.id)) return;
      setQuestion(null);
      focusSearch();
    },
    isPicking: question !== null || weighed !== null,
    question: (
      <>
        {question && (
          <SizePicker
            group={question.group}
            onCheckout={() => flushSync(leave)}
            onClose={() => {
              leave();
              focusSearch();
            }}
            onPick={(variant) => {
              setQuestion(null);
              take(variant);
              const { qty = 1 } = question;
              if (qty === 1 || isLoose(variant)) return;
              showToast.warning(
                `${variant.name} counts once, not ${qty} times. Change its quantity, or add the next size.`,
              );
            }}
          />
        )}
        {weighed && (
          <QtyPrompt
            product={weighed}
            price={priceOf(weighed)}
            onClose={() => {
              setWeighed(null);
              focusSearch();
            }}
            onCheckout={() => {
              const { name } = weighed;
              const missing = { name, lines: [name], quantity: 1, why: "no quantity was entered" };
              flushSync(() => {
                setWeighed(null);
                whenFree(() => noteRefused(sale, missing));
              });
            }}
            onAdd={(quantity) => {
              setWeighed(null);
              focusSearch();
              addToCart(weighed, quantity, true);
            }}
          />
        )}
      </>
    ),
  };
}

/** Whether a search has found a phone by something else than its number: another one can lie on the counter. */
function isModelOf({ serial }: CatalogueItem, searched: string): boolean {
  const text = normalizeSearch(searched).replace(/^[=*]/, "");
  const number = normalizeSearch(serial);
  const isNumber = (text && number.includes(text)) || text.split(" ").some((word) => endsSerial(word, number));
  return serial !== undefined && !isNumber;
}
