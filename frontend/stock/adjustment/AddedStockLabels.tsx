/*
 * Asks how many labels to print for goods just added, and prints them. The count belongs to the
 * parent and stays a text throughout: the field, the two step buttons and the "Match qty" button
 * all report a new text through `onCount`, and it comes back as `count`. It is read as a number
 * only for the wording and for the print itself.
 */
import { Minus, Plus, Printer, Tags } from "lucide-react";
import type { CatalogueItem } from "../../catalogue";
import { getShopProfile } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { Button, FormSection, IconButton, NumberField, useAction, useFeatureGuard } from "../../kit";
import { getDefaultTemplate, labelProduct, printProductLabels } from "../../labels";
import { BarcodeBox } from "./BarcodeBox";
import { canPrintLabels, steppedCount } from "./labelCount";

interface Props {
  item: CatalogueItem;
  /** How much was added, as it was typed. */
  added: string;
  /** How many labels are wanted, as typed. */
  count: string;
  onCount(count: string): void;
  onSkip(): void;
}

/** Offers labels for goods that have just come in. */
export function AddedStockLabels({ item, added, count, onCount, onSkip }: Props) {
  const may = useFeatureGuard("Inventory");
  const { busy, run } = useAction("Labels could not be printed.", showToast.error);
  // An empty field counts as 0 here and so gets the singular, as "1" does.
  const labels = Number(count) > 1 ? "labels" : "label";

  // The permission is asked first, then the count is checked; either can end the matter before
  // `run`, so the button is never busy for a refused print. The shop's name is read at the click
  // and goes both into the label's product and to the printer.
  const print = () => {
    if (!may("print")) return;
    if (!canPrintLabels(count)) return showToast.error("Enter a label quantity between 1 and 100.");
    const shop = getShopProfile().name;
    void run(() => printProductLabels(getDefaultTemplate(), labelProduct(item, shop), Number(count), shop));
  };
  return (
    <FormSection icon={Tags} title="Print Barcode Labels">
      <div className="flex items-center gap-4">
        <BarcodeBox value={item.barcode || item.sku} name={item.name} />
        <div className="grid min-w-0 flex-1 gap-2">
          <div className="flex items-end gap-1.5">
            <IconButton icon={Minus} label="One label less" onClick={() => onCount(steppedCount(count, -1))} />
            <div className="w-36">
              <NumberField label="Number of Labels to Print" decimals={0} value={count} onChange={onCount} />
            </div>
            <IconButton icon={Plus} label="One label more" onClick={() => onCount(steppedCount(count, 1))} />
            <Button onClick={() => onCount(added)}>{`Match qty (${added})`}</Button>
          </div>
          <p className="flex gap-1 text-sm text-muted">
            <span className="flex-none">{`Will print ${count} ${labels} for`}</span>
            <span className="min-w-0 truncate">{item.name}</span>
          </p>
          <div className="flex gap-2">
            <Button variant="main" icon={Printer} busy={busy} onClick={print}>
              {`Print ${count} ${Number(count) > 1 ? "Labels" : "Label"}`}
            </Button>
            <Button onClick={onSkip}>Skip</Button>
          </div>
        </div>
      </div>
    </FormSection>
  );
}
