import { escapeHtml } from "../../../shared/escapeHtml";
import type { Size } from "./labelSheets";

/** Thousands of labels are a few, many times: the page holds each of them once, and repeats it by itself. */
const REPEAT = `<script>
for (const each of document.querySelectorAll("[data-copies]"))
  for (let copies = each.dataset.copies; copies > 1; copies--) each.after(each.cloneNode(true));
</script>`;

/** For whoever looks at the labels first: the page opens the dialog for printing by itself. */
const PRINT_ITSELF = '<script>addEventListener("load", () => setTimeout(() => print(), 100))</script>';

interface Options {
  title: string;
  paper: Size;
  /** What the labels' own names for styles stand for. */
  styleSheet?: string;
  printsItself?: boolean;
}

/** A whole document of labels; each of `pages` goes on papers of its own. */
export function labelDocument(
  pages: readonly string[],
  { title, paper, styleSheet = "", printsItself = false }: Options,
): string {
  return `<!doctype html>
<html lang="en" dir="ltr">
<head><meta charset="utf-8"><title>${escapeHtml(title)}</title><style>
@page { size: ${paper.width}mm ${paper.height}mm; margin: 0 }
* { box-sizing: border-box; margin: 0; padding: 0; print-color-adjust: exact }
body { background: #fff }
section { overflow: hidden; contain: strict; break-after: page }
section:last-of-type { break-after: auto }
.label { overflow: hidden }
${styleSheet}
</style></head>
<body>${pages.join("")}${REPEAT}${printsItself ? PRINT_ITSELF : ""}</body>
</html>`;
}
