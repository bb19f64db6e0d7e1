let dialog: HTMLDialogElement | undefined;

/** Says that a newer window works with the shop, and offers to take it back. Nothing else can be pressed meanwhile. */
export function showTakenOver(): void {
  if (dialog) return;
  dialog = document.createElement("dialog");
  dialog.className = "popup-surface popup-dialog m-auto";
  const title = document.createElement("h2");
  title.className = "text-lg font-strong";
  title.textContent = "The shop is open elsewhere";
  const text = document.createElement("p");
  text.className = "mt-1 mb-4 text-muted";
  text.textContent = "Another window on this PC works with the shop now. This one waits.";
  const button = document.createElement("button");
  button.className = "btn btn-main";
  button.textContent = "Use it here";
  // A page that loads anew is the newest one.
  button.onclick = () => location.reload();
  dialog.append(title, text, button);
  // The Escape key closes dialogs.
  dialog.onclose = () => dialog?.showModal();
  document.body.append(dialog);
  dialog.showModal();
}
