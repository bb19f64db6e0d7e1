/*
 * Holds the WhatsApp report form as local state, started from the stored settings and started
 * again whenever those change. Edits are pure functions from whatsAppForm applied to the form, and
 * save() turns the result into what is stored. Unsaved changes are found by comparing the form
 * with a fresh initial(saved), so an offered shop phone alone does not count as one.
 */
import { useState } from "react";
import { showToast } from "../../core/showToast";
import { setItemAsync } from "../../core/store/storeClient";
import { useStoredState } from "../../core/store/storedState";
import { useAction } from "../../kit";
import { initial, settingsToStore, type WhatsAppForm, withAnother, without } from "./whatsAppForm";

/** The settings of the daily report on WhatsApp, from the stored ones on. */
export function useWhatsAppReports() {
  const [saved] = useStoredState<"whatsapp_reports">("whatsapp_reports", null);
  // Compared as text, so a new object with the same content does not reset the form.
  const stored = JSON.stringify(saved);
  const [loaded, setLoaded] = useState(stored);
  const [form, setForm] = useState(() => initial(saved));
  /** The place of the person whose number and reports are open. */
  const [opened, open] = useState<number | null>(null);
  const saving = useAction("Could not save.", showToast.error);

  // Setting state while rendering makes React render again at once, before the outdated form is
  // shown.
  if (stored !== loaded) {
    setLoaded(stored);
    setForm(initial(saved));
    open(null);
  }

  return {
    form,
    change: (next: (form: WhatsAppForm) => WhatsAppForm) => setForm(next),
    opened,
    open,
    isUnsaved: JSON.stringify(form) !== JSON.stringify(initial(saved)),
    isSaving: saving.busy,
    add() {
      setForm(withAnother);
      // The length before adding is the new person's place: with one person listed, place 1 opens.
      open(form.settings.recipients.length);
    },
    remove: (place: number) => setForm((known) => without(known, place)),
    save: () =>
      saving.run(async () => {
        // A refusal from settingsToStore is thrown before anything is written, and the person
        // stays open for correction.
        await setItemAsync("whatsapp_reports", settingsToStore(form));
        showToast.success("WhatsApp report settings saved");
        open(null);
      }),
  };
}

export type WhatsAppReports = ReturnType<typeof useWhatsAppReports>;
