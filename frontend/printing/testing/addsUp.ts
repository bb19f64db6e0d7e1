/** A row of a printed receipt below its items. */
interface PrintedRow {
  label: string;
  text: string;
  /** Not a number where the row has none. */
  amount: number;
}

/** What is printed, what whoever adds it up gets, and how many rupees may lie between them. */
type Comparison = [what: string, printed: number | undefined, counted: number, apart?: number];

/**
 * Answers a list of one or none, so that a comparison that doesn't apply can be spread away.
 */
const when = (isSo: boolean, comparison: Comparison): Comparison[] => (isSo ? [comparison] : []);

/** "-Rs. 1,234", "+Rs. 5", "1,234.5" */
function amountOf(text = ""): number {
  // "-Rs. 1,234" gives the sign "-" and the digits "1,234", thus -1234. Text without a digit gives
  // NaN and not 0, so a missing amount can't pass for a zero.
  const [, sign, digits = ""] = /([+-]?)(?:Rs\. )?(\d[\d,]*(?:\.\d+)?)/.exec(text) ?? [];
  return digits ? Number(`${sign}${digits.replaceAll(",", "")}`) : Number.NaN;
}

const wordsOf = (element: Element | null | undefined) => (element?.textContent ?? "").replace(/\s+/g, " ").trim();

/** The receipt as people read it: without what is drawn or runs. */
export function pageOf(html: string): Element {
  // The first alternative takes everything up to the body's opening tag, the second each style,
  // script and drawing with its content. The `s` flag lets both run across line breaks.
  const page = document.createElement("div");
  page.innerHTML = html.replace(/^.*<body[^>]*>|<(style|script|svg)\b.*?<\/\1>/gs, "");
  return page;
}

export const printedRows = (page: Element): PrintedRow[] =>
  [...page.querySelectorAll(".row, .leader")].map((row) => {
    const text = wordsOf(row.lastElementChild);
    return { label: wordsOf(row.firstElementChild), text, amount: amountOf(text) };
  });

/**
 * Adds sizes without their signs, so a row printed with a minus counts as positive. No matching
 * row gives 0; a matching row without a number makes the sum NaN.
 */
const sumOf = (rows: readonly PrintedRow[], labels: RegExp): number =>
  rows.filter(({ label }) => labels.test(label)).reduce((sum, { amount }) => sum + Math.abs(amount), 0);

const rowOf = (rows: readonly PrintedRow[], labels: RegExp) => rows.find(({ label }) => labels.test(label));

/** Price times quantity less discount is each item's total, and all of them, with what came back, are the subtotal. */
function itemComparisons(table: Element | null, subtotal: PrintedRow | undefined): Comparison[] {
  const items = [...(table?.querySelectorAll("tbody tr") ?? [])].map((row) => {
    // Arranged rows mark their cells with `data-item-field`; in the others the place of the cell
    // decides.
    const isArranged = row.querySelector("[data-item-field]") !== null;
    const read = (field: string, place: number) =>
      amountOf(wordsOf(isArranged ? row.querySelector(`[data-item-field="${field}"]`) : row.children[place]));
    const [price, quantity, total] = [read("price", 2), read("quantity", 3), read("total", 4)];
    // Only arranged rows are asked for a discount, since place 0 would read the first cell of the
    // others. A missing one counts as 0.
    const discount = (isArranged && read("discount", 0)) || 0;
    const returned = amountOf(/Returned: ([\d,.]+)/.exec(wordsOf(row))?.[1]) || 0;
    // The printed quantity is what is left after returns. With 2 left for 180 and 1 returned, each
    // is 90 and the item sold for 270. At quantity 0 the price stands in, as there is nothing to
    // divide by.
    const each = quantity > 0 ? total / quantity : price;
    return { total, counted: price * quantity - discount, sold: total + each * returned };
  });
  const sold = items.reduce((sum, item) => sum + item.sold, 0);
  // Where the tax has no row of its own.
  const taxInIt = amountOf(/with (.*) tax/.exec(subtotal?.label ?? "")?.[1]) || 0;
  // An item may be 0.02 off; the subtotal half a rupee and 0.01 more for each item, so 0.6 with
  // ten items.
  return [
    ...items.map(({ total, counted }): Comparison => ["an item", total, counted, 0.02]),
    ["subtotal", subtotal?.amount, sold + taxInIt, 0.5 + items.length / 100],
  ];
}

/**
 * Labels of the rows that lead up to the total. The first row with another label is taken for the
 * total itself, so a new kind of row above it has to be added here.
 */
const INTO_TOTAL = /^(?:(?:Original )?Sub Total.*|Discount|Tax.*|Adjustment|Original Total|Returns)$/;
const TENDERS = /^(?:Cash|Card|Bank|Easypaisa)$/;
const WAYS_BACK = /^(?:Taken off account|Cash given back|By card \/ bank|Not received|Refund to customer)$/;

