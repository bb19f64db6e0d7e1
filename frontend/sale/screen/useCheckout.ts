import { useEffect, useState } from "react";
import { flushSync } from "react-dom";
import { isUnderWay } from "../../../shared/bridge/shopCommands";
import { paidNow } from "../../../shared/events/customerAccount";
import { wholeRupees } from "../../../shared/money/money";
import { SPLIT_TENDERS } from "../../../shared/sale/splitPayments";
import { TENDERS } from "../../../shared/sale/tenders";
import { answerDateQuestion, DateQuestion, wrongDateText } from "../../core/dateQuestion";
import type { TimedSale } from "../../core/providers/orders";
import { getPrinterSettings, requireFbrService } from "../../core/settings";
import { showFailure, showRefusal } from "../../core/showFailure";
import { READ_MS, showToast } from "../../core/showToast";
import { rupees } from "../../core/text/rupees";
import { openCashDrawerAfterSale, orSayUnprinted, printOrderReceipt } from "../../printing";
import type { Exchanging } from "../../returns";
import { Question } from "../checkout/checkSale";
import { completeSale, saleAsText, saleFigures } from "../checkout/completeSale";
import type { SaleToComplete, Seller } from "../checkout/saleToComplete";
import { PrescriptionMissing } from "../checkout/validateCheckoutCatalogue";
import { renewSale } from "../draft/renewSale";
import type { SalePermissions } from "../draft/SaleScreenContext";
import { besideSearch, type SaleNow, takeSearch, useSaleNow } from "../draft/saleDraft";
import { droppedNames, lostPayments } from "../held/droppedTerms";
import { focusPatient } from "../prescription/focusPatient";
import { forgetSettled, refusedNames } from "../scan/refusedGoods";
import { isPopupOpen } from "./openPopups";

/** A second press of the same button is no second sale. */
const PRESS_AGAIN_MS = 550;
const SHOW_COMPLETE_MS = 500;
/** Nobody has read a question sooner, */
const UNREAD_MS = 2_000;
/** nor read it and fetched something else for the customer. */
const FETCHED_MS = 4_000;

const NOT_SAVED = "The last bill isn't saved. What was scanned since is on it, too.";

interface Inputs {
  permissions: SalePermissions;
  /** The sale as it is at this moment. */
  saleNow(): SaleToComplete;
  seller: Seller;
  exchanging: Pick<Exchanging, "refresh">;
  clearSale(sold: SaleToComplete): void;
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
  whenFree(work: () => void): void;
  /** The same for a press of Complete Sale: it is dropped if the sale before isn't saved after all. */
  whenSaved(press: () => void): void;
  /**
   * Somebody types or scans on, or wants a held order. Where the sale has stopped for what it lacks a moment ago, and for
   * nothing else, nobody has looked, and these are the next customer's goods: it is sold as it is. That moment is longer
   * for another article that was scanned. One that comes later, or behind another stop, is said to be on the same bill.
   */
  serveNext(isArticle?: boolean): void;
  /** Saves something else that is in the cart, in place of a sale. Its work answers whether it was saved. */
  saveAlone(work: () => Promise<boolean>): Promise<void>;
}

/** One for the whole window: the screen may be left and opened again while a sale is being saved. */
const run = {
  /** Nothing of the sale may change: a bill is being saved, or a held order comes into the cart. */
  isSaving: false,
  isComing: false,
  /** By a clock that nobody sets: with the PC's own, one that was set back would stop all sales until it has caught up. */
  mayStartAt: 0,
  waiting: [] as { work(): void; isPress?: true }[],
  /** When a sale has stopped, what it was then, and whether for nothing but what it lacks. */
  stopped: undefined as { at: number; sale: string; isForGoods: boolean } | undefined,
  /** The sale of which the cashier was told that more is paid than it comes to. */
  overpaid: "",
};

/** A bill is being saved. What comes into the cart has yet to be compared with the shop of today. */
export const isSaleSaving = () => run.isSaving && !run.isComing;

const isLocked = () => run.isSaving || performance.now() < run.mayStartAt;

/** Runs the work at once, or after the sale that is being saved: then it is the next customer's. */
export function whenFree(work: () => void): void {
  if (run.isSaving) run.waiting.push({ work });
  else work();
}

/**
 * Brings a sale into the cart once it is free. What is scanned and pressed meanwhile waits for its goods; where they don't
 * come, a press of Complete Sale would sell the rest alone.
 */
