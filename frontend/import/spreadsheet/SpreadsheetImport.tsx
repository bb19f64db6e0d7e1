/*
 * Shows the one step of the import that the wizard stands at, under a bar of all four. The wizard
 * holds the step and the choices, while the state of both kinds of import is kept here, so that it
 * outlives the change from step 3 to step 4. Steps 1 and 2 serve both kinds; after them isAllData
 * decides which pair is shown.
 */
import { useEffect, useRef } from "react";
import { AllDataKeys } from "../allData/AllDataKeys";
import { AllDataResults } from "../allData/AllDataResults";
import { useAllDataImport } from "../allData/useAllDataImport";
import { MappingStep } from "./MappingStep";
import { ModuleStep } from "./ModuleStep";
import { StepBar } from "./StepBar";
import { UploadStep } from "./UploadStep";
import type { ImportWizard } from "./useImportWizard";
import { useRowImport } from "./useRowImport";
import { ValidationStep } from "./ValidationStep";

/** Brings records from a spreadsheet in four steps. */
export function SpreadsheetImport({ wizard }: { wizard: ImportWizard }) {
  const { step, isAllData, pending } = wizard;
  // Both hooks run whichever kind is chosen, because React needs the same hooks in the same order
  // at each render.
  const rows = useRowImport(wizard);
  const allData = useAllDataImport(wizard);

  const frame = useRef<HTMLElement>(null);
  const shown = useRef(step);
  // The button that led here is gone: the keyboard goes on at the top of the new step.
  useEffect(() => {
    // On the first run the two are equal, so opening the page doesn't take the focus.
    if (shown.current === step) return;
    shown.current = step;
    // The section can be focused because of its tabIndex of -1; the scrolling is left to the next
    // line.
    frame.current?.focus({ preventScroll: true });
    frame.current?.scrollIntoView();
  }, [step]);

  return (
    <section ref={frame} tabIndex={-1} aria-label={`Step ${step} of 4`} className="grid gap-2.5 outline-none">
      <StepBar step={step} isAllData={isAllData} />
      {pending && (
        <p role="status" className="rounded-lg bg-soft px-3 py-2">
          {`Selected file: ${pending.name}. Choose the module below, then click Next to map its columns.`}
        </p>
      )}
      {step === 1 && <ModuleStep wizard={wizard} />}
      {step === 2 && <UploadStep wizard={wizard} />}
      {step === 3 && isAllData && <AllDataKeys wizard={wizard} allData={allData} />}
      {step === 4 && isAllData && <AllDataResults allData={allData} onAgain={wizard.reset} />}
      {step === 3 && !isAllData && <MappingStep wizard={wizard} rows={rows} />}
      {step === 4 && !isAllData && <ValidationStep wizard={wizard} rows={rows} />}
    </section>
  );
}
