import { Unplug } from "lucide-react";
import { useHostGone } from "../../core/bridge";

/** Stands there for as long as the program behind the screens is gone: they look healthy, but nothing can be stored. */
export function HostGone() {
  if (!useHostGone()) return null;
  return (
    <div role="alert" className="notice-bar bg-bad-soft font-strong text-bad">
      <Unplug size={16} aria-hidden />
      The shop isn't connected: nothing can be sold or saved. Close this window and open the shop again.
    </div>
  );
}