export function bringIn(work: () => Promise<boolean>): void {
  whenFree(async () => {
    const coming = work();
    run.isSaving = true;
    run.isComing = true;
    let isThere = false;
    try {
      isThere = await coming;
    } finally {
      run.isSaving = false;
      run.isComing = false;
      if (!isThere) dropPresses();
      letIn();
    }
  });
}

async function saveAlone(work: () => Promise<boolean>): Promise<void> {
  if (isLocked()) return;
  run.isSaving = true;
  run.stopped = undefined;
  showToast.answered();
  let isSaved = false;
  try {
    isSaved = await work();
  } finally {
    run.isSaving = false;
    // After a saved bill the cart is empty: what a press finds there by now is the next customer's.
    run.mayStartAt = isSaved ? 0 : performance.now() + PRESS_AGAIN_MS;
    // A press would sell the goods of two customers as one, or answer a question unread.
    if (!isSaved) dropPresses();
    if (!isSaved && hasNextCome()) showToast.warning(NOT_SAVED, READ_MS);
    letIn();
  }
}

/** Whether somebody has gone on since Complete Sale was pressed. */
const hasNextCome = () => run.waiting.some(({ isPress }) => !isPress);

function dropPresses(): void {
  run.waiting = run.waiting.filter(({ isPress }) => !isPress);
}

/** Does what has waited, in its order, until the next bill is being saved. */
function letIn(): void {
  while (!run.isSaving && run.waiting.length > 0) {
    // The screen is to know what the one before has done.
    flushSync(() => undefined);
    run.waiting.shift()?.work();
  }
}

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

  const finish = async (order: TimedSale, sold: SaleToComplete) => {
    // The bill is saved: whatever fails from here on must not leave it in the cart.
    await requireFbrService().catch((error) => showFailure(error, "The invoice could not be queued for FBR."));
    void openCashDrawerAfterSale(order);
    // Who has gone on meanwhile serves the next customer: a receipt over it would take the keys.
    showReceipt(order, !hasNextCome() && !isPopupOpen());
    setComplete(true);
    // The one that this sale has used is no more; another return may have left a new one meanwhile.
    exchanging.refresh();
    clearSale(sold);
    // After the screen is drawn: the page for the printer takes longer than the bill on it.
    const prints = permissions.canPrintReceipt && getPrinterSettings().autoPrint;
    if (prints) setTimeout(() => orSayUnprinted(printOrderReceipt(order, undefined, true)));
  };

  /** Stops the sale until the same press comes again. */
  const stop = (question: string) => {
    showToast.question(question);
    return false;
  };

  /** Answers whether the bill is off the screen. */
  const complete = async (isUnread = false): Promise<boolean> => {
    const news = renewSale(draft);
    if (news) return stop(news);
    const sale = saleNow();
    if (sale.cart.length === 0) return false;
    const hidden = permissions.canSplitPayment ? typedUnderSplit(sale) : [];
    if (hidden.length > 0) {
      draft.set("showSplit", true);
      return stop(`${hidden.join(", ")} was typed under "Split". Check it, and press Complete Sale again.`);
    }
    forgetSettled(draft);
    const terms = [...droppedNames(draft), ...lostPayments(draft)];
    const goods = refusedNames(draft);
    /** Says once what the bill lacks. */
    const askWithout = (): string => {
      draft.set("dropped", (dropped) => dropped && { ...dropped, isAsked: true });
      draft.set("refused", (all) => all.map((each) => ({ ...each, isAsked: true })));
      const missing = [terms.join(", "), ...goods].filter(Boolean).join(". ");
      return `Not on this bill: ${missing}. Press Complete Sale again to sell without.`;
    };
    if (terms.length > 0 && !draft.get("dropped")?.isAsked) return stop(askWithout());
    const extra = seller.shop ? 0 : paidBeyondBill(sale);
    if (extra > 0 && run.overpaid !== saleAsText(sale)) {
      run.overpaid = saleAsText(sale);
      return stop(`Paid now is ${rupees(extra)} more than the bill. Give it back, or receive it as a payment.`);
    }
    let isNamed = isUnread;
    const askForGoods = () => {
      if (goods.length === 0 || draft.get("refused").every(({ isAsked }) => isAsked)) return;
      const question = askWithout();
      isNamed = hasNextCome();
      if (isNamed) return;
      run.stopped = { at: performance.now(), sale: asChosen(sale), isForGoods: true };
      throw new Question(question, "warning");
    };
    const putSearchBack = takeSearch(draft);
    let order: TimedSale;
    try {
      order = await completeSale(sale, seller, askForGoods);
    } catch (error) {
      if (error instanceof DateQuestion) askDate(error);
      else if (error instanceof Question) showToast.question(error.message, error.tone);
      else showRefusal(error, "Sale could not be saved.");
      if (error instanceof PrescriptionMissing) focusPatient();
      // What may be sold can't be sold again: whatever comes from now on is the next sale.
      if (isUnderWay(error)) clearSale(sale);
      else putSearchBack();
      // It may have been used elsewhere meanwhile.
      if (sale.exchange) exchanging.refresh();
      return isUnderWay(error);
    }
    run.overpaid = "";
    if (isNamed) showToast.warning(`Bill ${order.id} was sold without ${goods.join(". ")}.`, READ_MS);
    await finish(order, sale);
    return true;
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

  return {
    isComplete,
    dateQuestion,
    closeDateQuestion: () => askDate(null),
    answerDate(isRight) {
      askDate(null);
      // However quick, this is no second press of Complete Sale.
      run.mayStartAt = 0;
      if (dateQuestion) void saveAlone(() => answerDate(dateQuestion, isRight));
    },
    isSaving: () => run.isSaving,
    whenFree,
    whenSaved(press) {
      if (!run.isSaving) return press();
      // What stands in the search goes with this bill, and what is typed from now on is the next customer's.
      takeSearch(draft);
      run.waiting.push({ work: () => besideSearch(draft, press), isPress: true });
    },
    serveNext(isArticle = false) {
      const { stopped } = run;
      if (!stopped) return;
      const isUnread = stopped.isForGoods && performance.now() - stopped.at < (isArticle ? FETCHED_MS : UNREAD_MS);
      if (!isUnread && !isArticle) return;
      run.stopped = undefined;
      const sale = saleNow();
      // It was cleared or put on hold, or somebody has looked at it and changed it.
      if (sale.cart.length === 0 || (isArticle && asChosen(sale) !== stopped.sale)) return;
      if (!isUnread) return showToast.warning(NOT_SAVED, READ_MS);
      run.mayStartAt = 0;
      void saveAlone(() => complete(true));
    },
    saveAlone,
    async handleCheckout() {
      const sale = saleNow();
      if (!permissions.canCompleteSale || isLocked()) return;
      // A second press for the bill that was saved finds an empty cart: it must not hold up the next one.
      if (sale.cart.length === 0) return sayNothingSold(draft);
      if (isHeldByShopServer(sale, seller)) {
        return showToast.error("Refresh or recover customer accounts before credit checkout.");
      }
      await saveAlone(async () => {
        const isDone = await complete();
        if (!isDone) run.stopped ??= { at: performance.now(), sale: asChosen(saleNow()), isForGoods: false };
        return isDone;
      });
    },
  };
}

