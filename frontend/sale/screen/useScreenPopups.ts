import { useState } from "react";
import type { TimedSale } from "../../core/providers/orders";

/** What lies over the sale screen. All of it is closed when the screen opens. */
export function useScreenPopups() {
  const [receipt, setReceipt] = useState<TimedSale | null>(null);
  const [isReceiptOpen, setReceiptOpen] = useState(false);
  const [isHeldOpen, setHeldOpen] = useState(false);
  const [isSheetOpen, setSheetOpen] = useState(false);
  const [isReturnOpen, setReturnOpen] = useState(false);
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
    isReturnOpen,
    setReturnOpen,
  };
}
