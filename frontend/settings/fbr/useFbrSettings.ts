/*
 * Holds the registration form and its three actions: changing what the token is bound to, saving,
 * and checking for empty fields. Saving reads the settings back from the store into the form; the
 * check works on the unsaved values and writes nothing. On mount it also shows any warning the
 * host has.
 */
import { useEffect, useEffectEvent, useState } from "react";
import type { FbrConfig } from "../../../shared/sale/fbrSettings";
import { getFbrSettings, saveFbrSettings } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { useAction, useDirtyGuard, useFeatureGuard, useForm, useSavedNote } from "../../kit";
import { missingFbrFields } from "./missingFbrFields";

const CHECKED_FOR_MS = 600;

/** The form of the shop's registration with the tax authority. */
export function useFbrSettings() {
  const mayDo = useFeatureGuard("Settings");
  const form = useForm(getFbrSettings());
  const saving = useAction("Could not save FBR settings.", showToast.error);
  const [isSaved, saySaved] = useSavedNote();
  useDirtyGuard(form.isDirty);
  useEffect(sayStoreWarning, []);

  const [isChecking, setChecking] = useState(false);
  // As an effect event it reads the form as it stands when the timer fires, so edits made during
  // the wait count.
  const check = useEffectEvent(() => {
    setChecking(false);
    const missing = missingFbrFields(form.values);
    if (missing.length > 0) showToast.error(`Missing required fields: ${missing.join(", ")}`);
    else {
      showToast.success(
        "All required fields are filled in. Nothing was sent to FBR — posting invoices to FBR is not available yet.",
      );
    }
  });
  useEffect(() => {
    if (!isChecking) return;
    const timer = setTimeout(check, CHECKED_FOR_MS);
    // Leaving the tab during the wait cancels the check, so no message appears afterwards.
    return () => clearTimeout(timer);
  }, [isChecking]);

  return {
    form,
    /** The token belongs to one taxpayer, outlet, integration and environment: with another one it has to be typed anew. */
    changeBinding(
      changes: Partial<Pick<FbrConfig, "protocol" | "environment" | "sellerNTN" | "posRegistrationNumber">>,
    ) {
      form.change({ ...changes, token: "", tokenConfigured: false, credentialId: undefined });
    },
    async save() {
      if (!mayDo("edit")) return;
      await saving.run(async () => {
        await saveFbrSettings(form.values);
        // The form takes over what was stored, with the token blank and `tokenConfigured` telling
        // that there is one.
        form.restart(getFbrSettings());
        saySaved();
      });
    },
    isSaving: saving.busy,
    isSaved: isSaved && !form.isDirty,
    isChecking,
    // Pressing again during a check changes nothing, as the state is already true and the timer
    // runs on.
    checkFields: () => setChecking(true),
  };
}

/** What the host has to say of this PC's fiscal records. */
function sayStoreWarning(): void {
  // Without the host's bridge nothing is asked and nothing is shown.
  window.posFbr?.request({ op: "status" }).then(
    (answer) => answer.ok && answer.value.warning && showToast.error(answer.value.warning),
    () => showToast.error("FBR status could not be read. Reopen this tab to retry."),
  );
}
