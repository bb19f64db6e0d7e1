import { memo, useState } from "react";
import { receiptPixelWidth } from "../designs/papers";
import { useLiveDocument } from "./useLiveDocument";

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
