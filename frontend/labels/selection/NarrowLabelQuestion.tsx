/*
 * Asks whether a job should go on wider labels and reports the decision through answer. It neither
 * prints nor closes itself, so its owner has to do both.
 */
import { Printer, TriangleAlert } from "lucide-react";
import { useRef } from "react";
import { Button, ConfirmationCard } from "../../kit";
import { sizeText } from "../designs/designTexts";
import type { NarrowLabel } from "../jobs/narrowLabel";

/**
 * Cancel and the closing of the card both answer false; only the print button answers true.
 */
interface Props {
  narrow: NarrowLabel;
  answer(isAccepted: boolean): void;
}

/** Offers labels that are wide enough for the longest barcode of a job. */
export function NarrowLabelQuestion({ narrow: { message, fitting }, answer }: Props) {
  // Shared by the card and the print button, so focusRef points at printing and not at Cancel.
  const print = useRef<HTMLButtonElement>(null);
  return (
    <ConfirmationCard
      title="These labels are too narrow"
      description={[message, fitting && `Put a roll of ${sizeText(fitting)} labels into the printer first.`]
        .filter(Boolean)
        .join(" ")}
      icon={TriangleAlert}
      focusRef={print}
      onCancel={() => answer(false)}
      actions={
        <>
          <Button onClick={() => answer(false)}>Cancel</Button>
          <Button ref={print} variant="main" icon={Printer} onClick={() => answer(true)}>
            {`Print on ${fitting && sizeText(fitting)}`}
          </Button>
        </>
      }
    />
  );
}
