/**
 * Cuts the paper where the receipt ends. Its text travels within the receipt's page and runs there: it uses nothing but
 * the page.
 */
export function setRollLength(document: Document, widthMm: number): void {
  const MM_PER_PIXEL = 25.4 / 96;
  // A pixel more than it is: a rounding must not put the last line on a second page.
  const height = (Math.ceil(document.body.getBoundingClientRect().height) + 1) * MM_PER_PIXEL;
  const style = document.createElement("style");
  // Printing systems turn a page that is wider than long.
  style.textContent = `@page { size: ${widthMm}mm ${Math.max(height, widthMm + 1).toFixed(2)}mm }`;
  document.head.append(style);
}
