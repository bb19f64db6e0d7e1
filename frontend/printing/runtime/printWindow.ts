import { showToast } from "../../core/showToast";

/** Shows a page in a window of its own, from which it is printed or saved as a PDF. Answers whether one opened. */
export async function openHtmlWindow(html: string, title?: string): Promise<boolean> {
  const openPrintWindow = window.posDesktop?.openPrintWindow;
  if (openPrintWindow) {
    const isOpen = await openPrintWindow(html, title);
    if (!isOpen) showToast.error("Print window could not be opened.");
    return isOpen;
  }
  const opened = window.open("", "_blank");
  if (!opened) {
    showToast.error("Allow pop-ups to print this page.");
    return false;
  }
  opened.document.write(html);
  opened.document.close();
  return true;
}
