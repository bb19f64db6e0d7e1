import { useState } from "react";

/**
 * The form or question that is open over a screen, how one is opened, and how this one is closed: however late that is
 * done, it closes nothing that was opened since.
 */
export function useOpened<Opened extends object>() {
  const [opened, open] = useState<Opened | null>(null);
  const close = () => open((now) => (now === opened ? null : now));
  return [opened, open, close] as const;
}
