/*
 * Draws a row of tabs, each with a button that shows it and one that closes it. It holds no state:
 * both clicks hand the whole tab to the parent, which decides what is shown and whether closing
 * needs a question first.
 */
import { X } from "lucide-react";
import { IconButton } from "../../kit";
import { labelFor } from "./labelFor";
import type { WorkTab } from "./WorkTabSurface";

interface Props {
  tabs: readonly WorkTab[];
  shown: string;
  onShow(tab: WorkTab): void;
  onClose(tab: WorkTab): void;
}

export function TabStrip({ tabs, shown, onShow, onClose }: Props) {
  return (
    <div role="tablist" aria-label="Work tabs" className="flex flex-none gap-1 px-3 pt-2">
      {tabs.map((tab) => {
        const label = labelFor(tab.path);
        // The path is a tab's identity, here and as the list key, so two open tabs must not share
        // one.
        const isShown = tab.path === shown;
        return (
          <div key={tab.path} role="none" className="tab min-w-0 pr-1" data-state={isShown ? "active" : undefined}>
            <button
              type="button"
              role="tab"
              aria-selected={isShown}
              className="h-full truncate"
              onClick={() => onShow(tab)}
            >
              {label}
            </button>
            <IconButton icon={X} label={`Close ${label} tab`} className="size-5" onClick={() => onClose(tab)} />
          </div>
        );
      })}
    </div>
  );
}
