import { LEAVES_RECORDS } from "../../shared/bridge/pairingOperations";
import { rupees } from "../../shared/money/rupees";
import type { StoredRecord } from "../../shared/records/common";
import type { SaleOrder } from "../../shared/records/sale";
import { sharedKeys } from "../../shared/records/storageKeys";
import type { StorageKey } from "../../shared/records/stored";
import { Refusal } from "../../shared/refusal";
import type { ServerRefusal } from "../../shared/shopServer/operations";
import type { HostContext } from "../context";
import { enterShop, type Standing, standing } from "../database/place";
import type { ServerLink } from "./serverLink";

type Database = HostContext["database"];

/** By these a PC shows that it has the records of a shop. */
const KNOWN_BY = ["pos_products", "pos_customers", "pos_suppliers"] as const;
const PAGE = 20_000;
const MOST_NAMED = 3;
const LOT = 50;

/**
 * Makes this PC a counter of the server's shop, with whatever it has. Records of that very shop are handed over as after a
 * restored copy. Any others would stay behind: somebody says first whether that is meant.
 */
export async function joinWithOwn(context: HostContext, link: ServerLink, confirmed?: true): Promise<void> {
  const { database } = context;
  const { note, newestBills, queue, refuse } = database.queries.counterWork;
  const enter = (as: Exclude<Standing, "own">) => {
    if (!link.registrationId) throw new Refusal("The saved pairing was discarded.");
    enterShop(context, as);
  };
  const stands = standing(database.queries.counterWork, link);
  if (stands !== "own" && (stands === "same" || note("origin"))) return enter(stands);
  if (!hasRecords(database)) return enter("same");

  const whatStays = await whatWouldStay(context, link);
  if (whatStays) {
    if (!confirmed) throw new Refusal(whatStays, LEAVES_RECORDS);
    return enter("other shop");
  }
  // A server of an older version doesn't know the question, and says so: as its counter, this PC could sell for cash alone.
  await link.ask("lacking", { list: "pos_completed_orders", ids: [] });
  const [newest] = newestBills(1);
  const others = await billsWithTakenNumbers(database, link);
  // Somebody has sold meanwhile.
  if (newestBills(1)[0] !== newest) return joinWithOwn(context, link, confirmed);
  database.transaction(() => {
    enter("behind");
    for (const { order, error } of others) {
      queue(order.id, { kind: "sale", order });
      refuse(order.id, error, NUMBER_TAKEN);
    }
  });
}

const NUMBER_TAKEN = "REQUEST_CONFLICT" satisfies ServerRefusal;

/** Whether anything here would go when the shop is copied. Nobody misses a customer who was tried out and deleted. */
const hasRecords = (database: Database): boolean =>
  sharedKeys("later").some((key) => database.queries.counterWork.someIds(key, 1).length > 0) ||
  sharedKeys("first").some((key) => recordsIn(database, key).some(({ deletedAt }) => !deletedAt));

const recordsIn = (database: Database, key: StorageKey) => JSON.parse(database.get(key) ?? "[]") as StoredRecord[];

/** Whoever begins a new shop may have entered its goods before its server was ready. */
const BRING_IN =
  " To have it in the shop, cancel and bring it in first: Settings → System, “Bring existing shop data”, “Preview data prepared in Data Import”.";

/** What a person has to know before this PC's records stay behind; nothing where they are those of the server's shop. */
async function whatWouldStay({ database }: HostContext, link: ServerLink): Promise<string | undefined> {
  const { note, soldHere } = database.queries.counterWork;
  const state = note("state");
  // It was restored from a backup of this shop, or has brought its own records in.
  if (state?.shop !== undefined && note("shop")?.id === state.shop) return undefined;
  if (state?.isServer && note("mirrored")) return undefined;

  const { strangers, isKnown, isShopEmpty } = await compareNames(database, link);
  if (isKnown) return undefined;
  const named = strangers.slice(0, MOST_NAMED).map((name) => `“${name}”`);
  if (strangers.length > MOST_NAMED) named.push(`${strangers.length - MOST_NAMED} more`);
  const who = named.length > 0 ? new Intl.ListFormat("en").format(named) : "The records";
  const { bills, paisa } = soldHere();
  const sold = `${bills === 1 ? "1 bill" : `${bills} bills`} for ${rupees(paisa / 100)}`;
  return (
    `${who} of this PC ${named.length === 1 ? "is" : "are"} not in the shop database. If you go on, all that was entered here ` +
    `stays in a safety backup on this PC${bills > 0 ? `, with ${sold}: the shop doesn't count them` : ""}.` +
    (isShopEmpty && state?.isServer ? BRING_IN : "")
  );
}

/** Who and what of this PC the shop lacks. Two shops number their records alike, so that the names count too. */
async function compareNames(database: Database, link: ServerLink) {
  const own = new Map<string, string>();
  for (const key of KNOWN_BY) {
    for (const record of JSON.parse(database.get(key) ?? "[]") as StoredRecord[]) {
      if (!record.deletedAt) own.set(nameOf(key, record), String(record.name));
    }
  }
  const all = own.size;
  let isShopEmpty = true;
  for (let after = 0, more = true; more; ) {
    const page = await link.ask("feed", { part: "shop", after, limit: PAGE });
    for (const { key, data } of page.rows) {
      if (!data || !isKnownBy(key)) continue;
      isShopEmpty = false;
      own.delete(nameOf(key, JSON.parse(data)));
    }
    ({ more, revision: after } = page);
  }
  return { strangers: [...own.values()], isKnown: all > 0 && own.size === 0, isShopEmpty };
}

const isKnownBy = (key: string) => KNOWN_BY.some((list) => list === key);
const nameOf = (key: string, { id, name }: StoredRecord) => `${key} ${id} ${name}`;

/**
 * The bills of this PC whose numbers other bills have in the shop. Until the two have parted, their bills are the same: so
 * those that differ are the newest.
 */
async function billsWithTakenNumbers(database: Database, link: ServerLink) {
  const taken: { order: SaleOrder; error: string }[] = [];
  for (let first = 0; ; first += LOT) {
    const ids = database.queries.counterWork.newestBills(LOT, first);
    const { ids: missing } = await link.ask("lacking", { list: "pos_completed_orders", ids });
    const there = database.rows(
      "pos_completed_orders",
      ids.filter((id) => !missing.includes(id)),
    );
    const before = taken.length;
    for (const order of there) {
      const error = order.mirrored ? undefined : await whyOtherBill(link, order);
      if (error) taken.push({ order, error });
    }
    if (ids.length < LOT || (there.length > 0 && taken.length === before)) return taken;
  }
}

/** A bill that the server has already is only compared with the one that is sent. */
async function whyOtherBill(link: ServerLink, order: SaleOrder): Promise<string | undefined> {
  try {
    const { results } = await link.ask("done", { items: [{ kind: "sale", order } as never] });
    return results.find(({ code }) => code === NUMBER_TAKEN)?.error;
  } catch (error) {
    // One of an old program, which no counter can have sent.
    if (error instanceof Refusal && error.code === ("UNREADABLE" satisfies ServerRefusal)) return undefined;
    throw error;
  }
}
