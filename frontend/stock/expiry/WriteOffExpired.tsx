/*
 * Shows a button that, once pressed, is replaced by a question naming the number of expired
 * batches and their cost. Agreeing sends one stock change that covers them all. The asking state
 * has three values, because the button must know whether it is standing there for the first time
 * or has come back after the question.
 */
import { useEffect, useState } from "react";
import { changeStock } from "../../../shared/events/stockChange";
import { costValue } from "../../../shared/money/costValue";
import type { CatalogueItem } from "../../catalogue";
import { useAuth } from "../../core/auth";
import type { Shop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { Button, useAction, useFeatureGuard, useFocusReturn } from "../../kit";
import { writeOff } from "./expiryRows";

interface Props {
  expired: readonly CatalogueItem[];
  stock: Shop;
}

/** Takes everything that has expired out of stock, once it was asked whether to. */
export function WriteOffExpired({ expired, stock }: Props) {
  /** Undefined until it is asked for the first time. */
  const [isAsked, ask] = useState<boolean>();
  if (isAsked) return <Question expired={expired} stock={stock} onClose={() => ask(false)} />;
  // The button is mounted anew when the question closes and then takes the focus. On first showing
  // the state is undefined, so it leaves the focus where the user has it.
  return (
    <Button variant="danger" autoFocus={isAsked === false} onClick={() => ask(true)}>
      Write off expired
    </Button>
  );
}

function Question({ expired, stock, onClose }: Props & { onClose(): void }) {
  const may = useFeatureGuard("Inventory");
  const user = useAuth().user?.name || "Unknown";
  const { busy, run } = useAction("The expired stock could not be written off.", showToast.error);
  // Belongs to one showing of the question: saving again while it stands repeats the same id,
  // asking anew makes another.
  const [id] = useState(() => crypto.randomUUID());
  // Once nothing expired is left, the button that has asked is gone as well.
  const returnFocus = useFocusReturn();
  useEffect(() => () => returnFocus(), [returnFocus]);
  // A running save keeps the text of the render it was started from, so the message names the
  // count that was agreed to, even if the list has emptied meanwhile.
  const batches = howMany(expired.length, "expired batch", "expired batches");

  const save = async () => {
    if (!may("edit")) return;
    await run(async () => {
      // Each batch goes with the stock that was shown: 12 in stock becomes an expected stock of 12
      // and a delta of -12.
      await stock.perform(changeStock, { id, adjustments: expired.map(writeOff), user });
      showToast.success(`${batches} written off`);
    });
    onClose();
  };
  return (
    <fieldset className="order-last flex basis-full items-center justify-end gap-2">
      <legend className="sr-only">Write off expired stock</legend>
      <span>{`Remove ${batches} (${rupees(costValue(expired))}) from stock?`}</span>
      <Button variant="danger" busy={busy} onClick={save}>
        Write off
      </Button>
      <Button autoFocus disabled={busy} onClick={onClose}>
        Cancel
      </Button>
    </fieldset>
  );
}
