/*
 * Turns scans and typed codes into a list of goods coming back without a bill, and saves that list
 * as one return. A code goes through `enter` to `add`; goods with a serial number then pass
 * through `takeUnit`, which looks for their bill before anything is listed. The lines live twice,
 * as state for drawing and in a ref for code that resumes after an await. `askRefund` or
 * `askExchange` has to come before `save`, because `save` reads from `asking` whether the return
 * is an exchange.
 */
import { useMemo, useRef, useState } from "react";
import type { ExchangeCredit } from "../../../../shared/events/exchange";
import { receiptlessValue, returnWithoutReceipt } from "../../../../shared/events/receiptlessReturn";
import { newReturnId } from "../../../../shared/returns/restock";
import { type CatalogueItem, codeMeaning, isUnitUnsaid, LOOK_AT_DATE, scanItsNumber } from "../../../catalogue";
import { hasSaleLines, useDrafts } from "../../../core/posDrafts";
import { getReceiptTemplateId, getScaleBarcode } from "../../../core/settings";
import { showFailure } from "../../../core/showFailure";
import { showToast } from "../../../core/showToast";
import { performEvent } from "../../../core/store/performEvent";
import { formatMoney } from "../../../core/text/rupees";
import { useAction } from "../../../kit";
import { printSavedReturn } from "../printSavedReturn";
import { REASONS, reasonText } from "../ReturnReasonSelect";
import { usePrintRights } from "../usePrintRights";
import { asReceiptless, type ScannedLine, suggestedItems, withItem } from "./receiptlessLines";
import { findSoldUnit, type SoldUnit } from "./soldUnit";

export interface ReceiptlessInputs {
  products: readonly CatalogueItem[];
  userName: string;
  /** Asked before anything is taken back; a refusal has said why. */
  allowReturn?(): boolean;
  onDone(): void;
  /** Goes on with the bill of a phone or the like: what is still owed for it comes off the refund. */
  onBillFound(sold: SoldUnit): void;
  /** Gets the credit of a saved exchange; without it there are none. */
  onExchange?(credit: ExchangeCredit): void;
}

/** Goods that come back without a bill, from the first scan to the saved return. */
export function useReceiptlessReturn(inputs: ReceiptlessInputs) {
  const { products, userName, allowReturn, onDone, onBillFound, onExchange } = inputs;
  const sale = useDrafts("usedExchange");
  const [lines, drawLines] = useState<readonly ScannedLine[]>([]);
  /** As they are by now, for what has to wait for the store. */
  const listed = useRef(lines);
  // The ref changes at once and the state only with the next render. Two scans in quick succession
  // therefore build on each other, where a change based on the drawn `lines` could lose the first.
  const setLines = (change: (all: readonly ScannedLine[]) => readonly ScannedLine[]) => {
    listed.current = change(listed.current);
    drawLines(listed.current);
  };
  const [text, setText] = useState("");
  const [category, setCategory] = useState<string>(REASONS[0]);
  const [note, setNote] = useState("");
  const [asking, setAsking] = useState<"refund" | "exchange">();
  const { busy, run } = useAction("The return could not be saved.", showToast.error);
  const { canPrintOrders } = usePrintRights();
  // Made once per mount, so pressing save again after a failure sends the same id and not a second
  // return.
  const [id] = useState(newReturnId);

  const suggestions = useMemo(() => suggestedItems(products, text), [products, text]);
  // A line at 0 blocks saving. That is how goods still to be measured hold up the return until
  // `setQuantity` gives them an amount.
  const canSave = lines.length > 0 && lines.every(({ quantity }) => quantity > 0);
  const reason = reasonText(category, note);
  const ask = (question: typeof asking) => {
    if (canSave && (allowReturn?.() ?? true)) setAsking(question);
  };

  const add = (item: CatalogueItem, weighed?: number) => {
    setText("");
    // A unit with its own number is not listed yet: if a bill for it turns up, it belongs to that
    // bill.
    if (item.serial) void takeUnit(item.serial, item);
    else setLines((all) => withItem(all, item, weighed));
  };

  /** Takes a unit back with its bill, as long as it has one. */
  const takeUnit = async (serial: string, item?: CatalogueItem) => {
    try {
      const sold = await findSoldUnit(serial);
      if (sold) {
        setText("");
        showToast.info(`${sold.line.name} was sold on ${sold.bill.id}. Take it back with that bill.`);
        // Read from the ref, since goods may have been listed while the bill was being looked up.
        // If there are any, only the message appears: the unit is not added, and the list is not
        // left for the bill.
        if (listed.current.length === 0) onBillFound(sold);
      } else if (item) setLines((all) => withItem(all, item));
      else showToast.error("No product has this barcode. Type part of the name to pick it from the list.");
    } catch (failure) {
      showFailure(failure, "The bill could not be read. Try again.");
    }
  };

  return {
    lines,
    text,
    setText,
    suggestions,
    category,
    setCategory,
    note,
    setNote,
    reason,
    total: receiptlessValue(lines),
    canSave,
    asking,
    busy,
    askRefund: () => ask("refund"),
    askExchange: onExchange && (() => ask("exchange")),
    stopAsking: () => setAsking(undefined),
    add: (item: CatalogueItem) => add(item),

    /** Takes a scanned or typed code, else what is suggested for it. */
    enter(typed: string, suggested?: CatalogueItem) {
      const meaning = codeMeaning(products, typed, "takeBack", getScaleBarcode());
      if (meaning) {
        const [item] = meaning.batches;
        const isSold = meaning.units?.some(({ stock }) => stock <= 0);
        // Returns before `add`, so a code that does not settle which unit came back lists nothing.
        // The number of the unit itself has to be scanned instead.
        if (isSold || (meaning.units && item.serial)) return showToast.info(scanItsNumber(item.name));
        const isToBeMeasured = isUnitUnsaid(meaning);
        // The 0 is passed on purpose, as a weight of nothing yet; leaving it out would count the
        // scan as an ordinary one.
        add(item, isToBeMeasured ? 0 : meaning.weighed);
        if (isToBeMeasured) showToast.info("Enter the measured return quantity for this item.");
        if (meaning.isDateOpen) showToast.info(LOOK_AT_DATE, LOOK_AT_DATE);
      } else if (suggested) add(suggested);
      else if (typed.trim()) void takeUnit(typed);
    },

    setQuantity(item: CatalogueItem, quantity: number) {
      setLines((all) => all.map((line) => (line.item.id === item.id ? { ...line, quantity } : line)));
    },

    remove(item: CatalogueItem) {
      setLines((all) => all.filter((line) => line.item.id !== item.id));
    },

    async save() {
      const exchanging = asking === "exchange";
      const request = { id, lines: lines.map(asReceiptless), reason, user: userName, exchanging };
      await run(async () => {
        // Closes the question on failure, with lines and reason kept for another try. The error is
        // thrown on so that the success message, the printing and `onDone` below are skipped.
        const saved = await performEvent(returnWithoutReceipt, request).catch((error) => {
          setAsking(undefined);
          throw error;
        });
        const amount = formatMoney(saved.amount);
        if (exchanging) {
          showToast.success(`Exchange credit ${amount} ${hasSaleLines(sale) ? "saved" : "added to the sale"}.`);
          onExchange?.(saved);
        } else {
          showToast.success(`Return saved. Give back ${amount}. Stock updated.`);
        }
        if (canPrintOrders) await printSavedReturn(saved.returnId, getReceiptTemplateId(), true);
        onDone();
      });
    },
  };
}

export type ReceiptlessWork = ReturnType<typeof useReceiptlessReturn>;
