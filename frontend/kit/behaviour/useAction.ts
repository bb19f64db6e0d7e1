import { useRef, useState } from "react";
import { desktopMessage } from "../../core/desktopMessage";
import { showToast } from "../../core/showToast";

export interface Action {
  busy: boolean;
  /** The sentence for what went wrong, to be shown in an `ErrorLine`; empty while all is well. */
  error: string;
  setError(sentence: string): void;
  /** Does the work, never twice at a time; answers whether it worked. */
  run(work: () => Promise<unknown>): Promise<boolean>;
}

/**
 * Something that a screen does when it is asked to: whether it is under way, and what went wrong. Work that refuses
 * throws a `Refusal`, whose sentence is shown. Anything else that is thrown is a fault: it is logged, and `otherwise`
 * is shown. Where there is no room for an error line, `showToast.error` as `say` tells it.
 */
export function useAction(otherwise: string, say?: (sentence: string) => void): Action {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");
  const isUnderWay = useRef(false);
  const takeBack = useRef<() => void>(undefined);

  const run = async (work: () => Promise<unknown>) => {
    if (isUnderWay.current) return false;
    isUnderWay.current = true;
    setBusy(true);
    setError("");
    takeBack.current?.();
    takeBack.current = undefined;
    try {
      await work();
      return true;
    } catch (failure) {
      (say ?? setError)(desktopMessage(failure, otherwise));
      if (say === showToast.error) takeBack.current = showToast.errorRemover();
      return false;
    } finally {
      isUnderWay.current = false;
      setBusy(false);
    }
  };
  return { busy, error, setError, run };
}
