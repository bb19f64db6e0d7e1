import { usePosShortcuts } from "../../core/settings/usePosShortcuts";

/** The key that completes the sale. */
export function PosCheckoutShortcut() {
  const { checkout } = usePosShortcuts();
  return (
    checkout && (
      <kbd className="kbd" aria-label="Complete sale shortcut">
        {checkout}
      </kbd>
    )
  );
}
