import { useMemo, useState } from "react";
import { highestInvoice, LONGEST_START, nextInvoice, runningNumber } from "../../../shared/sale/invoiceNumber";
import { settingOf } from "../../../shared/settings/settingOf";
import { stableEditJson } from "../../../shared/stableJson";
import { useAuth } from "../../core/auth";
import {
  getInvoiceSettings,
  getPrinterSettings,
  getReceiptOptions,
  getReceiptPresets,
  mergeReceiptOptions,
  saveInvoiceSettings,
} from "../../core/settings";
import { showToast } from "../../core/showToast";
import { readStored, sharedRows } from "../../core/store/storeClient";
import { useStored } from "../../core/store/useStored";
import { useAction, useDirtyGuard, useFeatureGuard, useSavedNote } from "../../kit";
import {
  businessReceiptOptions,
  type Paper,
  paperSetting,
  paperWidthFromSetting,
  receiptTemplate,
  resolveReceiptPaper,
  startingFooter,
} from "../../printing";

/** What somebody has changed and not yet saved. */
interface Draft {
  /** A ready-made design, or one of the shop's own. */
  designId?: string;
  paper?: Paper;
  prefix?: string;
  startNumber?: string;
}

const storedPaperWidth = () => paperWidthFromSetting(getPrinterSettings().paperSize);

/** The number of the next bill as far as it is counted, or stands on a bill of the last months. */
function storedNext(): number {
  const counted = runningNumber(readStored("pos_invoice_counter")?.text);
  const ids = counted > 0 ? [] : sharedRows("pos_completed_orders").map(({ id }) => id);
  return counted || highestInvoice(ids, getInvoiceSettings().prefix) + 1;
}

/** How receipts look and are numbered: as it is stored, with what is being changed. */
export function useInvoiceSettings() {
  const stored = useStored(getInvoiceSettings);
  const storedOptions = useStored(getReceiptOptions);
  const presets = useStored(getReceiptPresets);
  const storedPaper = useStored(storedPaperWidth);
  const next = useStored(storedNext);

  const [draft, setDraft] = useState<Draft>({});
  const isEdited = Object.keys(draft).length > 0;
  const mayDo = useFeatureGuard("Settings");
  const saving = useAction("Invoice settings could not be saved.", showToast.error);
  const [isSaved, saySaved] = useSavedNote();
  useDirtyGuard(isEdited);

  const designId = draft.designId ?? stored.activePresetId ?? stored.template;
  /** All that makes the look of the receipts. */
  const design = useMemo(() => {
    const preset = presets.find(({ id }) => id === designId);
    if (preset) {
      const { id, name, footer } = preset;
      const options = mergeReceiptOptions({ ...preset.options });
      return { template: receiptTemplate(preset.templateId), name, options, footer, presetId: id };
    }
    const template = receiptTemplate(designId);
    const isShops = designId === stored.template && !stored.activePresetId;
    // Of a saved design that was deleted meanwhile, the receipts keep its words.
    const isKept = isShops || designId === stored.activePresetId;
    return {
      template,
      name: template.name,
      options: isShops ? storedOptions : businessReceiptOptions(designId),
      footer: isKept ? stored.footer : startingFooter(template.id, stored),
      presetId: null,
    };
  }, [designId, presets, stored, storedOptions]);

  const paper = resolveReceiptPaper(design.template.id, draft.paper ?? storedPaper);
  /** A saved design that was changed or deleted since is not what receipts print like. */
  const isPrinted =
    paper === storedPaper &&
    design.template.id === stored.template &&
    design.presetId === stored.activePresetId &&
    design.footer === stored.footer &&
    stableEditJson(design.options) === stableEditJson(storedOptions);
  const { prefix, startNumber } = { ...stored, ...draft };
  const change = (changes: Draft) => setDraft((before) => ({ ...before, ...changes }));

  return {
    presets,
    designId,
    design,
    paper,
    prefix,
    startNumber,
    /** Of the next bill. A smaller starting number doesn't begin anew: the counter goes on with any prefix. */
    nextNumber: `${settingOf("invoice_prefix", prefix)}${nextInvoice(String(next), startNumber, 0)}`,
    startProblem: (draft.startNumber?.length ?? 0) > LONGEST_START ? `Use ${LONGEST_START} digits at most.` : undefined,
    change,
    chooseDesign(id: string) {
      const preset = presets.find((each) => each.id === id);
      // The shop's paper, and not the one that another design has brought.
      change({ designId: id, paper: resolveReceiptPaper(preset?.templateId ?? id, preset?.paper ?? storedPaper) });
    },
    isEdited,
    /** Receipts don't print like this yet. */
    isUnsaved: isEdited || !isPrinted,
    isSaved: isSaved && !isEdited,
    isSaving: saving.busy,
    async save() {
      if (!mayDo("edit")) return;
      const { template, options, footer, presetId } = design;
      const config = { prefix, startNumber, footer, template: template.id, activePresetId: presetId, options };
      const newPaper = paper === storedPaper ? undefined : paperSetting(paper);
      await saving.run(async () => {
        await saveInvoiceSettings(config, newPaper);
        // What was typed meanwhile waits for the next save.
        setDraft((now) => (now === draft ? {} : now));
        saySaved();
      });
    },
    /** Numbers and the shop's choice belong to those who may open the tab itself, not to everybody who designs. */
    mayChange: useAuth().canAccessPage("Settings: Invoice"),
  };
}
