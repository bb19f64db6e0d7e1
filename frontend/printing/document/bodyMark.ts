/** What a receipt's page says of itself on its body, such as its paper. The fonts before it are a million letters. */
export function bodyMark(html: string, name: string): string | undefined {
  const start = html.indexOf("<body");
  return new RegExp(`data-${name}="([^"]*)"`).exec(html.slice(start, html.indexOf(">", start)))?.[1];
}
