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

/**
 * In the shop's own window a blank window has no place of its own: whatever writes a page into one gets the print
 * window of the host.
 */
export function installPrintWindow(target: Window): void {
  const openPrintWindow = target.posDesktop?.openPrintWindow;
  if (!openPrintWindow) return;
  const openAddress = target.open.bind(target);
  target.open = (address, ...options) => {
    const isBlank = !address || String(address) === "about:blank";
    return isBlank ? collectingWindow((html) => openPrintWindow(html)) : openAddress(address, ...options);
  };
}

/** Takes a page as a blank window does, and hands it on once it is whole. */
function collectingWindow(show: (html: string) => Promise<boolean>): Window {
  let html = "";
  const nothing = () => undefined;
  const document = {
    write: (...parts: string[]) => {
      html += parts.join("");
    },
    writeln: (...parts: string[]) => {
      html += `${parts.join("")}\n`;
    },
    open: () => document,
    close: () => {
      show(html).catch(nothing);
      html = "";
    },
  };
  return {
    document,
    closed: false,
    focus: nothing,
    blur: nothing,
    close: nothing,
    print: nothing,
  } as unknown as Window;
}
