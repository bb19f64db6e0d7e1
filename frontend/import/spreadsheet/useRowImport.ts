import { useState } from "react";
import type { ReplacedProducts } from "../../../shared/catalogue/import/replacedProducts";
import { grouped, howMany } from "../../../shared/money/grouped";
import { Refusal } from "../../../shared/refusal";
import { takeSafetyBackup } from "../../backup";
import type { PlannedProducts, ShopImport } from "../../catalogue";
import { useAuth } from "../../core/auth";
import { getBusinessTypeId } from "../../core/settings";
import { askShop } from "../../core/shopServer/shopLink";
import { showToast } from "../../core/showToast";
import { newsTaken } from "../../core/store/loadStore";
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
/** So many products are named that the shop server has refused. */
const MOST_TOLD = 5;

/** Whether a list is on its way to the shop server. It goes on when somebody leaves the page. */
let isSending = false;
const askBeforeClosing = (event: BeforeUnloadEvent) => event.preventDefault();

async function whole<Result>(send: () => Promise<Result>): Promise<Result> {
  isSending = true;
  window.addEventListener("beforeunload", askBeforeClosing);
  try {
    return await send();
  } finally {
    isSending = false;
    window.removeEventListener("beforeunload", askBeforeClosing);
  }
}

/** Checks the rows of a sheet, and imports the good ones. */
export function useRowImport({ sheet, module, mapping, goTo, reset }: ImportWizard) {
  const { user, isShared } = useAuth();
  const may = useFeatureGuard("Data Import");
  const [checked, setChecked] = useState(NOTHING_CHECKED);
  /** What the rows would replace: while there is any of it, somebody is asked whether they do. */
  const [replaced, setReplaced] = useState<ReplacedProducts>();
  /** What is on its way to the shop server. After a failure the same goes on: planned anew, goods could come in twice. */
  const [sent, setSent] = useState<ShopImport>();
  const [progress, setProgress] = useState("");
  const check = useAction("Existing data could not be read.", showToast.error);
  const importing = useAction("Import failed. No records were added.", showToast.error);

  const validate = async () => {
    // What an import before has brought may not have come back to this PC.
    if (isShared) {
      // Whatever of it hasn't arrived yet would come in a second time.
      if (isSending) throw new Refusal("A list is still coming in. Check this one when that is done.");
      await askShop("customer", { op: "refresh" });
      await newsTaken();
    }
    setSent(undefined);
    setChecked(await validateRows(sheet, { module, mapping, businessTypeId: getBusinessTypeId(), isShared }));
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

  /** The last step in a shop of several PCs, whose server has the catalogue. */
  const sendToShop = async (planned: PlannedProducts, choice?: ExistingChoice) => {
    if (!sent && !choice && planned.replaced.columns.length > 0) return setReplaced(planned.replaced);
    setReplaced(undefined);
    const { importShopProducts, shopImport } = await import("../../catalogue/import/importShopProducts");
    const begun = sent ?? (await shopImport(planned, choice?.replaces));
    setSent(begun);
    const { saved, refused } = await whole(() => importShopProducts(begun, setSent));
    const variants = (isNew: boolean) =>
      saved.filter(({ sourceProduct }) => (sourceProduct === null) === isNew).flatMap((command) => command.variants);
    const [added, updated, known] = [variants(true).length, variants(false).length, planned.replaced.count];
    const existing = updated > 0 ? `, ${updated} existing replaced` : known > 0 ? `, ${known} existing skipped` : "";
    showToast.success(`${howMany(added, "new product")} added${existing}.`, READING_MS);
    if (refused.length > 0) {
      const more = refused.length > MOST_TOLD ? [`So it is with ${refused.length - MOST_TOLD} more.`] : [];
      const told = [...refused.slice(0, MOST_TOLD), ...more].join(" ");
      showToast.warning(told, Number.POSITIVE_INFINITY, { label: "Noted", onClick: () => undefined });
    }
    reset();
  };

  return {
    checked,
    isChecking: check.busy,
    validate: () => check.run(validate),
    replaced,
    cancelChoice: () => setReplaced(undefined),
    isImporting: importing.busy,
    progress: sent
      ? `${howMany(sent.saved.length, "product")} imported, ${grouped(sent.left.length)} to go…`
      : progress,
    /** Whether it has stopped on its way. */
    isBegun: sent !== undefined && !importing.busy,
    async importRows(choice?: ExistingChoice) {
      const { forShop } = checked;
      if (may("create")) await importing.run(() => (forShop ? sendToShop(forShop, choice) : importValid(choice)));
      setProgress("");
    },
  };
}

export type RowImport = ReturnType<typeof useRowImport>;
