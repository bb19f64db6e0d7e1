import { useState } from "react";

/**
 * A field that is saved when it is left: what it shows, and what it does. What was typed stands in it until it is
 * stored; otherwise it follows the store. `save` answers whether the text was stored.
 */
export function useLeftField(stored: string, save: (typed: string) => Promise<boolean>) {
  const [draft, setDraft] = useState<string>();
  const leave = async () => {
    // A text typed meanwhile is saved when that one is left.
    if (draft !== undefined && (await save(draft))) setDraft((now) => (now === draft ? undefined : now));
  };
  return {
    value: draft ?? stored,
    onChange: setDraft as (typed: string) => void,
    onBlur: leave,
    onKeyDown: ({ key }: { key: string }) => void (key === "Enter" && leave()),
  };
}
