import { roundQty } from "../../../shared/money/quantities";
import type { RefusedGoods } from "../../../shared/records/heldOrder";
import type { SaleNow } from "../draft/saleDraft";

type Refusal = Pick<RefusedGoods, "name" | "lines" | "why"> & { quantity: number };

/** A phone is on the counter, and nobody has said which one it is. */
export const NUMBER_MISSING = "its own number wasn't scanned";

const onBill = ({ lines }: Pick<RefusedGoods, "lines">, { get }: Pick<SaleNow, "get">): number =>
  roundQty(get("cart").reduce((sum, { cartId, quantity }) => (lines.includes(cartId) ? sum + quantity : sum), 0));

/** How many of them the bill lacks. Whoever has taken some off it since has looked at it. */
function lackOf(goods: RefusedGoods, sale: Pick<SaleNow, "get">): number {
  const there = onBill(goods, sale);
  return there < goods.kept ? 0 : Math.max(0, roundQty(goods.wanted - there));
}

const change = ({ get, set }: SaleNow, next: (all: readonly RefusedGoods[]) => readonly RefusedGoods[]) => {
  // There is hardly ever something in it, and another list draws the screen again.
  if (get("refused").length > 0) set("refused", next);
};

/** Notes what the till didn't take, or not all of: nobody who doesn't look keeps it out of the customer's bag. */
export function noteRefused(sale: SaleNow, { quantity, ...goods }: Refusal): void {
  const isSame = ({ lines }: RefusedGoods) => lines.some((line) => goods.lines.includes(line));
  const before = sale.get("refused").find(isSame);
  const kept = onBill(goods, sale);
  const wanted = roundQty(kept + quantity + (before ? lackOf(before, sale) : 0));
  nextScanned(sale);
  sale.set("refused", (all) => [...all.filter((each) => !isSame(each)), { ...goods, kept, wanted, isLast: true }]);
}

/** Another article was scanned. What was refused under the same code or name is known by now. */
export const nextScanned = (sale: SaleNow, ...names: string[]): void =>
  change(sale, (all) =>
    all.flatMap(({ isLast: _, ...goods }) => (goods.lines.some((line) => names.includes(line)) ? [] : goods)),
  );

/** An article was chosen by hand: it takes the place of the one that was refused just before, or under its name. */
export const nextChosen = (sale: SaleNow, name = ""): void =>
  change(sale, (all) => all.filter(({ isLast, lines }) => !isLast && !lines.includes(name)));

/** Somebody has said how many of a line there are. */
export const forgetRefused = (sale: SaleNow, cartId: string): void =>
  change(sale, (all) => all.filter(({ lines }) => !lines.includes(cartId)));

/** The cashier was asked about a line, and has gone back for it: the next card names it, unless it is on the bill by then. */
export const askAgain = (sale: SaleNow, line: string): void =>
  change(sale, (all) =>
    all.map((goods) => {
      const { isAsked: _, ...unasked } = goods;
      return goods.lines.includes(line) ? unasked : goods;
    }),
  );

/** Forgets what isn't missing any more, before its line can look again as it did. */
export const forgetSettled = (sale: SaleNow): void =>
  change(sale, (all) => {
    const left = all.filter((goods) => lackOf(goods, sale) > 0);
    return left.length < all.length ? left : all;
  });

/** What the till has refused and the bill still lacks, in the cashier's words. */
export function refusedNames(sale: Pick<SaleNow, "get">): string[] {
  return sale.get("refused").flatMap((goods) => {
    const lack = lackOf(goods, sale);
    if (lack === 0) return [];
    const few = lack === 1 ? "" : `${lack} × `;
    return `${goods.kept > 0 ? `${lack} of ${goods.wanted} ` : few}${goods.name}, ${goods.why}`;
  });
}
