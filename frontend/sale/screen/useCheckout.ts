import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { isUnderWay } from "../../../shared/bridge/shopCommands";
import { holdOrder } from "../../../shared/events/heldOrders";
import type { TimedSale } from "../../core/providers/orders";
import { getPrinterSettings, requireFbrService } from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import { READ_MS, showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { openCashDrawerAfterSale, orSayUnprinted, printOrderReceipt } from "../../printing";
import type { Exchanging } from "../../returns";
import { mayCustomerGo } from "../checkout/checkSale";
import { checkUnread, noteUnread } from "../checkout/checkUnread";
import { completeSale, isOnAccount, MaybeSaved, saleAsText } from "../checkout/completeSale";
import { placeOf, Question, type StopPlace, type WayOn } from "../checkout/question";
import type { SaleToComplete, Seller } from "../checkout/saleToComplete";
import { renewSale } from "../draft/renewSale";
import type { SalePermissions } from "../draft/SaleScreenContext";
import { besideSearch, type SaleNow, takeSearch, useSaleNow } from "../draft/saleDraft";
import { sayNotTaken } from "../held/droppedTerms";
import { askAgain, forgetRefused, refusedNames } from "../scan/refusedGoods";
import { isPopupOpen } from "./openPopups";
import { askAboutPayment, askForGoods, askWhetherComplete, askWhoseGoods } from "./saleQuestions";
import {
  askMeanwhile,
  doFirst,
  hasNextCome,
  isBusy,
  isNextServed,
  isSaleSaving,
  move,
  saveAlone,
  waitForTurn,
  whenFree,
} from "./saveAlone";
import { goOnByKey, isStopRead, stopNow } from "./stop";
import { stopOf } from "./stopReason";
import { isTypingSince, type TypedTexts, typedTexts } from "./typedSince";

const SHOW_COMPLETE_MS = 500;

interface Inputs {
  permissions: SalePermissions;
  /** The sale as it is at this moment. */
  saleNow(): SaleToComplete;
  seller: Seller;
  exchanging: Pick<Exchanging, "refresh">;
  dismissUndo(): void;
  /** Ends the sale, but for what was begun since. The next customer's goods can wait for it by then. */
  clearSale(sold: SaleToComplete, isNextHere: boolean): void;
  /** Puts the cursor where the sale has stopped. */
  leadTo(place: StopPlace | undefined): void;
  /** Opens the receipt, or only keeps it as the last one. */
  showReceipt(order: TimedSale, isOpen: boolean): void;
}

export interface Checkout {
  handleCheckout(): void;
  /** A sale was saved a moment ago. */
  isComplete: boolean;
  /** A sale is being saved: nothing of it may change. */
  isSaving(): boolean;
  /** The same, where somebody tries to change it: says so. */
  isFixed(): boolean;
  whenFree(work: () => void): void;
  /**
   * The same for a press of Complete Sale: it is dropped if the sale before stays on the screen. Where that one has stopped,
   * the press is its answer as well.
   */
  whenSaved(press: () => void): void;
  /** Holds or clears what has come behind the bill that is being saved, once it is there and before anything else is. */
  whenNext(work: () => Promise<boolean>): void;
  /**
   * Changes the goods on the sale, or what has come behind the one that is being saved. Where nothing has, they are those of
   * that bill, which stays as it is.
   */
  whenScanned(change: () => void): void;
}

/** What was on the screen beside the sale when Complete Sale was pressed. Whatever has come since is the next customer's. */
interface Press extends Pick<SaleToComplete, "searchedFor" | "addingCustomer"> {
  typed: TypedTexts;
  /** It can have been meant for the sale before. */
  isUnsure?: boolean;
}

/** A sale on its way from the press to its bill. */
interface Begun {
  press: Press;
  /** As it is sold; absent while something in view isn't clear. */
  sale?: SaleToComplete;
  answered: Set<string>;
  /** The last answer, until it is taken. */
  way?: WayOn | undefined;
}

/** The press that has waited, while its sale begins. One for the window: the screen may be left and opened again meanwhile. */
const waited: { press?: Press | undefined } = {};

/** Completes the sale, and keeps what is scanned meanwhile for the next one. */
export function useCheckout(inputs: Inputs): Checkout {
  const { permissions, saleNow, exchanging, clearSale, showReceipt } = inputs;
  const draft = useSaleNow();
  const [isComplete, setComplete] = useState(false);
  /** An answer can come after minutes, in another state of the shop. */
  const latest = useRef(inputs);
  useLayoutEffect(() => {
    latest.current = inputs;
  });

  useEffect(() => {
    if (!isComplete) return;
    const timer = setTimeout(() => setComplete(false), SHOW_COMPLETE_MS);
    return () => clearTimeout(timer);
  }, [isComplete]);

  const pressNow = (): Press => ({
    searchedFor: draft.get("searchedFor"),
    addingCustomer: draft.get("addingCustomer"),
    typed: typedTexts(),
  });

  /** Somebody looks for the next customer already. */
  const isSearching = (sale: SaleToComplete) => {
    const searchedFor = draft.get("searchedFor");
    return searchedFor !== null && searchedFor !== sale.searchedFor;
  };
  /** Somebody has gone on since the sale was completed as it is here. */
  const hasGoneOn = (sale: SaleToComplete) =>
    hasNextCome() || isSearching(sale) || draft.get("cartSearch") !== "" || asChosen(saleNow()) !== asChosen(sale);

  const finish = async (order: TimedSale, sold: SaleToComplete, { typed }: Press) => {
    // The bill is saved: whatever fails from here on must not leave it in the cart.
    await requireFbrService().catch((error) => showFailure(error, "The invoice could not be queued for FBR."));
    void openCashDrawerAfterSale(order);
    // Who has gone on meanwhile serves the next customer: a receipt over it would take the keys.
    showReceipt(order, !hasNextCome() && !isPopupOpen() && !isSearching(sold) && !isTypingSince(typed));
    setComplete(true);
    // The one that this sale has used is no more; another return may have left a new one meanwhile.
    exchanging.refresh();
    clearSale(sold, hasNextCome());
    // After the screen is drawn: the page for the printer takes longer than the bill on it.
    const prints = permissions.canPrintReceipt && getPrinterSettings().autoPrint;
    if (prints) setTimeout(() => orSayUnprinted(printOrderReceipt(order, undefined, true)));
  };

  /** Puts the bill on hold in place of selling it; answers whether it is there. */
  const putOnHold = async (sale: SaleToComplete, why = ""): Promise<boolean> => {
    const { bill, from } = sale.asHeld();
    // Whoever has sold it doesn't get it back by herself: it would come into the next customer's cart.
    const { leftBy: _, ...order } = bill;
    try {
      await performEvent(holdOrder, { bill: order, from });
    } catch (error) {
      showFailure(error, "The bill could not be put on hold.");
      return false;
    }
    const whose = sale.account ? `The sale to ${sale.account.name}` : "The bill";
    showToast.warning(`${whose} was not saved. It is on hold. ${why}`.trim(), READ_MS);
    sayNotTaken(sale);
    return true;
  };

  /**
   * Where the shop keeps its customers' accounts, a bill on credit can be under way for long. Whoever has gone on meanwhile
   * finds one that was refused on hold: on the screen, it would be the next customer's. Answers whether it is there.
   */
  const leaveOnHold = async (sale: SaleToComplete, why: string): Promise<boolean> => {
    if (!isOnAccount(sale, latest.current.seller)) return false;
    // What was typed since a press that has waited is put back into the search once the press has ended.
    await Promise.resolve();
    return hasGoneOn(sale) && putOnHold(sale, why);
  };

  /** The sale as it is completed. On account, it is noted as it stands: whoever is chosen from here on can be the next customer. */
  const saleAt = ({ searchedFor, addingCustomer }: Press): SaleToComplete => {
    const sale = { ...latest.current.saleNow(), searchedFor, addingCustomer };
    if (!isOnAccount(sale, latest.current.seller)) return sale;
    const noted = sale.asHeld();
    return { ...sale, asHeld: () => noted };
  };

  /** Looks at everything, and sells it. What has to be clear of the bill in view comes before it is taken as it is. */
  const attempt = async (begun: Begun): Promise<TimedSale> => {
    const { seller, dismissUndo } = latest.current;
    const { answered, way } = begun;
    begun.way = undefined;
    await way?.take?.();
    if (way?.looksAnew) {
      flushSync(() => undefined);
      Object.assign(begun, { press: pressNow(), sale: undefined });
    } else if (way) {
      // Fields that have opened for the question show what was typed before.
      begun.press.typed = new Map([...typedTexts(), ...begun.press.typed]);
    }
    const { press } = begun;
    if (!begun.sale) {
      if (press.isUnsure) askWhetherComplete(latest.current.saleNow(), answered);
      checkUnread(draft);
      const news = renewSale(draft);
      if (news) throw new Question(news);
      askWhoseGoods(draft, { saleNow: () => latest.current.saleNow(), dismissUndo });
      begun.sale = saleAt(press);
    }
    const { sale } = begun;
    sale.products = latest.current.saleNow().products;
    askAboutPayment({ sale, seller, draft, maySplit: permissions.canSplitPayment, answered });
    const meanwhile = { answered, lastQuestion: () => askForGoods(draft), hasGoneOn: () => hasGoneOn(sale) };
    return completeSale(sale, seller, meanwhile);
  };

  /** Asks what becomes of a sale that has stopped. Answers whether its bill is off the screen, or nothing where it goes on. */
  const stop = async (begun: Begun, error: unknown): Promise<boolean | undefined> => {
    const { press, sale = saleAt(press) } = begun;
    // It may have been used elsewhere meanwhile.
    if (sale.exchange) exchanging.refresh();
    // What may be sold can't be sold again: whatever comes from now on is the next sale.
    if (isUnderWay(error)) {
      showFailure(error, "Sale could not be saved.");
      return true;
    }
    const asked = stopOf(error, "Sale could not be saved.");
    if (begun.sale && asked.ways.length === 0 && (await leaveOnHold(sale, asked.reason))) return true;
    // On hold, it could be sold a second time.
    const mayHold = !(error instanceof MaybeSaved);
    const { way, work } = await askMeanwhile({ ...asked, mayHold });
    if (typeof way === "object") {
      begun.answered.add(asked.reason);
      begun.way = way;
      return undefined;
    }
    // As for the key of Hold: money that is typed and not received would keep its customer on the next one's bill.
    const isHeld = way === "hold" && (hasNextCome() || mayCustomerGo(draft));
    if (mayHold && (isHeld || isNextServed())) {
      noteUnread(draft);
      if (await putOnHold(begun.sale ?? saleAt(press))) return true;
    }
    doFirst(work ?? (() => latest.current.leadTo(placeOf(error))));
    return false;
  };

  /** Answers whether the bill is off the screen. */
  const complete = async (press: Press): Promise<boolean> => {
    const searched = draft.get("cartSearch").trim();
    const putSearchBack = takeSearch(draft);
    const begun: Begun = { press, answered: new Set() };
    let order: TimedSale | undefined;
    let isGone: boolean | undefined;
    while (!order && isGone === undefined) {
      try {
        order = await attempt(begun);
      } catch (error) {
        isGone = await stop(begun, error);
      }
    }
    const sale = begun.sale ?? saleAt(begun.press);
    if (order) await finish(order, sale, begun.press);
    else if (isGone) clearSale(sale, hasNextCome());
    else if (hasNextCome()) {
      // What was scanned since has taken its place, and can be just that.
      askAgain(draft, searched);
    } else {
      // It is in view again, and can still be added.
      putSearchBack();
      if (searched) forgetRefused(draft, searched);
    }
    return isGone !== false;
  };

  const whenSaved = (press: () => void) => {
    if (!isBusy()) return press();
    const isAnswer = isStopRead();
    // Pressed twice by habit.
    if (stopNow() && !isAnswer && !hasNextCome()) return;
    // What stands in the search goes with this bill, and what is typed from now on is the next customer's.
    if (!isAnswer) takeSearch(draft);
    const pressed = { ...pressNow(), isUnsure: isAnswer };
    const work = () => {
      waited.press = pressed;
      besideSearch(draft, press);
      waited.press = undefined;
    };
    if (!isAnswer || hasNextCome()) waitForTurn({ work, press: isAnswer ? "unsure" : "sure" });
    if (isAnswer) goOnByKey();
  };

  return {
    isComplete,
    isSaving: isBusy,
    isFixed,
    whenFree,
    whenSaved,
    whenNext(work) {
      if (hasNextCome()) whenSaved(() => void move(work));
      else isFixed();
    },
    whenScanned(change) {
      if (!isBusy()) change();
      else if (hasNextCome()) waitForTurn({ work: change, isChange: true });
      else isFixed();
    },
    handleCheckout() {
      const press = waited.press ?? pressNow();
      if (!permissions.canCompleteSale || isBusy()) return;
      // A second press for the bill that was saved finds an empty cart: it must not hold up the next one.
      if (saleNow().cart.length === 0) return sayNothingSold(draft);
      void saveAlone(() => complete(press));
    },
  };
}

/**
 * What of a sale the cashier can change. On its way to the shop server it gets a place among the held orders besides, and
 * its customer can be changed in the shop.
 */
function asChosen({ fromHold: _, account, ...sale }: SaleToComplete): string {
  const { customerId, credit, paid, installment } = account ?? {};
  return JSON.stringify([customerId, credit, paid, installment, saleAsText({ ...sale, account: null })]);
}

function isFixed(): boolean {
  if (isSaleSaving()) showToast.info("The last bill is being saved, and can't be changed any more.", "being saved");
  return isBusy();
}

/** All that a customer wanted was refused. Else it would be missing on the next one's bill. */
function sayNothingSold(draft: SaleNow): void {
  const goods = refusedNames(draft);
  if (goods.length === 0) return;
  draft.set("refused", []);
  showToast.warning(`Nothing was sold: ${goods.join(". ")}.`, READ_MS);
}
