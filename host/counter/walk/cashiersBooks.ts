import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Variant } from "../../../shared/records/product";
import type { SaleOrder } from "../../../shared/records/sale";

/** One line of a bill: what was taken, from where, and for how much a piece. */
export interface SoldLine {
  article: number;
  place: "shop" | "godown";
  quantity: number;
  price: number;
}

/**
 * What some goods take off a customer's account when they come back, before anything is paid out. For a bill on credit that
 * is all of it, also what was paid at once.
 */
interface Unpaid {
  customer: string;
  amount: number;
}

interface ToldBill {
  counter: string;
  unpaid: Unpaid;
  lines: readonly (SoldLine & { back: number })[];
}

/** Goods that came back. */
interface Returned {
  worth: number;
  unpaid: Unpaid;
}

const NOTHING: Returned = { worth: 0, unpaid: { customer: "", amount: 0 } };

/** What can be looked up on every PC and at the server: each thing in a few words, with its figure. */
export type Facts = ReadonlyMap<string, string | number>;

/**
 * What the cashiers were told, added up as they would do it on paper, in whole rupees. None of it comes from the rules and
 * records of the shop: else a fault would stand on both sides of the comparison.
 */
export class CashiersBooks {
  readonly bills = new Map<string, ToldBill>();
  /** Numbers of bills that were given up. They may stand somewhere, but count nowhere. */
  readonly givenUp = new Set<string>();
  /** What lies in each drawer since its last day close. */
  readonly drawers = new Map<string, number>();
  /** What came back at each counter for the goods that it sells next. */
  readonly exchanged = new Map<string, Returned>();
  readonly #owed = new Map<string, number>();
  readonly #goods = new Map<string, number>();

  stocked(article: number, place: SoldLine["place"], quantity: number): void {
    add(this.#goods, goodsName(article, place), quantity);
  }

  soldForCash(counter: string, number: string, lines: readonly SoldLine[]): void {
    this.#sold(counter, number, lines, this.#settle(counter, this.exchanged.get(counter) ?? NOTHING, priceOf(lines)));
    this.exchanged.delete(counter);
  }

  exchangePaidBack(counter: string): void {
    this.#settle(counter, this.exchanged.get(counter) ?? NOTHING, 0);
    this.exchanged.delete(counter);
  }

  /**
   * Whoever brings goods back pays what new ones cost more. What they cost less is paid out, as far as money was paid, and
   * the rest is owed no more. Answers what of the new goods isn't paid either.
   */
  #settle(counter: string, { worth, unpaid: { customer, amount } }: Returned, price: number): Unpaid {
    const offAccount = Math.max(0, amount - price);
    add(this.drawers, counter, price - worth + offAccount);
    add(this.#owed, customer, -offAccount);
    return { customer, amount: amount - offAccount };
  }

  soldOnCredit(counter: string, number: string, lines: readonly SoldLine[], customer: string, paid: number): void {
    this.#sold(counter, number, lines, { customer, amount: priceOf(lines) });
    add(this.drawers, counter, paid);
    add(this.#owed, customer, priceOf(lines) - paid);
  }

  #sold(counter: string, number: string, lines: readonly SoldLine[], unpaid: Unpaid): void {
    if (this.bills.has(number)) throw new Error(`Two bills have the number ${number}.`);
    this.bills.set(number, { counter, unpaid, lines: lines.map((line) => ({ ...line, back: 0 })) });
    for (const { article, place, quantity } of lines) this.stocked(article, place, -quantity);
  }

  /** Some of each line comes back: for other goods, or for what was paid for it. */
  takenBack(counter: string, number: string, quantities: readonly number[], isExchange: boolean): void {
    const bill = this.bills.get(number) as ToldBill;
    const left = priceOf(bill.lines.map(({ back, ...line }) => ({ ...line, quantity: line.quantity - back })));
    const back = bill.lines.map((line, place) => ({ ...line, quantity: quantities[place] ?? 0 }));
    for (const [place, line] of bill.lines.entries()) line.back += quantities[place] ?? 0;
    for (const { article, place, quantity } of back) this.stocked(article, place, quantity);

    const worth = priceOf(back);
    const { customer, amount } = bill.unpaid;
    // The bill of an exchange has no name on it: whoever paid something for better goods gets that back first.
    const paid = left - amount;
    const returned = { worth, unpaid: { customer, amount: Math.max(0, worth - paid) } };
    bill.unpaid = { customer, amount: amount - returned.unpaid.amount };
    if (isExchange) this.exchanged.set(counter, returned);
    else this.#settle(counter, returned, 0);
  }

  /** The cash that was counted has left the drawer. */
  closed(counter: string, counted: number): void {
    add(this.drawers, counter, -counted);
  }

  received(counter: string, customer: string, amount: number): void {
    add(this.drawers, counter, amount);
    add(this.#owed, customer, -amount);
  }

  get facts(): Facts {
    const facts = new Map<string, string | number>(this.#goods);
    for (const [customer, amount] of this.#owed) facts.set(owingName(customer), amount);
    for (const [number, { counter, lines }] of this.bills) {
      const left = lines.reduce((sum, { quantity, back }) => sum + quantity - back, 0);
      const isWhole = lines.every(({ back }) => back === 0);
      const status = isWhole ? "completed" : left > 0 ? "partially_returned" : "fully_returned";
      facts.set(billName(number), `${priceOf(lines)} at ${counter}, ${status}`);
    }
    return facts;
  }
}

export interface ShownRecords {
  /** With the counters that have made them. */
  bills: readonly (SaleOrder & { counterId: string })[];
  variants: readonly Variant[];
  ledger: readonly LedgerEntry[];
}

/** The same facts by the records that a PC or the server has. */
export function shownFacts({ bills, variants, ledger }: ShownRecords, givenUp: ReadonlySet<string>): Facts {
  const facts = new Map<string, string | number>(goodsIn(variants));
  const owed = new Map<string, number>();
  for (const { partyId, debit, credit } of ledger) add(owed, owingName(partyId), debit - credit);
  for (const [name, amount] of owed) facts.set(name, amount);
  for (const { id, total, counterId, status } of bills) {
    const isGone = givenUp.has(id) && status === "fully_returned";
    if (!isGone) facts.set(billName(id), `${total} at ${counterId}, ${status}`);
  }
  return facts;
}

export function goodsIn(variants: readonly Variant[]): Map<string, number> {
  return new Map(
    variants.flatMap(({ id, stock, godownStock = 0 }) => [
      [goodsName(id, "shop"), stock - godownStock],
      [goodsName(id, "godown"), godownStock],
    ]),
  );
}

/** A sentence for everything that isn't as the cashiers were told. */
export function differences(who: string, shown: Facts, told: Facts): string[] {
  return [...new Set([...told.keys(), ...shown.keys()])]
    .filter((name) => (shown.get(name) ?? 0) !== (told.get(name) ?? 0))
    .map((name) => `${who}, ${name}: ${shown.get(name) ?? "nothing"}, but told was ${told.get(name) ?? "nothing"}.`);
}

export const priceOf = (lines: readonly SoldLine[]): number =>
  lines.reduce((sum, { quantity, price }) => sum + quantity * price, 0);

export const goodsName = (article: number, place: SoldLine["place"]) => `article ${article} in the ${place}`;
const owingName = (customer: string) => `what customer ${customer} owes`;
const billName = (number: string) => `bill ${number}`;

export function add(sums: Map<string, number>, name: string, amount: number): void {
  sums.set(name, (sums.get(name) ?? 0) + amount);
}
