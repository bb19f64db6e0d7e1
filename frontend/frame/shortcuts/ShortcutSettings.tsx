import { CustomShortcutsSettings } from "./CustomShortcutsSettings";
import { PosShortcutsSettings } from "./PosShortcutsSettings";

/** The settings tab of the keyboard: the shop's function keys, and the person's own combinations. */
export function ShortcutSettings() {
  return (
    <div className="grid gap-3">
      <PosShortcutsSettings />
      <CustomShortcutsSettings />
    </div>
  );
}
