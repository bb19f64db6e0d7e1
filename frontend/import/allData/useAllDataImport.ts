/*
 * Holds the mode and the results of an import of a whole backup, and runs it. `importAll` checks
 * the right to create and then runs `importKnown` as an action, which supplies the busy state and
 * reports a failure. On success the results are stored before the wizard moves to the step that
 * shows them.
 */
import { useState } from "react";
import type { AllDataMode, AllDataResult } from "../../../shared/backup/allDataImport";
import { isForAdministrator, staffRights } from "../../../shared/records/storageKeys";
import { Refusal } from "../../../shared/refusal";
import { importAllData, startAnew } from "../../backup";
import { useAuth } from "../../core/auth";
import { showToast } from "../../core/showToast";
import { howMany } from "../../core/text/format";
import { useAction, useFeatureGuard } from "../../kit";
import type { ImportWizard } from "../spreadsheet/useImportWizard";

/** Takes over the keys of a whole backup. */
export function useAllDataImport({ file, goTo }: ImportWizard) {
  const { user, canAccessPage } = useAuth();
  const may = useFeatureGuard("Data Import");
  const [mode, setMode] = useState<AllDataMode>("merge");
  const [results, setResults] = useState<readonly AllDataResult[]>([]);
  const action = useAction("Import failed. No records were added.", showToast.error);
  const known = file.keys.filter(({ isKnown }) => isKnown);

  const importKnown = async () => {
    // One such key refuses the whole merge, before anything is handed over. Replacing is let
    // through.
    if (mode === "merge" && known.some(({ key }) => key === "pos_products" || key === "pos_variants")) {
      throw new Refusal(
        "To add items from a Kavro POS backup, choose Data Import → Kavro POS backup. All Data cannot safely merge product IDs from another shop.",
      );
    }
    const isAdmin = user?.role === "admin";
    const incoming = Object.fromEntries(known.map(({ key, text }) => [key, text]));
    // Two separate rules: an administrator is exempt from the first, while the second depends on
    // access to Employees. A key has to pass both.
    const isRefused = {
      rights: (key: string) => !isAdmin && isForAdministrator(key),
      staff: (key: string) => !canAccessPage("Employees") && staffRights(key) !== undefined,
    };
    const mayTake = (key: string) => !isRefused.rights(key) && !isRefused.staff(key);
    const answer = await importAllData(incoming, mode, mayTake, file);
    // The warnings wait for the import, so a failed one does not claim that keys were skipped.
    if (known.some(({ key }) => isRefused.rights(key))) {
      showToast.warning(
        "User accounts and permissions can only be imported by the administrator, so they were skipped.",
      );
    }
    if (known.some(({ key }) => isRefused.staff(key))) {
      showToast.warning("Your role cannot open Employees, so employee records were skipped.");
    }
    setResults(answer);
    goTo(4);
    showToast.success(`All Data import complete — ${howMany(recordsIn(answer), "record")} written.`);
    // Merged records are on every screen already, and a new page would throw away the bill that somebody is making.
    if (mode === "replace") startAnew(true);
  };

  return {
    known: known.length,
    mode,
    setMode,
    results,
    isImporting: action.busy,
    async importAll() {
      if (may("create")) await action.run(importKnown);
    },
  };
}

export type AllDataImport = ReturnType<typeof useAllDataImport>;

/**
 * Skipped and failed records are left out; no results give 0.
 */
export const recordsIn = (results: readonly AllDataResult[]): number =>
  results.reduce((sum, { imported }) => sum + imported, 0);
