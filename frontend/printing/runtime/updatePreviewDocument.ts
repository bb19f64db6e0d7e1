/** A page without what would run in it. */
export function receiptPreviewHtml(html: string): string {
  return html.replace(/<script\b[^>]*>[\s\S]*?<\/script\s*>/gi, "");
}

const FONTS = /<style data-receipt-fonts>[^<]*<\/style>/;

/** Makes a loaded page into another one. What is alike in both stays as it is, pictures and fonts among it. */
export function updatePreviewDocument(document: Document, html: string): void {
  // Nearly all of a page with Urdu in it is the font. A page that has it needn't read it again at every change.
  const fonts = document.querySelector("style[data-receipt-fonts]:not(:empty)");
  const unread = fonts ? html.replace(FONTS, "<style data-receipt-fonts></style>") : html;
  const next = new DOMParser().parseFromString(unread, "text/html");
  if (fonts) next.querySelector("style[data-receipt-fonts]")?.replaceWith(fonts.cloneNode(true));
  for (const script of next.querySelectorAll("script")) script.remove();
  patch(document.documentElement, next.documentElement);
}

function patch(live: ChildNode, next: ChildNode): void {
  if (live.nodeType !== next.nodeType || live.nodeName !== next.nodeName) {
    live.replaceWith(next.cloneNode(true));
    return;
  }
  if (live.nodeType !== Node.ELEMENT_NODE) {
    if (live.nodeValue !== next.nodeValue) live.nodeValue = next.nodeValue;
    return;
  }
  patchAttributes(live as Element, next as Element);

  const kept = Array.from(live.childNodes);
  const wanted = Array.from(next.childNodes);
  wanted.forEach((child, index) => {
    const counterpart = kept[index];
    if (counterpart) patch(counterpart, child);
    else live.appendChild(child.cloneNode(true));
  });
  for (const surplus of kept.slice(wanted.length)) surplus.remove();
}

function patchAttributes(live: Element, next: Element): void {
  for (const name of live.getAttributeNames()) if (!next.hasAttribute(name)) live.removeAttribute(name);
  for (const { name, value } of next.attributes) if (live.getAttribute(name) !== value) live.setAttribute(name, value);
}
