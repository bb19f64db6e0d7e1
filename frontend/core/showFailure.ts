import { desktopMessage } from "./desktopMessage";
import { showToast } from "./showToast";

/** Says why something failed: in the words of whoever refused it, else in the caller's. */
export function showFailure(error: unknown, otherwise: string): void {
  showToast.error(desktopMessage(error, otherwise));
}
