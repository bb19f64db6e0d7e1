import { useCallback, useEffect, useState } from "react";

const SAID_FOR_MS = 1_500;

/** Whether something was saved a moment ago, and how to say that it was. */
export function useSavedNote(): [isSaved: boolean, saySaved: () => void] {
  const [savedAt, setSavedAt] = useState<number>();
  useEffect(() => {
    if (savedAt === undefined) return;
    const timer = setTimeout(() => setSavedAt(undefined), SAID_FOR_MS);
    return () => clearTimeout(timer);
  }, [savedAt]);
  return [savedAt !== undefined, useCallback(() => setSavedAt(performance.now()), [])];
}
