import { type ReactNode, useEffect, useRef, useState } from "react";
import { useIsSaleBegun } from "../draft/saleDraft";
import { UndoToast } from "./UndoToast";

/** Whoever has pressed the wrong key while looking at the customer notices it late, and nobody else needs the place. */
const WHOLE_SALE_MS = 15_000;

interface Offer {
  /** What was taken off the sale. */
  name: string;
  /** Brings it back, and then ends the offer. */
  undo(): void;
  /** It ends with the first thing on the next sale, which can be another customer's. */
  isWholeSale?: boolean;
}

export interface Undo {
  /** Takes the place of the offer before. */
  offer(offer: Offer): void;
  dismiss(): void;
  toast: ReactNode;
}

/** Offers back, for a few seconds, what was taken off the sale last. */
export function useUndo(): Undo {
  const [offered, setOffered] = useState<(Offer & { count: number }) | null>(null);
  const offers = useRef(0);
  const dismiss = () => setOffered(null);

  const isOver = useIsSaleBegun() && offered?.isWholeSale === true;
  useEffect(() => {
    if (isOver) setOffered(null);
  }, [isOver]);

  return {
    offer(offer) {
      offers.current += 1;
      setOffered({ ...offer, count: offers.current });
    },
    dismiss,
    toast: offered && !isOver && (
      <UndoToast
        itemName={offered.name}
        toastKey={offered.count}
        duration={offered.isWholeSale ? WHOLE_SALE_MS : undefined}
        onDismiss={dismiss}
        onUndo={offered.undo}
      />
    ),
  };
}
