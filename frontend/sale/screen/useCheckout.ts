import { useEffect, useState } from "react";
import { isUnderWay } from "../../../shared/bridge/shopCommands";
import { holdOrder } from "../../../shared/events/heldOrders";
import { Refusal } from "../../../shared/refusal";
import { answerDateQuestion, DateQuestion, wrongDateText } from "../../core/dateQuestion";
import { desktopMessage } from "../../core/desktopMessage";
import type { TimedSale } from "../../core/providers/orders";
import { getPrinterSettings, requireFbrService } from "../../core/settings";
import { showFailure, showRefusal } from "../../core/showFailure";
import { READ_MS, showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { rupees } from "../../core/text/rupees";
import { openCashDrawerAfterSale, orSayUnprinted, printOrderReceipt } from "../../printing";
import type { Exchanging } from "../../returns";
import { Question } from "../checkout/checkSale";
import { completeSale, isOnAccount, saleAsText } from "../checkout/completeSale";
import type { SaleToComplete, Seller } from "../checkout/saleToComplete";
import { paidBeyondBill, typedUnderSplit } from "../checkout/unclearPayment";
import { PrescriptionMissing } from "../checkout/validateCheckoutCatalogue";
import { renewSale } from "../draft/renewSale";
import type { SalePermissions } from "../draft/SaleScreenContext";
import { besideSearch, type SaleNow, takeSearch, useSaleNow } from "../draft/saleDraft";
import { droppedNames, lostPayments } from "../held/droppedTerms";
import { focusPatient } from "../prescription/focusPatient";
import { forgetSettled, refusedNames } from "../scan/refusedGoods";
import { isPopupOpen } from "./openPopups";
import {
  hasNextCome,
  isBusy,
  isLocked,
  isSaleSaving,
  move,
  NOT_SAVED,
  saveAlone,
  startAtOnce,
  waitForTurn,
  whenFree,
} from "./saveAlone";
import { isTypingSince, type TypedTexts, typedTexts } from "./typedSince";
import { asChosen, isClaimed } from "./whoseSale";

const SHOW_COMPLETE_MS = 500;
/** Nobody has read a question sooner, */
const UNREAD_MS = 2_000;
/** nor read it and fetched something else for the customer. */
const FETCHED_MS = 4_000;

interface Inputs {
  permissions: SalePermissions;
  /** The sale as it is at this moment. */
  saleNow(): SaleToComplete;
  seller: Seller;
  exchanging: Pick<Exchanging, "refresh">;
  /** Ends the sale, but for what was begun since. The next customer's goods can wait for it by then. */
  clearSale(sold: SaleToComplete, isNextHere: boolean): void;
  /** Opens the receipt, or only keeps it as the last one. */
  showReceipt(order: TimedSale, isOpen: boolean): void;
}

export interface Checkout {
  handleCheckout(): void;
  /** Stops the first sale after a holiday, until somebody has answered it or presses Complete Sale again. */
  dateQuestion: DateQuestion | null;
  closeDateQuestion(): void;
  answerDate(isRight: boolean): void;
  /** A sale was saved a moment ago. */
  isComplete: boolean;
  /** A sale is being saved: nothing of it may change. */
  isSaving(): boolean;
  /** The same, where somebody tries to change it: says so. */
  isFixed(): boolean;
  whenFree(work: () => void): void;
  /** The same for a press of Complete Sale: it is dropped if the sale before isn't saved after all. */
  whenSaved(press: () => void): void;
  /** Holds or clears what has come behind the bill that is being saved, once it is there and before anything else is. */
  whenNext(work: () => Promise<boolean>): void;
  /**
   * Changes the goods on the sale, or what has come behind the one that is being saved. Where nothing has, they are those of
   * that bill, which stays as it is.
   */
  whenScanned(change: () => void): void;
  /**
   * Somebody types or scans on, or wants a held order. Where the sale has stopped for what it lacks a moment ago, and for
   * nothing else, nobody has looked, and these are the next customer's goods: it is sold as it is. That moment is longer
   * for another article that was scanned. One that comes later, or behind another stop, is said to be on the same bill.
   * So is the next one after somebody was chosen for goods that had no customer: they are never sold by themselves.
   */
  serveNext(isArticle?: boolean): void;
  /**
   * The same for an article that was chosen by hand, where somebody was chosen for the goods before, or its name was being
   * typed when they stopped.
   */
  sayClaimed(): void;
  /** Saves something else that is in the cart, in place of a sale. Its work answers whether it was saved. */
  saveAlone(work: () => Promise<boolean>): Promise<void>;
}

/** What was on the screen beside the sale when Complete Sale was pressed. Whatever has come since is the next customer's. */
interface Press extends Pick<SaleToComplete, "searchedFor" | "addingCustomer"> {
  typed: TypedTexts;
}

/** One for the whole window: the screen may be left and opened again while a sale is being saved. */
const run = {
  /**
   * When a sale has stopped, what it was then, and whether for nothing but what it lacks; and whether its press had waited,
   * and the next article was being typed by then.
   */
  stopped: undefined as { at: number; sale: SaleToComplete; isForGoods: boolean; isTypedOn?: boolean } | undefined,
  /** The press that has waited, while its sale begins. */
  press: undefined as Press | undefined,
  /** The sale of which the cashier was told that more is paid than it comes to. */
  overpaid: "",
};

/** The sale that had stopped is another one by now. */
const saveNow = (work: () => Promise<boolean>) =>
  saveAlone(() => {
    run.stopped = undefined;
    return work();
  });

/** Completes the sale, and keeps what is scanned meanwhile for the next one. */
export function useCheckout(inputs: Inputs): Checkout {
  const { permissions, saleNow, seller, exchanging, clearSale, showReceipt } = inputs;
  const draft = useSaleNow();
  const [isComplete, setComplete] = useState(false);
  const [dateQuestion, askDate] = useState<DateQuestion | null>(null);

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
  const saleAt = ({ searchedFor, addingCustomer }: Press) => ({ ...saleNow(), searchedFor, addingCustomer });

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

  const lostTerms = () => [...droppedNames(draft), ...lostPayments(draft)];

  /** Says once what the bill lacks. */
  const askWithout = (): Question => {
    const missing = [lostTerms().join(", "), ...refusedNames(draft)].filter(Boolean).join(". ");
    draft.set("dropped", (dropped) => dropped && { ...dropped, isAsked: true });
    draft.set("refused", (all) => all.map((each) => ({ ...each, isAsked: true })));
    return new Question(`Not on this bill: ${missing}. Press Complete Sale again to sell without.`);
  };

  /** What has to be clear before anything else is looked at. */
  const askFirst = (sale: SaleToComplete) => {
    if (isHeldByShopServer(sale, seller)) {
      throw new Refusal("Refresh or recover customer accounts before credit checkout.");
    }
    const hidden = permissions.canSplitPayment ? typedUnderSplit(sale) : [];
    if (hidden.length > 0) {
      draft.set("showSplit", true);
      throw new Question(`${hidden.join(", ")} was typed under "Split". Check it, and press Complete Sale again.`);
    }
    forgetSettled(draft);
    if (lostTerms().length > 0 && !draft.get("dropped")?.isAsked) throw askWithout();
    const extra = seller.shop ? 0 : paidBeyondBill(sale);
    if (extra <= 0 || run.overpaid === saleAsText(sale)) return;
    run.overpaid = saleAsText(sale);
    throw new Question(`Paid now is ${rupees(extra)} more than the bill. Give it back, or receive it as a payment.`);
  };

  /**
   * Where the shop keeps its customers' accounts, a bill on credit can be under way for long. Whoever has gone on meanwhile
   * finds one that isn't saved on hold: on the screen, it would be the next customer's. Answers whether it is there.
   */
  const leaveOnHold = async (sale: SaleToComplete, error: unknown): Promise<boolean> => {
    if (!isOnAccount(sale, seller)) return false;
    // What was typed since a press that has waited is put back into the search once the press has ended.
    await Promise.resolve();
    if (!hasGoneOn(sale)) return false;
    const { bill, from } = sale.asHeld();
    // Whoever has sold it doesn't get it back by herself: it would come into the next customer's cart.
    const { leftBy: _, ...order } = bill;
    try {
      await performEvent(holdOrder, { bill: order, from });
    } catch {
      return false;
    }
    // Another press would sell what the next customer has so far.
    const where = error instanceof Question ? "on hold: take it up first" : "on hold";
    const why = desktopMessage(error, "");
    showToast.warning(`The sale to ${sale.account?.name} was not saved. It is ${where}. ${why}`.trim(), READ_MS);
    return true;
  };

  /** Answers whether the bill is off the screen. */
  const complete = async (press = pressNow(), isUnread = false): Promise<boolean> => {
    const news = renewSale(draft);
    const sale: SaleToComplete = saleAt(press);
    if (!news && sale.cart.length === 0) return false;
    if (isOnAccount(sale, seller)) {
      // As it is noted now: whoever is chosen from here on can be the next customer.
      const noted = sale.asHeld();
      sale.asHeld = () => noted;
    }
    const putSearchBack = takeSearch(draft);
    const goods = refusedNames(draft);
    let isNamed = isUnread;
    const lastQuestion = () => {
      if (goods.length === 0 || draft.get("refused").every(({ isAsked }) => isAsked)) return;
      const question = askWithout();
      isNamed = hasGoneOn(sale);
      if (isNamed) return;
      run.stopped = { at: performance.now(), sale, isForGoods: true };
      throw question;
    };
    let order: TimedSale;
    try {
      if (news) throw new Question(news);
      askFirst(sale);
      order = await completeSale(sale, seller, { lastQuestion, hasGoneOn: () => hasGoneOn(sale) });
    } catch (error) {
      // What may be sold can't be sold again: whatever comes from now on is the next sale.
      const isGone = isUnderWay(error) || (await leaveOnHold(sale, error));
      if (isGone) clearSale(sale, hasNextCome());
      else putSearchBack();
      if (isUnderWay(error) || !isGone) say(error);
      // It may have been used elsewhere meanwhile.
      if (sale.exchange) exchanging.refresh();
      return isGone;
    }
    run.overpaid = "";
    if (isNamed) showToast.warning(`Bill ${order.id} was sold without ${goods.join(". ")}.`, READ_MS);
    await finish(order, sale, press);
    return true;
  };

  /** Says why the sale has stopped. */
  const say = (error: unknown) => {
    if (error instanceof DateQuestion) askDate(error);
    else if (error instanceof Question) showToast.question(error.message, error.tone);
    else showRefusal(error, "Sale could not be saved.");
    if (error instanceof PrescriptionMissing) focusPatient();
  };

  const answerDate = async (asked: DateQuestion, isRight: boolean) => {
    try {
      await answerDateQuestion(asked, isRight);
    } catch (error) {
      showFailure(error, "The answer could not be saved. Try again.");
      return false;
    }
    if (!isRight) showToast.warning(wrongDateText(asked.otherwise), READ_MS);
    return complete();
  };

  const whenSaved = (press: () => void) => {
    if (!isBusy()) return press();
    // What stands in the search goes with this bill, and what is typed from now on is the next customer's.
    takeSearch(draft);
    const pressed = pressNow();
    const work = () => {
      run.press = pressed;
      besideSearch(draft, press);
      run.press = undefined;
    };
    waitForTurn({ work, isPress: true });
  };

  return {
    isComplete,
    dateQuestion,
    closeDateQuestion: () => askDate(null),
    answerDate(isRight) {
      askDate(null);
      startAtOnce();
      if (dateQuestion) void saveNow(() => answerDate(dateQuestion, isRight));
    },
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
      else if (hasNextCome()) waitForTurn({ work: change, isPress: true });
      else isFixed();
    },
    serveNext(isArticle = false) {
      const { stopped } = run;
      if (!stopped) return;
      const sale = saleNow();
      // Also while the name is being typed.
      if (isClaimed(stopped.sale, sale)) return isArticle ? sayNotSaved() : undefined;
      const isUnread = stopped.isForGoods && performance.now() - stopped.at < (isArticle ? FETCHED_MS : UNREAD_MS);
      if (!isUnread && !isArticle) return;
      run.stopped = undefined;
      // It was cleared or put on hold, or somebody has looked at it and changed it.
      if (sale.cart.length === 0 || (isArticle && asChosen(sale) !== asChosen(stopped.sale))) return;
      if (!isUnread) return sayNotSaved();
      startAtOnce();
      void saveNow(() => complete(undefined, true));
    },
    sayClaimed() {
      if (!run.stopped) return;
      const { sale, isTypedOn } = run.stopped;
      const now = saleNow();
      if (isClaimed(sale, now) || (isTypedOn && asChosen(sale) === asChosen(now))) sayNotSaved();
    },
    saveAlone: saveNow,
    async handleCheckout() {
      const waited = run.press;
      const press = waited ?? pressNow();
      if (!permissions.canCompleteSale || isLocked()) return;
      // A second press for the bill that was saved finds an empty cart: it must not hold up the next one.
      if (saleNow().cart.length === 0) return sayNothingSold(draft);
      await saveNow(async () => {
        const isDone = await complete(press);
        const isTypedOn = waited !== undefined && draft.get("cartSearch") !== "";
        if (!isDone) run.stopped ??= { at: performance.now(), sale: saleAt(press), isForGoods: false, isTypedOn };
        return isDone;
      });
    },
  };
}

function isFixed(): boolean {
  if (isSaleSaving()) showToast.info("The last bill is being saved, and can't be changed any more.", "being saved");
  return isBusy();
}

function sayNotSaved(): void {
  run.stopped = undefined;
  showToast.warning(NOT_SAVED, READ_MS);
}

/** All that a customer wanted was refused. Else it would be missing on the next one's bill. */
function sayNothingSold(draft: SaleNow): void {
  const goods = refusedNames(draft);
  if (goods.length === 0) return;
  draft.set("refused", []);
  showToast.warning(`Nothing was sold: ${goods.join(". ")}.`, READ_MS);
}

/** While the outcome of a change is unknown, another sale could sell the same credit or stock twice. */
function isHeldByShopServer({ account }: SaleToComplete, { shop }: Seller): boolean {
  if (!shop) return false;
  const isPending = shop.pending?.kind === "credit" || shop.pending?.kind === "billEdit";
  return isPending || (account?.credit === true && shop.blocked);
}
