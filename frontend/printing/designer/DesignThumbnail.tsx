import { memo, useEffect, useMemo, useRef, useState } from "react";
import type { ShopProfile } from "../../core/settings";
import { ReceiptThumbnail } from "../runtime/ReceiptFrame";
import { sampleReceiptHtml } from "../runtime/receiptPages";
import type { Sample } from "./sample";
import type { ShownDesign } from "./shownDesign";

interface Props {
  title: string;
  design: ShownDesign;
  sample: Sample;
  /** Whose receipt it is: a new one draws the picture again. */
  shop: ShopProfile;
}

/** A small picture of a design. There are many, so that each is drawn when it first comes into view. */
export const DesignThumbnail = memo(function DesignThumbnail({ title, ...picture }: Props) {
  const place = useRef<HTMLSpanElement>(null);
  const [isSeen, setSeen] = useState(false);
  useEffect(() => {
    const sight = new IntersectionObserver(
      (entries) => entries.some((entry) => entry.isIntersecting) && setSeen(true),
      {
        rootMargin: "200px",
      },
    );
    if (place.current) sight.observe(place.current);
    return () => sight.disconnect();
  }, []);
  return (
    <span ref={place} className="mx-auto block h-43 w-32 border border-border bg-white">
      {isSeen && <Picture title={title} {...picture} />}
    </span>
  );
});

function Picture({ title, design, sample, shop }: Props) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the receipt reads the shop's details itself
  const html = useMemo(() => sampleReceiptHtml({ ...design, ...sample }), [design, sample, shop]);
  return <ReceiptThumbnail html={html} title={title} />;
}
