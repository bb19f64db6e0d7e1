import { useCallback, useState } from "react";

/**
 * For something that opens over the page: answers what gives the focus back to where it was before. Nothing happens
 * when that element is gone, or when somebody else has taken the focus since.
 */
export function useFocusReturn(): (closing?: Event) => void {
  const [before] = useState(() => document.activeElement);
  return useCallback(
    (closing) => {
      closing?.preventDefault();
      if (document.activeElement !== document.body) return;
      if (before instanceof HTMLElement && before.isConnected) before.focus();
    },
    [before],
  );
}
