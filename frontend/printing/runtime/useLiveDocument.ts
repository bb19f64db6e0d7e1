import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { fitReceiptColumns } from "../document/fitReceiptColumns";
import { paginateReceiptDocument } from "../document/paginateReceiptDocument";
import { receiptPreviewHtml, updatePreviewDocument } from "./updatePreviewDocument";

/**
 * Shows a receipt's page in a frame that is loaded once: every later page is made out of the one before. `measure` runs
 * whenever the size of what is shown may have changed.
 */
export function useLiveDocument(html: string, measure?: (frame: HTMLIFrameElement) => void) {
  const [srcDoc] = useState(() => receiptPreviewHtml(html));
  const [isLoaded, setLoaded] = useState(false);
  const frame = useRef<HTMLIFrameElement>(null);

  const measureNow = useEffectEvent(() => {
    if (frame.current) measure?.(frame.current);
  });
  // What the page's own script would do if it ran here, so that what is shown is what prints.
  const layOut = useEffectEvent((page: Document) => {
    if (page.body.dataset.fitColumns === "true") fitReceiptColumns(page);
    paginateReceiptDocument(page);
    measureNow();
  });

  useLayoutEffect(() => {
    const page = frame.current?.contentDocument;
    if (!isLoaded || !page) return;
    updatePreviewDocument(page, html);
    layOut(page);
  }, [isLoaded, html]);

  const isMeasured = measure !== undefined;
  useEffect(() => {
    const page = frame.current?.contentDocument;
    if (!isLoaded || !isMeasured || !page) return;
    let isShown = true;
    const sizes = new ResizeObserver(measureNow);
    sizes.observe(page.body);
    page.fonts.ready.then(() => isShown && layOut(page));
    return () => {
      isShown = false;
      sizes.disconnect();
    };
  }, [isLoaded, isMeasured]);

  return { srcDoc, ref: frame, onLoad: () => setLoaded(true) };
}
