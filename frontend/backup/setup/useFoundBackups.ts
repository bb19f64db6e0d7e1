import { useEffect, useState } from "react";
import type { BackupFileEntry } from "../../../shared/bridge/backupMethods";

interface Found {
  /** Nothing while the search runs. */
  files?: readonly BackupFileEntry[];
  /** The folder that the person has chosen; none for the usual ones. */
  folder?: string;
  /** The path of the file that is marked. */
  chosen: string;
}

/** The backup files to choose from: those that the host finds by itself, or those of a chosen folder. */
export function useFoundBackups(initial: readonly BackupFileEntry[] | undefined) {
  const [found, setFound] = useState<Found>({ files: initial, chosen: initial?.[0]?.path ?? "" });

  useEffect(() => {
    if (initial) return;
    const take = (files: readonly BackupFileEntry[]) =>
      setFound((known) => (known.files ? known : { files, chosen: known.chosen || (files[0]?.path ?? "") }));
    const search = window.posDesktop?.findSetupBackups?.() ?? Promise.resolve([]);
    search.then(take, () => take([]));
  }, [initial]);

  return {
    ...found,
    choose: (path: string) => setFound({ ...found, chosen: path }),
    /** Answers whether another folder was chosen. */
    async browse(): Promise<boolean> {
      const answer = await window.posDesktop?.browseSetupBackups?.().catch(() => null);
      if (!answer) return false;
      setFound({ ...answer, chosen: answer.files[0]?.path ?? "" });
      return true;
    },
  };
}

export type FoundBackups = ReturnType<typeof useFoundBackups>;