/** The ways to pay come to what was due, and the customer's account to its balance. */
function paymentComparisons(below: readonly PrintedRow[], due: number): Comparison[] {
  const plan = rowOf(below, /^Installments$/)?.text ?? "";
  // "3 x Rs. 1,000, last Rs. 900" is three instalments of 1,000 and one more of 900, together
  // 3,900.
  const [, months, monthly, last] = /^(\d+) x (Rs\. [\d,]+)(?:, last (.*))?$/.exec(plan) ?? [];
  const instalments = Number(months) * amountOf(monthly) + (last ? amountOf(last) : 0);
  const markup = sumOf(below, /^Markup/);
  const tenders = sumOf(below, TENDERS);
  const paid = sumOf(below, /^(?:Paid now|Advance paid)$/) || tenders;
  // Instalments include the markup, but the amount due doesn't: 3,900 with a markup of 300 puts
  // 3,600 on account.
  const onAccount = plan ? instalments - markup : sumOf(below, /^On account$/);

  const balance = rowOf(below, /after this bill$/);
  const previous = rowOf(below, /^Previous/)?.amount ?? 0;
  // With 500 from before, 300 on account and 1,000 taken off, -200 is owed: the row must then say
  // "Advance" and show 200.
  const owed = previous + onAccount + markup - sumOf(below, /^Taken off account$/);
  const after = `${owed < 0 ? "Advance" : "Balance"} after this bill`;
  // The last comparison demands that nothing is printed below the balance.
  return [
    ...when(tenders > 0, ["paid now", paid, tenders]),
    ...when(paid > 0 || onAccount > 0, ["ways to pay", paid + onAccount, due]),
    ...when(balance !== undefined || onAccount > 0, [after, rowOf(below, RegExp(after))?.amount, Math.abs(owed)]),
    ["rows below the balance", balance ? below.length - 1 - below.indexOf(balance) : 0, 0],
  ];
}

/** Adds a printed receipt up from its items to its last row, and tells where it doesn't come out. */
export function mistakesOn(html: string): string[] {
  const page = pageOf(html);
  const rows = printedRows(page);
  // If no row qualifies as the total, `place` is -1 and `total` is undefined, which is reported as
  // a mistake.
  const place = rows.findIndex(({ label }) => !INTO_TOTAL.test(label));
  const [above, total, below] = [rows.slice(0, place), rows[place], rows.slice(place + 1)];
  const isOriginal = ({ label }: PrintedRow) => label === "Original Total";
  // "Original Total" is a sum of the rows above it; adding it too would count them twice.
  const added = (some: readonly PrintedRow[]) =>
    some.reduce((sum, row) => (isOriginal(row) ? sum : sum + row.amount), 0);
  const original = above.findIndex(isOriginal);
  // Sub Total 1,000, Discount -100, Original Total 900 and Returns -200 give 900 sold, while the
  // total is 700.
  const sold = added(original < 0 ? above : above.slice(0, original));

  const replacement = rowOf(below, /^Replacement total$/)?.amount;
  // Above zero the customer pays, below zero money goes back: a replacement of 800 for goods worth
  // 1,000 gives -200, so 0 to pay and 200 to give back.
  const toPay = replacement === undefined ? sold : replacement - sumOf(below, /^Returned value$/);
  const wentBack = sumOf(below, WAYS_BACK);
  const isReturn = /Return: /.test(wordsOf(page));
  const comparisons: Comparison[] = [
    ...itemComparisons(page.querySelector(".receipt-items"), above[0]),
    ["total", total?.amount, added(above)],
    ...when(original >= 0, ["original total", above[original]?.amount, sold]),
    ...when(replacement !== undefined, ["customer pays", sumOf(below, /^Customer pays$/), Math.max(0, toPay)]),
    ...when(isReturn && replacement !== undefined, ["given back", wentBack, Math.max(0, -toPay)]),
    ...when(isReturn && replacement === undefined && wentBack > 0, ["given back", wentBack, sold]),
    ...(isReturn ? [] : paymentComparisons(below, Math.max(0, toPay))),
  ];
  // A figure that isn't printed becomes NaN, and no comparison with NaN holds. The negated `<=`
  // therefore reports it, where a plain `>` would let it pass. The 1e-6 absorbs rounding in
  // floating-point sums.
  return comparisons
    .filter(([, printed = Number.NaN, counted, apart = 0]) => !(Math.abs(printed - counted) <= apart + 1e-6))
    .map(([what, printed, counted]) => `${what}: printed ${printed}, counted ${counted}`);
}
