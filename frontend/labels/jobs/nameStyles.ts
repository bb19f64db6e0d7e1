import type { Piecewise } from "../../../shared/piecewise";
import type { PreparedLabel } from "./labelBatch";

/** Texts that somebody has typed can't look like this: their quotes are escaped. */
const STYLED = /(?: class="([^"]*)")? style="([^"]*)"/g;

/**
 * The labels with names for their styles, and what the names stand for. Labels of one design share nearly all of them,
 * which are more than half of their markup: the page holds each once.
 */
export function* nameStyles(
  labels: readonly PreparedLabel[],
): Piecewise<{ labels: PreparedLabel[]; styleSheet: string }> {
  const names = new Map<string, string>();
  const nameOf = (style: string) => {
    const name = names.get(style) ?? `s${names.size}`;
    names.set(style, name);
    return name;
  };
  const named: PreparedLabel[] = [];
  for (const { html, qty } of labels) {
    const shorter = html.replace(STYLED, (_, own: string | undefined, style: string) => {
      return ` class="${own ? `${own} ` : ""}${nameOf(style)}"`;
    });
    named.push({ html: shorter, qty });
    yield;
  }
  return { labels: named, styleSheet: [...names].map(([style, name]) => `.${name} { ${style} }`).join("\n") };
}
