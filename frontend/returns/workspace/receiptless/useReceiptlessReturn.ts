import { useMemo, useState } from "react";
import type { ExchangeCredit } from "../../../../shared/events/exchange";
import { receiptlessValue, returnWithoutReceipt } from "../../../../shared/events/receiptlessReturn";
import { newReturnId } from "../../../../shared/returns/restock";
import { type CatalogueItem, codeMeaning, LOOK_AT_DATE } from "../../../catalogue";
import { getReceiptTemplateId, getScaleBarcode } from "../../../core/settings";
import { showToast } from "../../../core/showToast";
import { performEvent } from "../../../core/store/performEvent";
import { formatMoney } from "../../../core/text/rupees";
import { useAction } from "../../../kit";
import { printSavedReturn } from "../printSavedReturn";
import { REASONS, reasonText } from "../ReturnReasonSelect";
import { usePrintRights } from "../usePrintRights";
import { asReceiptless, type ScannedLine, suggestedItems, withItem } from "./receiptlessLines";

export interface ReceiptlessInputs {
  products: readonly CatalogueItem[];
  userName: string;
  /** Asked before anything is taken back; a refusal has said why. */
  allowReturn?(): boolean;
  onDone(): void;
  /** Gets the credit of a saved exchange; without it there are none. */
  onExchange?(credit: ExchangeCredit): void;
}

/** Goods that come back without a bill, from the first scan to the saved return. */
export function useReceiptlessReturn({ products, userName, allowReturn, onDone, onExchange }: ReceiptlessInputs) {
  const [lines, setLines] = useState<readonly ScannedLine[]>([]);
  const [text, setText] = useState("");
  const [category, setCategory] = useState<string>(REASONS[0]);
  const [note, setNote] = useState("");
  const [asking, setAsking] = useState<"refund" | "exchange">();
  const { busy, run } = useAction("The return could not be saved.", showToast.error);
  const { canPrintOrders } = usePrintRights();
  const [id] = useState(newReturnId);

  const suggestions = useMemo(() => suggestedItems(products, text), [products, text]);
  const canSave = lines.length > 0 && lines.every(({ quantity }) => quantity > 0);
  const reason = reasonText(category, note);
  const ask = (question: typeof asking) => {
    if (canSave && (allowReturn?.() ?? true)) setAsking(question);
  };

  const add = (item: CatalogueItem, weighed?: number) => {
    setLines((all) => withItem(all, item, weighed));
    setText("");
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
        add(meaning.batches[0], meaning.weighed);
        if (meaning.isDateOpen) showToast.info(LOOK_AT_DATE, LOOK_AT_DATE);
      } else if (suggested) add(suggested);
      else if (typed.trim()) {
        showToast.error("No product has this barcode. Type part of the name to pick it from the list.");
      }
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
        const saved = await performEvent(returnWithoutReceipt, request).catch((error) => {
          setAsking(undefined);
          throw error;
        });
        const amount = formatMoney(saved.amount);
        if (exchanging) {
          onExchange?.(saved);
          showToast.success(`Exchange credit ${amount} added to the sale.`);
        } else {
          showToast.success(`Return saved. Give back ${amount}. Stock updated.`);
        }
        if (canPrintOrders) await printSavedReturn(saved.returnId, getReceiptTemplateId());
        onDone();
      });
    },
  };
}

export type ReceiptlessWork = ReturnType<typeof useReceiptlessReturn>;
