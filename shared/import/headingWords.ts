/** What people write in several ways. */
const SAME_WORDS: readonly (readonly [RegExp, string])[] = [
  [/\b(?:whole sale|w ?s(?:ale)?)\b/g, "wholesale"],
  [/\bstock item\b/, "item"],
  [/\bin shop\b/, "in hand"],
  [/\bcon(?= (?:price|rate)\b)/, "consumer"],
  [/\bmax(?:imum)? retail(?: price)?\b/g, "mrp"],
  // "Sale Rs." is one, and "Balance (Rs.)" no stock.
  [/\b(?:rs|pkr|rupee|prc)\b/g, "price"],
  [/^s ?(?=(?:rate|price)\b)/, "sale "],
  [/^p ?(?=(?:rate|price)\b)/, "purchase "],
  [/^t ?(?=(?:rate|price)\b)/, "trade "],
  [/^r ?(?=(?:rate|price)\b)/, "retail "],
];

/**
 * The words of a column's name, each as of one: "Prices (Rs)", "product_price" and "ProductPrice" have "price", and "M.R.P." is
 * one word. What is written together is parted where it consists of known words, as "saleprice" does.
 */
export function headingWords(heading: string, known: ReadonlySet<string>): string[] {
  const apart = heading
    .replace(/['’]s\b/gi, "")
    .replace(/\b([a-z])[./] ?(?=[a-z]\b)/gi, "$1")
    .replace(/([a-z])(?=[A-Z])|([A-Z])(?=[A-Z][a-z])/g, "$1$2 ")
    .toLowerCase();
  const words = (apart.match(/[a-z]+|\d+/g) ?? []).flatMap((word) => partsOf(word, known) ?? singular(word));
  return SAME_WORDS.reduce((text, [written, meant]) => text.replace(written, meant), words.join(" "))
    .split(" ")
    .filter(Boolean);
}

const singular = (word: string): string =>
  word.length < 4
    ? word
    : word
        .replace(/ies$/, "y")
        .replace(/(x|ss|ch|sh)es$/, "$1")
        .replace(/([^su])s$/, "$1");

const LONGEST = 30;

/** The known words that a word consists of, if it consists of nothing else. */
function partsOf(word: string, known: ReadonlySet<string>): string[] | undefined {
  if (known.has(singular(word))) return [singular(word)];
  if (word.length > LONGEST) return undefined;
  for (let end = word.length - 1; end > 1; end--) {
    const first = singular(word.slice(0, end));
    const rest = known.has(first) && partsOf(word.slice(end), known);
    if (rest) return [first, ...rest];
  }
  return undefined;
}
