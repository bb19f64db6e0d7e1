/*
 * Takes the selected labels through one print job: it builds the label data, hands it to the
 * printing job with the shop's design, reports the outcome and removes the printed goods from the
 * selection. When the job asks whether a narrower design will do, the question is put into state
 * as `offer`, and the job waits until the screen answers it.
 */
import { useState } from "react";
import { useBizInfo } from "../../core/settings/useBizInfo";
import { showToast } from "../../core/showToast";
import { useStored } from "../../core/store/useStored";
import { howMany } from "../../core/text/format";
import { useAction, useFeatureGuard } from "../../kit";
import { getDefaultTemplate } from "../designs/storedLabels";
import { labelProduct } from "../drawing/labelProduct";
import type { NarrowLabel } from "../jobs/narrowLabel";
import { printMultipleProductLabels } from "../jobs/printLabels";
import { countLabels } from "./labelSelection";
import type { LabelSelection } from "./useLabelSelection";

interface Offer {
  narrow: NarrowLabel;
  /**
   * Settles the promise that `ask` waits on. Until it is called, the print job stays where it is.
   */
  answer(isAccepted: boolean): void;
}

/** Prints the selected labels in the shop's design. What went out leaves the selection. */
export function useLabelPrinting({ selection, remove }: LabelSelection) {
  const design = useStored(getDefaultTemplate);
  const { name: shop } = useBizInfo();
  const mayDo = useFeatureGuard("Print Labels");
  const { busy, run } = useAction("Could not print labels.", showToast.error);
  const [offer, setOffer] = useState<Offer>();

  const ask = async (narrow: NarrowLabel) => {
    // The promise's own resolver becomes `answer`, so the first answer counts and later ones
    // change nothing.
    const isAccepted = await new Promise<boolean>((answer) => setOffer({ narrow, answer }));
    // Takes the question off the screen, whether the answer was yes or no.
    setOffer(undefined);
    return isAccepted;
  };
  return {
    design,
    isPrinting: busy,
    /** The question whether another design will do. */
    offer,
    print(destination?: "a4-dialog") {
      if (busy || selection.length === 0 || !mayDo("print")) return;
      // The job works on the selection of the render in which printing began; goods added later
      // are neither printed nor removed by it.
      void run(async () => {
        const items = selection.map(({ product, qty }) => ({ product: labelProduct(product, shop), qty }));
        const outcome = await printMultipleProductLabels(design, items, shop, destination, ask);
        // With any other outcome the selection stays whole, so that the same labels can be printed
        // again.
        if (outcome !== "printed" && outcome !== "previewed") return;
        if (outcome === "printed") showToast.success(`${howMany(countLabels(selection), "label")} sent to the printer`);
        else showToast.info("Labels opened for printing");
        // What was chosen meanwhile is still to be printed.
        remove(selection.map(({ product }) => product));
      });
    },
  };
}

export type LabelPrinting = ReturnType<typeof useLabelPrinting>;
