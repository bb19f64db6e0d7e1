let dialog: HTMLDialogElement | undefined;
/** Who was signed in when this window lost the shop; undefined while that is not known. */
let lostBy: string | null | undefined;
let takeBack: (userId: string | null) => Promise<boolean>;

/** How a window takes the shop back with all that stands on its screens. It answers whether it could. */
export function takeBackBy(work: typeof takeBack): void {
  takeBack = work;
}

/** Says that a newer window works with the shop, and offers to take it back. Nothing else can be pressed meanwhile. */
export function showTakenOver(userId?: string | null): void {
  // A refused call can be quicker than the host's own word, which alone names her.
  if (userId !== undefined) lostBy = userId;
  if (dialog) return;
  dialog = document.createElement("dialog");
  // A dialog that was open before it has taken the pointer from the page.
  dialog.className = "popup-surface popup-dialog pointer-events-auto m-auto";
  const title = document.createElement("h2");
  title.className = "text-lg font-strong";
  title.textContent = "The shop is open elsewhere";
  const text = document.createElement("p");
  text.className = "mt-1 mb-4 text-muted";
  text.textContent = "Another window on this PC works with the shop now. This one waits.";
  const button = document.createElement("button");
  button.className = "btn btn-main";
  button.textContent = "Use it here";
  button.onclick = async () => {
    button.disabled = true;
    const isBack = lostBy !== undefined && (await takeBack(lostBy).catch(() => false));
    // The browser may ask about open work first, and somebody may stay with it.
    button.disabled = false;
    // A page that loads anew is the newest one.
    if (!isBack) return location.reload();
    // So the cursor goes back to where it was.
    dialog?.close();
    dialog?.remove();
    dialog = undefined;
  };
  dialog.append(title, text, button);
  // The Escape key closes dialogs.
  dialog.onclose = () => dialog?.showModal();
  document.body.append(dialog);
  dialog.showModal();
}
