import { memo, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { receiptPixelWidth } from "../designs/papers";
import { fitReceiptColumns } from "../document/fitReceiptColumns";
import { paginateReceiptDocument } from "../document/paginateReceiptDocument";
import { receiptPreviewHtml, updatePreviewDocument } from "./updatePreviewDocument";

interface Props {
  /** The receipt's complete page. Its scripts don't run here. */
  html: string;
  title?: string;
}

const FIRST_HEIGHT = 360;
/** The frame is longer than its receipt, in pixels. */
export const ROOM_BELOW = 8;

/** A receipt as it will print, as high as the receipt. It follows its page while that changes. */
export const ReceiptFrame = memo(function ReceiptFrame({ html, title = "Receipt preview" }: Props) {
  const [height, setHeight] = useState(FIRST_HEIGHT);
  const live = useLiveDocument(html, ({ contentDocument }) => {
    const body = contentDocument?.body;
    if (body) setHeight(Math.ceil(body.getBoundingClientRect().height) + ROOM_BELOW);
  });
  return (
    <iframe
      {...live}
      title={title}
      sandbox="allow-same-origin"
      scrolling="no"
      // A press must not take the keyboard into the page, where no scan is heard.
      className="pointer-events-none flex-none border-0 bg-white"
      style={{ width: receiptPixelWidth(html), height }}
    />
  );
});

const THUMBNAIL = { width: 128, height: 172 };

/** A small picture of the top of a receipt. */
export const ReceiptThumbnail = memo(function ReceiptThumbnail({ html, title }: Props) {
  const live = useLiveDocument(html);
  const width = receiptPixelWidth(html);
  const scale = THUMBNAIL.width / width;
  return (
    <span className="block overflow-hidden bg-white" style={THUMBNAIL}>
      <iframe
        {...live}
        title={title}
        sandbox="allow-same-origin"
        scrolling="no"
        loading="lazy"
        tabIndex={-1}
        aria-hidden
        className="pointer-events-none border-0 bg-white"
        style={{ width, height: THUMBNAIL.height / scale, scale: String(scale), transformOrigin: "0 0" }}
      />
    </span>
  );
});

/**
 * Shows a receipt's page in a frame that is loaded once: every later page is made out of the one before. `measure` runs
 * whenever the size of what is shown may have changed.
 */
function useLiveDocument(html: string, measure?: (frame: HTMLIFrameElement) => void) {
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
