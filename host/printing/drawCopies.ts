import { availableParallelism } from "node:os";
import type { PageSize } from "../../shared/bridge/printMethods";
import { joinPdfs } from "../desktop/joinPdfs";
import type { PageRenderer } from "../desktop/types";

const MARK = '<section data-copies="';
/** A browser page is opened in the time in which another one draws so many. */
const WORTH_A_PAGE = 250;

/**
 * Draws a document, such as labels, whose pages say how often they are printed: each of them once, and many of them in
 * parts side by side. Left to itself a browser takes half a minute for 2,000 labels.
 */
export async function drawCopies(renderer: PageRenderer, html: string, paper: PageSize): Promise<Buffer> {
  const [head = "", ...pages] = html.split(new RegExp(`(?=${MARK})`));
  const copies = pages.map((page) => Number.parseInt(page.slice(MARK.length), 10));
  if (copies.length < WORTH_A_PAGE && copies.every((often) => often === 1)) return renderer.toPdf(html, paper);

  const end = html.slice(html.lastIndexOf("</section>") + "</section>".length);
  const once = pages.map((page) => page.replace(end, "").replace(/ data-copies="\d+"/, ""));
  const most = Math.ceil(availableParallelism() / 2);
  const count = Math.max(1, Math.min(most, Math.floor(once.length / WORTH_A_PAGE)));
  const size = Math.ceil(once.length / count);
  const parts = Array.from({ length: Math.ceil(once.length / size) }, (_, part) =>
    renderer.toPdf([head, ...once.slice(part * size, (part + 1) * size), end].join(""), paper),
  );
  return joinPdfs(await Promise.all(parts), copies);
}
