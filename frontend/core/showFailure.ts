import { desktopMessage } from "./desktopMessage";
import { showToast } from "./showToast";

/** Says why something failed: in the words of whoever refused it, else in the caller's. */
export function showFailure(error: unknown, otherwise: string): void {
  showToast.error(desktopMessage(error, otherwise));
}

/** The same for what is put right and tried again: once that has worked, it must not look as if it had failed. */
export function showRefusal(error: unknown, otherwise: string): void {
  showToast.question(desktopMessage(error, otherwise), "error", 8_000);
}
