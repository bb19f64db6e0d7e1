import { useState } from "react";
import { desktopMessage } from "../core/desktopMessage";

/** For a form that does one thing at a time: whether it is under way, and the sentence for what went wrong. */
export function useAction(messageOf: (failure: unknown) => string) {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");

  const run = async (work: () => Promise<void>) => {
    setBusy(true);
    setError("");
    try {
      await work();
    } catch (failure) {
      setError(messageOf(failure));
    }
    setBusy(false);
  };
  return { busy, error, setError, run };
}

/** The failure's own sentence, or this one when it has none. */
export const orElse = (fallback: string) => (failure: unknown) => desktopMessage(failure, fallback);
