/*
 * Holds the retention form as state, starting from the stored settings and an empty password, and
 * saves it on demand. The host is asked once, on mount, whether it has a password already. `save`
 * first refuses what cannot work, then hands the password to the host, and writes the settings
 * last.
 */
import { useEffect, useState } from "react";
import { MIN_PASSWORD_LENGTH } from "../../../shared/people/accounts";
import { Refusal } from "../../../shared/refusal";
import { type BackupRetention, getBackupRetention, saveBackupRetention } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { useAction, useFeatureGuard, useSavedNote } from "../../kit";

export interface RetentionValues extends BackupRetention {
  /** What is typed; the stored one is never shown. */
  password: string;
}

/** How many backups are kept and what protects them. Backup Now goes by what stands here, whether it is saved or not. */
export function useRetention() {
  const may = useFeatureGuard("Backup");
  const [values, setValues] = useState<RetentionValues>(() => ({ ...getBackupRetention(), password: "" }));
  const [hasPassword, setHasPassword] = useState(false);
  const [isSaved, saySaved] = useSavedNote();
  const { busy, run } = useAction("Backup options could not be saved.", showToast.error);

  useEffect(() => {
    // A failed question is passed over: `hasPassword` stays false, and encryption then asks for a
    // typed password.
    window.posDesktop?.backupPasswordSet?.().then(setHasPassword, () => {});
  }, []);

  const save = () =>
    run(async () => {
      const { keepCount, encrypt, password } = values;
      if (encrypt && !password && !hasPassword) {
        throw new Refusal("Enter a password to encrypt backups, or turn encryption off.");
      }
      if (encrypt && password && password.length < MIN_PASSWORD_LENGTH) {
        throw new Refusal("Choose a backup password of at least 6 characters.");
      }
      const saveBackupPassword = window.posDesktop?.saveBackupPassword;
      // With encryption on and nothing typed the host is not called, so the password it holds
      // stays. With encryption off it is called in any case, and typed text is not passed on.
      if (saveBackupPassword && (password || !encrypt)) {
        await saveBackupPassword(encrypt ? password : "");
        setHasPassword(encrypt);
      }
      // Comes after the password: if the host rejects that, encryption is not stored as switched
      // on without it.
      await saveBackupRetention(keepCount, encrypt);
      saySaved();
    });

  return {
    values,
    // Builds on the latest state, so two changes before the next render both count.
    change: (changes: Partial<RetentionValues>) => setValues((known) => ({ ...known, ...changes })),
    hasPassword,
    saving: { isSaved, isSaving: busy },
    save: () => void (may("edit") && save()),
  };
}

export type Retention = ReturnType<typeof useRetention>;
