import { type Instant, localDay } from "../day/businessDay";
import { sameId } from "../ids";
import type { CartLine, SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { isFullyReturned } from "../sale/saleStatus";

type BagLine = Pick<CartLine, "agri" | "loose" | "category" | "quantity">;

const tidy = (category: string | undefined) => (category ?? "").trim().toLowerCase();

/** The categories of a list with commas, as they are compared. */
export function limitedCategories(text: string): Set<string> {
  return new Set(text.split(",").map(tidy).filter(Boolean));
}

const isLimited = ({ agri, loose, category }: BagLine, categories: ReadonlySet<string>): boolean =>
  agri?.kind === "Khaad" && !loose && (categories.size === 0 || categories.has(tidy(category)));

/** How many of the sold bags count against the limit; without categories every fertilizer does. */
export function limitedBags(lines: readonly BagLine[], categories: ReadonlySet<string>): number {
  return lines.reduce((bags, line) => bags + (isLimited(line, categories) ? line.quantity : 0), 0);
}

type CountedSale = Pick<SaleOrder, "id" | "items" | "status" | "customerCnic" | "kissanCard"> & { time: Instant };
type CountedReturn = Pick<SaleReturn, "originalOrderId" | "items">;

export interface BagLimitRequest {
  cart: readonly BagLine[];
  cnic?: string;
  /** Bags a day and farmer; 0 = no limit. */
  limit: number;
  /** With commas between them. */
  categories: string;
  /** A function is only called when its list is needed. */
  sales: readonly CountedSale[] | (() => readonly CountedSale[]);
  returns?: readonly CountedReturn[] | (() => readonly CountedReturn[]);
  today?: Date;
  /** What the shop's other counters have sold to the farmer today. */
  otherBags?: number;
}

/** Why a farmer can't have the bags of this bill today, or null. */
export function bagLimitProblem(request: BagLimitRequest): string | null {
  const { cart, cnic, limit, otherBags = 0 } = request;
  const scope = limitedCategories(request.categories);
  const bags = limitedBags(cart, scope);
  if (!(limit > 0) || bags === 0) return null;

  const what = goodsName(cart, scope);
  if (!cnic) {
    return (
      `${what} is limited to ${limit} bags per CNIC per day. ` +
      "Choose the farmer (with CNIC) as the customer, or use Kissan Card."
    );
  }
  const sold = soldToday({ ...request, cnic }, scope) + Math.max(0, otherBags);
  if (sold + bags <= limit) return null;
  return (
    `CNIC ${cnic} has bought ${sold} of ${limit} ${what} bags today; this bill has ${bags}. ` +
    `Only ${Math.max(0, limit - sold)} more allowed today.`
  );
}

function goodsName(cart: readonly BagLine[], scope: ReadonlySet<string>): string {
  if (scope.size === 0) return "Fertilizer";
  return [...new Set(cart.filter((line) => isLimited(line, scope)).map(({ category }) => category))].join(" / ");
}

/** The farmer's bags of this calendar day, less what came back of them. */
export function soldToday(
  {
    cnic,
    sales,
    returns = [],
    today = new Date(),
  }: Pick<BagLimitRequest, "sales" | "returns" | "today"> & { cnic: string },
  scope: ReadonlySet<string>,
): number {
  const day = localDay(today);
  const counted = listed(sales).filter(
    (sale) =>
      (sale.customerCnic === cnic || sale.kissanCard?.cnic === cnic) &&
      !isFullyReturned(sale) &&
      localDay(sale.time) === day,
  );
  const bags = counted.reduce((sum, { items }) => sum + limitedBags(items, scope), 0);
  const partly = counted.filter(({ status }) => status === "partially_returned");
  if (partly.length === 0) return bags;
  const givenBack = listed(returns)
    .filter(({ originalOrderId }) => partly.some(({ id }) => sameId(id, originalOrderId)))
    .flatMap(({ items }) => items.map((item) => ({ ...item, quantity: item.returnQty ?? 0 })));
  return Math.max(0, bags - limitedBags(givenBack, scope));
}

const listed = <Row>(rows: readonly Row[] | (() => readonly Row[])): readonly Row[] =>
  typeof rows === "function" ? rows() : rows;
