/*
 * Keeps the design on show in local state, apart from the stored list of saved copies. Opening
 * another design passes through `confirmChange` and then `show`, which sets the design, its lock
 * and the dirty flag together. Edits patch the design and mark it dirty; `save` turns it into a
 * saved copy, writes the list and shows the result locked again. A draft handed over in the
 * router's location state can arrive at the first render or with a later navigation, and each way
 * has its own path.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useLocation } from "react-router";
import { momentId } from "../../../shared/ids";
import type { ReceiptOptions, ReceiptPreset } from "../../../shared/records/receipt";
import { Refusal } from "../../../shared/refusal";
import { getReceiptPresets } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { changeStored } from "../../core/store/changeStored";
import { useStored } from "../../core/store/useStored";
import { useAction, useDesignerDiscard, useDirtyGuard, useFeatureGuard } from "../../kit";
import { receiptTemplate } from "../designs/catalogue";
import type { Paper } from "../designs/papers";
import {
  handedDesign,
  presetOf,
  readyMadeDesign,
  type ShownDesign,
  savedDesign,
  shopDesign,
  withPreset,
} from "./shownDesign";

const GONE = "This saved copy was deleted meanwhile. Save again to keep your design as a new copy.";

/**
 * The design on show, the shop's saved copies, and what can be done with them. A design is locked until it is opened for
 * editing; the only thing stored is the list of saved copies.
 */
export function useReceiptDesigner() {
  const presets = useStored(getReceiptPresets);
  const { key, state } = useLocation();
  const draft: ShownDesign | undefined = state?.receiptDraft;
  // The initialiser runs at the first render only; a draft that arrives while the designer is
  // already open goes through `takeDraft`.
  const [design, setDesign] = useState(() => (draft ? handedDesign(draft) : shopDesign()));
  const [isEditing, setEditing] = useState(false);
  const [isDirty, setDirty] = useState(false);
  const may = useFeatureGuard("Receipt Designer");
  const { confirmChange, discardDialog } = useDesignerDiscard(isDirty);
  const saving = useAction("Could not save your change. Please try again.", showToast.error);
  useDirtyGuard(isDirty);

  /** The saved copy on show. One that was deleted elsewhere leaves its design behind, to be saved anew. */
  const preset = presets.find(({ id }) => id === design.presetId);

  // The three states belong together: a new design is locked unless `forEditing` is set, and
  // starts without unsaved changes.
  const show = (next: ShownDesign, forEditing = false) => {
    setDesign(next);
    setEditing(forEditing);
    setDirty(false);
  };
  // Takes a function of the stored list, not a finished list, so that a change builds on what is
  // stored and not on what this render saw.
  const storePresets = (next: (stored: readonly ReceiptPreset[]) => readonly ReceiptPreset[]) =>
    saving.run(() => changeStored("invoice_saved_presets", [], next));

  // Starts at the first key because that draft is already in the initial state, so the effect's
  // run on mount takes nothing. Moving from key "a" to "b" with a draft takes it once.
  const takenKey = useRef(key);
  const takeDraft = useEffectEvent(() => {
    if (!draft || takenKey.current === key) return;
    // Noted before the question is asked, so the same opening isn't offered twice, whatever the
    // answer.
    takenKey.current = key;
    confirmChange(() => show(handedDesign(draft)));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: every opening from the settings brings its own design
  useEffect(takeDraft, [key]);

  const openPreset = (opened: ReceiptPreset, forEditing = false) => {
    // The right is checked before `confirmChange`, so nobody is asked about unsaved work for an
    // opening that isn't allowed.
    if (forEditing && !may("edit")) return;
    confirmChange(() => show(savedDesign(opened), forEditing));
  };

  return {
    presets,
    design,
    preset,
    /** The saved copy's name, else the ready-made design's. */
    name: preset?.name ?? receiptTemplate(design.templateId).name,
    isEditing,
    isDirty,
    isSaving: saving.busy,
    discardDialog,
    may,

    chooseReadyMade: (templateId: string, paper: Paper) =>
      confirmChange(() => show(readyMadeDesign(templateId, paper))),
    openPreset,
    /** Opens the saved copy on show for editing, or begins a new copy. */
    edit() {
      if (preset) return openPreset(preset, true);
      if (!may("create")) return;
      setEditing(true);
      // A new copy is stored nowhere yet, so it counts as unsaved before its first change.
      setDirty(true);
    },
    change(fields: Partial<ReceiptOptions>) {
      setDesign((shown) => ({ ...shown, options: { ...shown.options, ...fields } }));
      setDirty(true);
    },
    changeFooter(footer: string) {
      setDesign((shown) => ({ ...shown, footer }));
      setDirty(true);
    },
    choosePaper(paper: Paper) {
      setDesign((shown) => ({ ...shown, paper }));
      // A locked design may be looked at on another paper without counting as changed.
      if (isEditing) setDirty(true);
    },

    /** Answers whether the design is stored. */
    async save(name: string): Promise<boolean> {
      if (!may(preset ? "edit" : "create") || !isEditing || !name.trim()) return false;
      // Keeping the id of the copy on show updates that copy; a design without one gets a fresh id
      // and becomes a new copy.
      const saved = presetOf(design, preset?.id ?? `preset-${crypto.randomUUID()}`, name, Date.now());
      const isStored = await storePresets((stored) => {
        // Looks in the list being changed, since the copy may have gone after this render.
        // Throwing here means that no new list is returned.
        if (preset && !stored.some(({ id }) => id === preset.id)) throw new Refusal(GONE);
        return withPreset(stored, saved);
      });
      if (isStored) {
        show(savedDesign(saved));
        showToast.success(
          "Saved. To print receipts like this, choose the design in Settings → Invoice and save there.",
        );
      }
      return isStored;
    },
    duplicate(source: ReceiptPreset, name: string, done: () => void) {
      if (!may("create") || !name.trim()) return;
      confirmChange(async () => {
        const now = Date.now();
        const copy = { ...source, id: momentId("preset-", now), name: name.trim(), savedAt: now };
        if (!(await storePresets((stored) => [...stored, copy]))) return;
        show(savedDesign(copy));
        done();
      });
    },
    async remove({ id }: ReceiptPreset): Promise<boolean> {
      if (!may("delete")) return false;
      const isStored = await storePresets((stored) => stored.filter((other) => other.id !== id));
      if (isStored && id === design.presetId) show({ ...design, presetId: null });
      return isStored;
    },
  };
}

export type Designer = ReturnType<typeof useReceiptDesigner>;
