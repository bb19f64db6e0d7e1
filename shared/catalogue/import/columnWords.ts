import { headingWords } from "../../import/headingWords";

const wordsOf = <Line extends string>(lines: Record<Line, string>) =>
  Object.fromEntries(Object.entries<string>(lines).map(([line, words]) => [line, words.split(" ")])) as {
    [Each in Line]: string[];
  };

const CARTONS = "carton ctn case cs peti bori box";

/** What a column of a list of goods is. The first line that has one of its words says it; those of `none` are something else. */
const PRICES = wordsOf({
  none:
    `total amount value profit margin old previous udhaar udhar credit instalment installment ${CARTONS} dozen doz code ` +
    "date",
  /** What customers pay, */
  sold: "discounted sale selling sell sold sp farokht frokht bikri bechne",
  /** what the shop does, */
  bought: "cost cp buy buying purchase pur purch kharid khareed landing nlc raw",
  net: "net",
  trade: "tp trade ptr",
  dealer: "dealer dp supplier",
  wholesale: "wholesale thok",
  /** and customers again. */
  retail: "retail rp parchoon",
  own: "our",
  printed: "mrp rrp srp msrp mop list regular max suggested consumer customer user public shelf tag",
  plain: "price rate pricing qeemat qimat new shop",
});
export type PriceLine = Exclude<keyof typeof PRICES, "none">;

/** Of these words one stands for a price, whatever else a name has. "Sale Date" and "Net Weight" are none, */
const SURE = new Set("price rate pricing qeemat qimat cost cp sp tp dp ptr rp mrp rrp srp msrp mop nlc".split(" "));
/** and "Purchase" and "Sale" alone are quantities in stock registers, unlike these. */
const SURE_ALONE = new Set(
  "retail parchoon wholesale thok trade dealer kharid khareed farokht frokht bikri landing buying selling".split(" "),
);
const PERCENTAGE = /\b(?:tax|gst|vat|discount) rate\b/;

const GOODS = wordsOf({
  none:
    "supplier vendor seller customer party company manufacturer maker category group class department store shop branch user " +
    "code id no number sr sl type date time image picture photo link url file qty quantity price rate cost amount total " +
    "value unit size color colour generic salt formula barcode variant option parent city area weight tag status tax",
  model: "model",
  brand: "brand",
  description: "description desc",
  title: "title",
  name: "name naam",
  good: "item product article medicine drug mobile phone handset good commodity particular dawai cheez saman",
});

const STOCK = wordsOf({
  none:
    "value amount price rate cost sale sold purchase purchased pur order ordered reorder low min minimum max moq alert status " +
    `${CARTONS} pack packing code id no date received returned return issued inward outward out damaged bonus free offer scheme`,
  opening: "opening",
  stock:
    "closing cl remaining physical hand available stock quantity qty balance bal stk inventory pair pcs tadad tadaad mojood",
});

/** They add nothing to what a name says. */
const FILLERS = "of the in on per for at to and incl current total level unit piece pc each detail ka ki ke".split(" ");

const KNOWN = new Set([
  ...[PRICES, GOODS, STOCK].flatMap((lines) => Object.values<string[]>(lines).flat()),
  ...FILLERS,
]);

export interface Worded<Line> {
  line: Line;
  /** How late the word stands in its line. */
  place: number;
  /** How many words the name has besides that don't belong to such a column. */
  others: number;
}

function worded<Line extends string>(
  words: readonly string[],
  lines: Readonly<Record<Line, readonly string[]>>,
): Worded<Exclude<Line, "none">> | undefined {
  const line = (Object.keys(lines) as Line[]).find((each) => lines[each].some((word) => words.includes(word)));
  if (line === undefined || line === "none") return undefined;
  // "Product Price" and "Item Qty" say no more than "Price" and "Qty".
  const own = new Set<string>([...Object.values<readonly string[]>(lines).flat(), ...GOODS.good, ...FILLERS]);
  return {
    line: line as Exclude<Line, "none">,
    place: lines[line].findIndex((word) => words.includes(word)),
    others: words.filter((word) => !own.has(word)).length,
  };
}

/** Which price a column holds by its name. */
export function pricedAs(heading: string): Worded<PriceLine> | undefined {
  const words = headingWords(heading, KNOWN);
  const found = worded(words, PRICES);
  if (!found || PERCENTAGE.test(words.join(" "))) return undefined;
  // "Net" is one, "Net Sale" isn't.
  const isSure = (word: string) => SURE_ALONE.has(word) || found.line === "net";
  const isPrice = words.some((word) => SURE.has(word) || (found.others === 0 && isSure(word)));
  if (!isPrice) return undefined;
  // "Price" and "Rate" say the same, unlike "TP" and "Trade": what else a name has tells two of them apart, and their figures.
  return found.line === "plain" ? { ...found, place: 0 } : found;
}

/** Whether a column holds what a whole carton costs. */
export function isCartonPrice(heading: string): boolean {
  const words = headingWords(heading, KNOWN);
  return words.some((word) => SURE.has(word)) && CARTONS.split(" ").some((word) => words.includes(word));
}

const PACKS = new Set("pack packing size strength potency dosage form".split(" "));

/** Whether a column tells a medicine of 250 mg from one of 500. */
export const tellsPacks = (heading: string): boolean => headingWords(heading, KNOWN).some((word) => PACKS.has(word));

/** How a column names the goods. */
export const namedAs = (heading: string) => worded(headingWords(heading, KNOWN), GOODS);

/** How a column counts them. */
export function countedAs(heading: string) {
  const words = headingWords(heading, KNOWN);
  // "Stock In" and "In Qty" are what has come.
  const isMove = words.at(-1) === "in" || /^in (?:quantity|qty)\b/.test(words.join(" "));
  // "PCS RATE" and "Pcs MRP" aren't pieces.
  return isMove || pricedAs(heading) ? undefined : worded(words, STOCK);
}

/** Whether a name has nothing but words of such lists, and says what its column is, be it the price of a carton. */
export function isWorded(heading: string): boolean {
  const words = headingWords(heading, KNOWN);
  const saysWhat = words.some((word) => SURE.has(word)) || [pricedAs, namedAs, countedAs].some((as) => as(heading));
  return saysWhat && words.every((word) => KNOWN.has(word));
}
