/*
 * Draws the steps in a row, ticks those that are done and marks the current one for screen readers
 * too; the kind of import picks the labels.
 */
import { Check } from "lucide-react";
import { Fragment } from "react";
import { classes } from "../../kit";
import type { Step } from "./useImportWizard";

/**
 * The place in the list plus one is the step number. Labels are React keys as well, so one list
 * can't repeat a label.
 */
const ROW_STEPS = ["Module", "Upload", "Mapping", "Validate"];
const ALL_DATA_STEPS = ["Module", "Upload", "Validate", "Import"];

/** How far the import is. */
export function StepBar({ step, isAllData }: { step: Step; isAllData: boolean }) {
  return (
    <ol aria-label="Steps of the import" className="card import-steps">
      {(isAllData ? ALL_DATA_STEPS : ROW_STEPS).map((label, index) => {
        // At step 3 the first two labels are done, the third is current, and the line before the
        // fourth isn't coloured yet.
        const isDone = index + 1 < step;
        return (
          <Fragment key={label}>
            {index > 0 && <li aria-hidden className={classes("h-0.5 flex-1", index < step ? "bg-good" : "bg-line")} />}
            <li
              aria-current={index + 1 === step ? "step" : undefined}
              data-done={isDone || undefined}
              className="import-step"
            >
              <span className="import-step-number">
                {isDone ? <Check size={14} strokeWidth={3} aria-hidden /> : index + 1}
              </span>
              {label}
              {isDone && <span className="sr-only"> – done</span>}
            </li>
          </Fragment>
        );
      })}
    </ol>
  );
}
