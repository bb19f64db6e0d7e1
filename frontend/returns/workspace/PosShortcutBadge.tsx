import type { PosAction } from "../../core/settings";
import { usePosShortcuts } from "../../core/settings/usePosShortcuts";
import { Kbd } from "../../kit";

/** The key that the shop has chosen for an action; nothing while it has none. */
export function PosShortcutBadge({ action }: { action: PosAction }) {
  const key = usePosShortcuts()[action];
  return key && <Kbd>{key}</Kbd>;
}

/** The key with what it does; nothing while there is no key. */
export function PosShortcutHint({ action, label }: { action: PosAction; label: string }) {
  const key = usePosShortcuts()[action];
  return (
    key && (
      <span>
        <Kbd>{key}</Kbd> {label}{" "}
      </span>
    )
  );
}
