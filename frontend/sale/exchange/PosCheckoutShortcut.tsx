import { usePosShortcuts } from "../../core/settings/usePosShortcuts";
import { useSaleDraft } from "../screen/saleDraft";

/** The key that completes the sale; the split payment has the keys to itself. */
export function PosCheckoutShortcut() {
  const { checkout } = usePosShortcuts();
  const [showSplit] = useSaleDraft("showSplit");
  return (
    checkout &&
    !showSplit && (
      <kbd className="kbd" aria-label="Complete sale shortcut">
        {checkout}
      </kbd>
    )
  );
}
