import type { FindableKey, Part, Question } from "../../../shared/events/event";
import { rivalsOf } from "../../../shared/events/newestCosts";
import { movesOf } from "../../../shared/events/stockChangeRows";
import type { Customer } from "../../../shared/records/party";
import type { Variant } from "../../../shared/records/product";
import type { Purchase } from "../../../shared/records/purchase";
import type { SaleOrder } from "../../../shared/records/sale";
import type { Shared, SharedKey } from "../../../shared/records/storageKeys";
import type { StoredTexts } from "../../../shared/records/storedValues";
import { unitRows } from "../../../shared/returns/boughtBack";
import { partyKey } from "../database/storedRow";
import type { Narrowed } from "../database/storeTurn";

type Kept = SharedKey<Exclude<Shared, "own" | "own since the start" | "worked out">>;
type History = SharedKey<"later" | "later, beside its own">;

/**
 * What the server can tell an event. It has nothing of what belongs to each PC, and of what has happened in the shop an
 * event says which part it needs: one that asks for more can't be performed here.
 */
export type ShopQuestion =
  | Exclude<Kept, History | keyof StoredTexts>
  | readonly [FindableKey & Kept, id: unknown]
  | { readonly text: keyof StoredTexts & Kept }
  | Exclude<Question, string | readonly unknown[] | { readonly text: string }>;

interface Asking {
  /** Whose drawer it is about. */
  counter: string;
  customers(): Promise<readonly Customer[]>;
  variants(): Promise<readonly Variant[]>;
  bill(id: string): Promise<SaleOrder | undefined>;
  purchase(id: string): Promise<Purchase | undefined>;
}

/** Where the server finds a part of a list; nothing when there is none. */
export async function placeOf(
  part: Part,
  { counter, customers, variants, bill, purchase }: Asking,
): Promise<Narrowed | undefined> {
  if ("since" in part) return { since: part.since, counter };
  if ("bill" in part) {
    return { bill: part.bill, credit: (await bill(part.bill))?.exchange?.returnId, counter };
  }
  if ("change" in part) return { idBegins: movesOf(part.change) };
  if ("unitsOn" in part) {
    const goods = unitRows(await bill(part.unitsOn), await variants());
    return goods.size > 0 ? { goods } : undefined;
  }
  if ("costing" in part) return rivalsOf(part.costing, await purchase(part.costing.id));
  if ("account" in part) return { party: partyKey(part.account.party, part.account.id) };
  const customer = (await customers()).find(({ formId }) => formId === part.enteredOn);
  return customer && { party: partyKey("customer", customer.id) };
}
