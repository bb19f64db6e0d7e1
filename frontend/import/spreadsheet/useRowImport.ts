import { useState } from "react";
import type { ReplacedProducts } from "../../../shared/catalogue/import/replacedProducts";
import { takeSafetyBackup } from "../../backup";
import { useAuth } from "../../core/auth";
import { getBusinessTypeId } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { howMany } from "../../core/text/format";
import { useAction, useFeatureGuard } from "../../kit";
import { type ExistingChoice, importChecked } from "./importChecked";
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
  /** What the rows would replace: while there is any of it, somebody is asked whether they do. */
  const [replaced, setReplaced] = useState<ReplacedProducts>();
  const [progress, setProgress] = useState("");
  const check = useAction("Existing data could not be read.", showToast.error);
  const importing = useAction("Import failed. No records were added.", showToast.error);

  const validate = async () => {
    setChecked(await validateRows(sheet, { module, mapping, businessTypeId: getBusinessTypeId() }));
    goTo(4);
  };
  const importValid = async (choice?: ExistingChoice) => {
    if (module === "Products" && !choice) {
      const { findReplacedProducts } = await import("../../catalogue/import/findReplacedProducts");
      const { leftOut } = checked;
      const found = await findReplacedProducts(checked.sheet.rows, {
        mapping,
        leftOut,
        businessTypeId: getBusinessTypeId(),
      });
      if (found.count > 0) return setReplaced(found);
    }
    setReplaced(undefined);
    setProgress("Saving a safety backup first…");
    await takeSafetyBackup("before data import", true);
    setProgress(`Importing ${howMany(goodRows(checked).length, "row")}…`);
    const userName = user?.name ?? "Unknown";
    const news = await importChecked(checked, { module, mapping, userName, replaced, choice });
    showToast.success(news.join(" "), READING_MS * news.length);
    reset();
  };

  return {
    checked,
    isChecking: check.busy,
    validate: () => check.run(validate),
    replaced,
    cancelChoice: () => setReplaced(undefined),
    isImporting: importing.busy,
    progress,
    async importRows(choice?: ExistingChoice) {
      if (may("create")) await importing.run(() => importValid(choice));
      setProgress("");
    },
  };
}

export type RowImport = ReturnType<typeof useRowImport>;
