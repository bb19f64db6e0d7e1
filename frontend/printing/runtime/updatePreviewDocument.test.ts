// @vitest-environment jsdom
import { expect, test } from "vitest";
import { receiptPreviewHtml, updatePreviewDocument } from "./updatePreviewDocument";

/**
 * `body` continues the opening body tag: it starts with the attributes and has to close the tag
 * itself.
 */
const page = (body: string, style = "p{}") =>
  `<html><head><style data-receipt-fonts>@font-face{}</style><style>${style}</style></head><body ${body}</body></html>`;

test("a page becomes another one, and keeps the nodes that both have", () => {
  const live = new DOMParser().parseFromString(
    page(`data-paper="80mm" lang="en"><img src="logo"><p>Old</p><div>Rows</div><i>1</i><i>2</i>`),
    "text/html",
  );
  // The picture, the text inside the paragraph and the text of the first style, which is the
  // font's.
  const kept = () => [
    live.querySelector("img"),
    live.querySelector("p")?.firstChild,
    live.querySelector("style")?.firstChild,
  ];
  const before = kept();
  const next = page(`data-paper="A5"><img src="logo"><p>New</p><table><tbody></tbody></table><i>1</i>`, "p{top:0}");
  // The script is only in the page handed over, so the comparison below also shows that it was
  // dropped.
  updatePreviewDocument(live, next.replace("</body>", "<script>print()</script></body>"));

  expect(live.documentElement.outerHTML).toBe(
    new DOMParser().parseFromString(next, "text/html").documentElement.outerHTML,
  );
  // `toBe` compares identity: "Old" has to become "New" within the same text node.
  kept().forEach((node, index) => {
    expect(node).toBe(before[index]);
  });
});

test("nothing of a preview's page can run", () => {
  // Covers capitals, attributes, a space in the closing tag and a line break within a script.
  expect(receiptPreviewHtml(`a<SCRIPT nonce="x">1</script >b<script>2\n</script>c`)).toBe("abc");
});
