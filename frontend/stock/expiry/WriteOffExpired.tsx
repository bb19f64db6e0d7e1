import { useState } from "react";
import type { CatalogueItem } from "../../catalogue";
import { showToast } from "../../core/showToast";
import { howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { Button, useAction, useFeatureGuard } from "../../kit";
import type { StockAdjustments } from "../rules/useStockAdjustment";
import { costValue, writeOff } from "./expiryRows";

interface Props {
  expired: readonly CatalogueItem[];
  stock: StockAdjustments;
}

/** Takes everything that has expired out of stock, once it was asked whether to. */
export function WriteOffExpired({ expired, stock }: Props) {
  const may = useFeatureGuard("Inventory");
  const { busy, run } = useAction("The expired stock could not be written off.", showToast.error);
  /** Undefined until it is asked for the first time. */
  const [isAsked, ask] = useState<boolean>();
  const batches = howMany(expired.length, "expired batch", "expired batches");

  if (!isAsked) {
    return (
      <Button variant="danger" autoFocus={isAsked === false} onClick={() => ask(true)}>
        Write off expired
      </Button>
    );
  }
  const save = async () => {
    if (!may("edit")) return;
    await run(async () => {
      await stock.adjust(expired.map(writeOff));
      showToast.success(`${batches} written off`);
    });
    ask(false);
  };
  return (
    <fieldset className="order-last flex basis-full items-center justify-end gap-2">
      <legend className="sr-only">Write off expired stock</legend>
      <span>{`Remove ${batches} (${rupees(costValue(expired))}) from stock?`}</span>
      <Button variant="danger" busy={busy} onClick={save}>
        Write off
      </Button>
      <Button autoFocus disabled={busy} onClick={() => ask(false)}>
        Cancel
      </Button>
    </fieldset>
  );
}