/** All that a customer wanted was refused. Else it would be missing on the next one's bill. */
function sayNothingSold(draft: SaleNow): void {
  const goods = refusedNames(draft);
  if (goods.length === 0) return;
  draft.set("refused", []);
  showToast.warning(`Nothing was sold: ${goods.join(". ")}.`, READ_MS);
}

/** What the cashier can change of a sale. On its way to the shop server it gets a place among the held orders besides. */
const asChosen = ({ fromHold: _, ...sale }: SaleToComplete): string => saleAsText(sale);

/** While the outcome of a change is unknown, another sale could sell the same credit or stock twice. */
function isHeldByShopServer({ account }: SaleToComplete, { shop }: Seller): boolean {
  if (!shop) return false;
  const isPending = shop.pending?.kind === "credit" || shop.pending?.kind === "billEdit";
  return isPending || (account?.credit === true && shop.blocked);
}

/** What was typed of other ways to pay while their block is closed: it would be sold as cash. */
function typedUnderSplit({ showSplit, splitAmounts, kissanCard }: SaleToComplete): string[] {
  // A Kissan Card pays the whole bill.
  if (showSplit || kissanCard) return [];
  return SPLIT_TENDERS.filter((tender) => Number(splitAmounts[tender] ?? "") !== 0).map(
    (tender) => `${TENDERS[tender].name} ${splitAmounts[tender]}`,
  );
}

/** What was typed as paid now and is booked nowhere: the change of a note, or money for what is owed from before. */
function paidBeyondBill(sale: SaleToComplete): number {
  const { account, showSplit } = sale;
  // An advance as high as the bill is refused.
  if (!account?.credit || account.installment) return 0;
  const { due, splitRemainder } = saleFigures(sale);
  return wholeRupees(Number(account.paid)) - paidNow(account, Math.max(0, showSplit ? splitRemainder : due));
}
