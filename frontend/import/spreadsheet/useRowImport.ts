import { useState } from "react";
import { takeSafetyBackup } from "../../backup";
import { useAuth } from "../../core/auth";
import { getBusinessTypeId } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { howMany } from "../../core/text/format";
import { useAction, useFeatureGuard } from "../../kit";
import { importChecked } from "./importChecked";
import type { ImportWizard } from "./useImportWizard";
import { goodRows, type Validation, validateRows } from "./validateRows";

const NOTHING_CHECKED: Validation = {
  sheet: { name: "", headers: [], rows: [], rowNumbers: [] },
  problems: [],
  leftOut: new Set(),
  notes: [],
  unused: [],
};
/** How long a sentence of news stays. */
const READING_MS = 4_000;

/** Checks the rows of a sheet, and imports the good ones. */
export function useRowImport({ sheet, module, mapping, goTo, reset }: ImportWizard) {
  const { user } = useAuth();
  const may = useFeatureGuard("Data Import");
  const [checked, setChecked] = useState(NOTHING_CHECKED);
  /** How many rows mean products that the shop has: while there are any, it is asked what becomes of them. */
  const [existing, setExisting] = useState(0);
  const [progress, setProgress] = useState("");
  const check = useAction("Existing data could not be read.", showToast.error);
  const importing = useAction("Import failed. No records were added.", showToast.error);

  const validate = async () => {
    setChecked(await validateRows(sheet, { module, mapping, businessTypeId: getBusinessTypeId() }));
    goTo(4);
  };
  const importValid = async (choice?: "skip" | "update") => {
    if (module === "Products" && !choice) {
      const { countExistingProducts } = await import("../../catalogue/import/countExistingProducts");
      const count = await countExistingProducts(goodRows(checked), mapping);
      if (count > 0) return setExisting(count);
    }
    setExisting(0);
    setProgress("Saving a safety backup first…");
    await takeSafetyBackup("before data import", true);
    setProgress(`Importing ${howMany(goodRows(checked).length, "row")}…`);
    const userName = user?.name ?? "Unknown";
    const news = await importChecked(checked, { module, mapping, userName, existing, choice });
    showToast.success(news.join(" "), READING_MS * news.length);
    reset();
  };

  return {
    checked,
    isChecking: check.busy,
    validate: () => check.run(validate),
    existing,
    cancelChoice: () => setExisting(0),
    isImporting: importing.busy,
    progress,
    async importRows(choice?: "skip" | "update") {
      if (may("create")) await importing.run(() => importValid(choice));
      setProgress("");
    },
  };
}

export type RowImport = ReturnType<typeof useRowImport>;
