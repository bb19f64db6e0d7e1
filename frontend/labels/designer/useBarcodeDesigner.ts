import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useLocation } from "react-router";
import { momentId } from "../../../shared/ids";
import type { LabelElement, LabelElementKey, LabelTemplate } from "../../../shared/records/label";
import { Refusal } from "../../../shared/refusal";
import { showToast } from "../../core/showToast";
import { changeStored } from "../../core/store/changeStored";
import { useStored } from "../../core/store/useStored";
import { useAction, useDesignerDiscard, useDirtyGuard, useFeatureGuard } from "../../kit";
import { changeElement, moveElement, withAllElements } from "../designs/arrangement";
import { shortName } from "../designs/designTexts";
import { READY_MADE_LABELS } from "../designs/readyMadeLabels";
import { getDefaultTemplate, loadSavedTemplates } from "../designs/storedLabels";
import { resizeLabelTemplate } from "./resizeLabelTemplate";

const GONE = "This saved label was deleted meanwhile. Save again to keep your design as a new copy.";

/** A design as it was before something of it was changed. */
interface Step {
  before: LabelTemplate;
  /** What was changed: as long as it is the same thing, it is one step. */
  changed: string;
}

interface Shown {
  design: LabelTemplate;
  isEditing: boolean;
  /** The changes since it was opened, the latest last. */
  steps: readonly Step[];
}

const locked = (design: LabelTemplate): Shown => ({ design: withAllElements(design), isEditing: false, steps: [] });

/**
 * The label on show, the shop's saved designs, and what can be done with them. A design is locked until it is opened for
 * editing; the only thing stored is the list of saved ones.
 */
export function useBarcodeDesigner() {
  const templates = useStored(loadSavedTemplates);
  const { key: opening, state } = useLocation();
  const draft: LabelTemplate | undefined = state?.labelDraft;
  const [{ design, isEditing, steps }, setShown] = useState(() => locked(draft ?? getDefaultTemplate()));
  const may = useFeatureGuard("Barcode Designer");

  /** The shop has saved it. One that was deleted elsewhere leaves its design behind, to be saved anew. */
  const isSaved = templates.some(({ id }) => id === design.id);
  const isDirty = isEditing && (!isSaved || steps.length > 0);
  const { confirmChange, discardDialog } = useDesignerDiscard(isDirty);
  useDirtyGuard(isDirty);

  const saving = useAction("Could not save your change. Please try again.", showToast.error);
  const storeTemplates = (next: (stored: readonly LabelTemplate[]) => readonly LabelTemplate[]) =>
    saving.run(() => changeStored("bc_saved_templates", [], (stored) => next(Array.isArray(stored) ? stored : [])));

  const show = (next: LabelTemplate) => setShown(locked(next));

  const takenOpening = useRef(opening);
  const takeDraft = useEffectEvent(() => {
    if (!draft || takenOpening.current === opening) return;
    takenOpening.current = opening;
    confirmChange(() => show(draft));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: every opening from the settings brings its own design
  useEffect(takeDraft, [opening]);

  const change = (changed: string, next: (design: LabelTemplate, before: LabelTemplate) => LabelTemplate) =>
    setShown((shown) => {
      if (!shown.isEditing) return shown;
      const last = shown.steps.at(-1);
      const goesOn = last?.changed === changed;
      const before = goesOn ? last.before : shown.design;
      const all = goesOn ? shown.steps : [...shown.steps, { before, changed }];
      return { ...shown, design: next(shown.design, before), steps: all };
    });

  const editSaved = (saved: LabelTemplate) => {
    if (may("edit")) confirmChange(() => setShown({ ...locked(saved), isEditing: true }));
  };

  return {
    templates,
    design,
    isSaved,
    isEditing,
    isDirty,
    isSaving: saving.busy,
    discardDialog,
    may,

    select: (chosen: LabelTemplate) => confirmChange(() => show(chosen)),
    editSaved,
    /** Opens the saved design on show for editing, or begins a new copy. */
    edit() {
      if (isSaved) return editSaved(design);
      if (!may("create")) return;
      const copy = { ...design, id: `custom-${crypto.randomUUID()}`, name: `${shortName(design)} (copy)` };
      setShown({ ...locked({ ...copy, savedAt: Date.now() }), isEditing: true });
    },

    update: (fields: Partial<LabelTemplate>) =>
      change(Object.keys(fields).join(), (shown) => ({ ...shown, ...fields })),
    /** Typing a size passes through others: each is worked out from the design as it was before. */
    resize: ({ canvasW, canvasH }: Partial<Pick<LabelTemplate, "canvasW" | "canvasH">>) =>
      change("size", (shown, before) =>
        resizeLabelTemplate(before, canvasW ?? shown.canvasW, canvasH ?? shown.canvasH),
      ),
    updateElement: (key: LabelElementKey, fields: Partial<LabelElement>) =>
      change([key, ...Object.keys(fields)].join(), (shown) => changeElement(shown, key, fields)),
    move: (key: LabelElementKey, index: number) => change(`order ${key}`, (shown) => moveElement(shown, key, index)),
    canUndo: steps.length > 0,
    undo: () =>
      setShown((shown) => {
        const last = shown.steps.at(-1);
        return last ? { ...shown, design: last.before, steps: shown.steps.slice(0, -1) } : shown;
      }),

    /** Answers whether the design is stored. */
    async save(name: string): Promise<boolean> {
      if (!may(isSaved ? "edit" : "create") || !isEditing || !name.trim()) return false;
      const saved = { ...design, name: name.trim(), savedAt: Date.now() };
      const isStored = await storeTemplates((stored) => {
        if (!isSaved) return [...stored, saved];
        if (!stored.some(({ id }) => id === saved.id)) throw new Refusal(GONE);
        return stored.map((other) => (other.id === saved.id ? saved : other));
      });
      if (isStored) show(saved);
      return isStored;
    },
    duplicate(source: LabelTemplate, name: string, done: () => void) {
      if (!may("create") || !name.trim()) return;
      confirmChange(async () => {
        const now = Date.now();
        const copy = { ...source, id: momentId("custom-", now), name: name.trim(), savedAt: now };
        if (!(await storeTemplates((stored) => [...stored, copy]))) return;
        show(copy);
        done();
      });
    },
    async remove({ id }: LabelTemplate): Promise<boolean> {
      if (!may("delete")) return false;
      const isStored = await storeTemplates((stored) => stored.filter((other) => other.id !== id));
      const [first] = READY_MADE_LABELS;
      if (isStored && id === design.id && first) show(first);
      return isStored;
    },
  };
}

export type Designer = ReturnType<typeof useBarcodeDesigner>;
