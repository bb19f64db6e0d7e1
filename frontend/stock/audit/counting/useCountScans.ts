import { type RefObject, useState } from "react";
import { type CountField, countIn, newEntry, type Place, placesOf } from "../../../../shared/events/stockAuditEntries";
import { roundQty } from "../../../../shared/money/quantities";
import type { StockAuditSession } from "../../../../shared/records/stock";
import { type CatalogueItem, expiryText, isUnitUnsaid, type ScaleLabel, scanItsNumber } from "../../../catalogue";
import { getScaleBarcode } from "../../../core/settings";
import { showToast } from "../../../core/showToast";
import { useScannedCodes } from "../../../kit";
import { scannedItem } from "../../scans/scannedItem";
import type { AuditCounting } from "./useAuditCounting";

const SHORT_MS = 1_200;
/** Whoever scans a whole rack looks at the screen when it is done. */
const NOTHING_COUNTED = "Nothing counted: enter the count below. To count by scanning, start an audit with “Scanner”.";

/** A scanned item whose quantity is asked for. */
interface AskedQuantity {
  item: CatalogueItem;
  quantity: string;
  /** The label of a scale that can't be counted by itself. */
  label?: ScaleLabel;
}

/** Counts what is scanned: one at a time, or as many as are typed after the scan. */
export function useCountScans(
  audit: StockAuditSession,
  { isOpen, products, counts, search, choose, edits }: AuditCounting,
  box: RefObject<HTMLInputElement | null>,
  isBlocked: boolean,
) {
  const { scope, countMethod } = audit;
  const isScanning = isOpen && countMethod !== "manual";
  const [chosenPlace, setPlace] = useState<Place>("shop");
  const [asked, ask] = useState<AskedQuantity | null>(null);
  const field: CountField = scope === "both" ? chosenPlace : (placesOf(scope)[0] ?? "total");

  const countedOf = (item: CatalogueItem) =>
    countIn(counts[item.id] ?? audit.entries[item.id] ?? newEntry(item), field) ?? 0;

  const add = (item: CatalogueItem, quantity: number, change = "") => {
    edits.addToCount(item, field, quantity);
    showToast.success(`${item.name}${change} → ${roundQty(countedOf(item) + quantity)}`, SHORT_MS);
  };

  const find = (code: string) => scannedItem(products, code, getScaleBarcode());

  const take = (code: string) => {
    box.current?.focus();
    const found = find(code);
    if (!found) return showToast.error(`No product found for barcode: ${code}`);
    const { batches, weighed, rupees, isDateOpen, units } = found;
    const [item, another] = batches;
    if (item.deletedAt) {
      return showToast.error(`${item.name} was deleted from Products. Add it there again to have it in stock.`);
    }
    if (another || units) {
      choose({ search: code });
      return showToast.info(
        units
          ? scanItsNumber(item.name)
          : "More than one batch has this barcode. Enter the count of the right one below.",
      );
    }
    // The batches of the box before are done with.
    const before = search ? find(search) : undefined;
    if (before && (before.units || before.batches.length > 1)) choose({ search: "" });
    const date = isDateOpen ? ` (${expiryText(item.expiry) || "no expiry date"})` : "";
    // A price says how much it is only as long as it is the one that the goods were labelled at.
    if (rupees || isUnitUnsaid(found)) {
      ask({ item, quantity: String(weighed ?? 1), label: { weighed, rupees } });
    } else if (weighed !== undefined) add(item, weighed, `${date} +${weighed}`);
    else if (countMethod === "scan_qty") ask({ item, quantity: "1" });
    else add(item, 1, date);
  };

  /** Answers whether nothing is asked any more. */
  const confirm = () => {
    if (!asked) return true;
    const quantity = Number(asked.quantity);
    if (!asked.quantity.trim() || !(quantity >= 0)) return false;
    add(asked.item, quantity);
    ask(null);
    box.current?.focus();
    return true;
  };

  /** Where counts are typed, a scan only finds the item. */
  const sayFound = (code: string) => {
    if (isOpen && !isScanning && find(code)) showToast.info(NOTHING_COUNTED, "nothing counted");
  };

  // A code must not become a quantity because the cursor stood in a count.
  useScannedCodes(
    (code) => {
      edits.forgetScannedInto();
      if (isBlocked) return;
      if (!isScanning) {
        choose({ search: code });
        return sayFound(code);
      }
      // Whoever scans the next item is done with this one.
      if (confirm()) take(code);
    },
    (text) => find(text) !== undefined,
  );

  return { isScanning, sayFound, place: chosenPlace, setPlace, take, asked, ask, countedOf, confirm };
}

export type CountScans = ReturnType<typeof useCountScans>;
