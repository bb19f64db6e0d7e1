import type { RestoreAnswer } from "../../../shared/bridge/storeChannel";
import { showToast } from "../../core/showToast";

/** How long news of what was replaced can be read, and those that leave something to do. */
const READING_MS = 2_500;
const LONG_READING_MS = 10_000;

let readingMs = READING_MS;

/** Tells whoever has brought another shop to this PC that its backups don't go where those of the former one went. */
export function sayCopiesEnded({ copiesEnded }: RestoreAnswer): void {
  if (!copiesEnded) return;
  readingMs = LONG_READING_MS;
  showToast.warning(
    "This is another shop's data, so backups are not copied to Google Drive any more. Connect this shop's own account on the page Backup.",
    LONG_READING_MS,
  );
}

/**
 * After the shop's data was replaced: signs everybody out, since the accounts may be others now, and loads the page anew,
 * at once or when the news can have been read. Nothing that fails here changes what was replaced.
 */
export function startAnew(hasNews: boolean): void {
  const start = async () => {
    // In the preview the window itself remembers who is signed in.
    sessionStorage.removeItem("pos_user");
    await window.posDesktop?.setSession?.(null).catch((error) => console.error("The session did not end.", error));
    location.reload();
  };
  setTimeout(start, hasNews ? readingMs : 0);
}
