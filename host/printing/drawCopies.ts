import { availableParallelism } from "node:os";
import type { PageSize } from "../../shared/bridge/printMethods";
import { joinPdfs } from "../desktop/joinPdfs";
import type { PageRenderer } from "../desktop/types";

const MARK = '<section data-copies="';
/** Fewer pages are drawn before another browser page has opened. */
const LEAST = 100;

/**
 * Draws a document, such as labels, whose pages say how often they are printed: each of them once, and many of them in
 * parts side by side. Left to itself a browser takes half a minute for 2,000 labels.
 */
export async function drawCopies(renderer: PageRenderer, html: string, paper: PageSize): Promise<Buffer> {
  const [head = "", ...pages] = html.split(new RegExp(`(?=${MARK})`));
  const copies = pages.map((page) => Number.parseInt(page.slice(MARK.length), 10));
  if (copies.length <= LEAST && copies.every((often) => often === 1)) return renderer.toPdf(html, paper);

  const end = html.slice(html.lastIndexOf("</section>") + "</section>".length);
  const once = pages.map((page) => page.replace(end, "").replace(/ data-copies="\d+"/, ""));
  const size = Math.max(LEAST, Math.ceil(once.length / Math.ceil(availableParallelism() / 2)));
  const parts = Array.from({ length: Math.ceil(once.length / size) }, (_, part) =>
    renderer.toPdf([head, ...once.slice(part * size, (part + 1) * size), end].join(""), paper),
  );
  return joinPdfs(await Promise.all(parts), copies);
}
