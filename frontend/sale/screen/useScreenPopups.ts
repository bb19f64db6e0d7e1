import { useState } from "react";
import type { TimedSale } from "../../core/providers/orders";

/** What lies over the sale screen. All of it is closed when the screen opens. */
export function useScreenPopups() {
  const [receipt, setReceipt] = useState<TimedSale | null>(null);
  const [isReceiptOpen, setReceiptOpen] = useState(false);
  const [isHeldOpen, setHeldOpen] = useState(false);
  const [isSheetOpen, setSheetOpen] = useState(false);
  const [openReturn, setOpenReturn] = useState<"working" | "saved" | null>(null);
  const isTold = isReceiptOpen || openReturn === "saved";
  return {
    /** The last one that was shown, also after its dialog was closed. */
    receipt,
    isReceiptOpen,
    showReceipt(order: TimedSale, isOpen = true) {
      setReceipt(order);
      setReceiptOpen(isOpen);
    },
    closeReceipt: () => setReceiptOpen(false),
    isHeldOpen,
    setHeldOpen,
    isSheetOpen,
    setSheetOpen,
    openReturn,
    setOpenReturn,
    /** What is open only tells of the customer before. */
    isTold,
    /** Puts it away for the next one. */
    putAway() {
      setReceiptOpen(false);
      if (openReturn === "saved") setOpenReturn(null);
    },
  };
}
