import { settleExchange } from "../../shared/events/exchange";
import type { StoredRecord } from "../../shared/records/common";
import type { Variant } from "../../shared/records/product";
import type { CartLine, SaleOrder } from "../../shared/records/sale";
import type { SaleReturn } from "../../shared/records/saleReturn";
import { sharedKeys } from "../../shared/records/storageKeys";
import type { ListKey, StorageKey } from "../../shared/records/stored";
import { Refusal } from "../../shared/refusal";
import { lessSold } from "../../shared/sale/lessSold";
import type { FeedPage, FeedPart, FeedRow } from "../../shared/shopServer/feed";
import { type Done, type ServerRefusal, settledCredit } from "../../shared/shopServer/operations";
import type { HostContext } from "../context";
import { collections } from "../database/engine/collections";
import type { Mirrored } from "../database/engine/mirrorWrites";
import { isPictureOf } from "../database/media/media";
import { copiedUpTo, copyAnew, isAllOwn, noteCopied, standing } from "../database/place";
import { wasSentFromHere } from "../shopServer/sharedSettings";
import { OWN_VALUES, SHARED_VALUES } from "./counterWrites";
import { areGoodsHere, awaitGoods, giveCountsUp, takeGoodsOver } from "./openWork";
import { NoAnswer } from "./serverConnection";
import type { ServerLink } from "./serverLink";
import { whyNotTakenOver } from "./takeOver";

/**
 * Lists that the server keeps whole: before the first copy, what an earlier life of this PC has left there goes. Cash,
 * expenses and staff stay, for the server PC's own old records count on its screens alone.
 */
const EMPTIED_LISTS: Readonly<Record<FeedPart, readonly ListKey[]>> = {
  shop: sharedKeys("first"),
  history: sharedKeys("later"),
};

/** Rows are stored in pages that take about so long: the cashier's next sale waits for no more. */
const PAGE_TIME = 40;
const PAGE_SIZES = { smallest: 200, first: 500, largest: 4_000 };

const STEP = 200;

const PICTURE = /"(pos-media:\/\/image\/[0-9a-f]{64}\.(?:png|jpeg|webp|gif|avif))"/g;
const FAILED = "FAILED" satisfies ServerRefusal;

/** Copied anew, what the shop began with would take away what was entered here since. */
const isOwnByNow = (database: HostContext["database"], { key }: FeedRow): boolean =>
  OWN_VALUES.some((own) => own === key) && database.get(key) !== null;

/** This PC's copy of the shared shop, which the screens read like the store of a single PC. */
export class Mirror {
  readonly #context: HostContext;
  readonly #link: ServerLink;
  #pageSize = PAGE_SIZES.first;

  constructor(context: HostContext, link: ServerLink) {
    this.#context = context;
    this.#link = link;
  }

  /** Up to where a part was copied. */
  revision(part: FeedPart): number {
    return copiedUpTo(this.#work, part) ?? 0;
  }

  /** Whether a part is to be copied from its beginning, even if the shop has nothing of it yet. */
  isMissing(part: FeedPart): boolean {
    return copiedUpTo(this.#work, part) === undefined;
  }

  /** Everything is to be copied anew: the records here are from elsewhere. */
  forget(): void {
    if (isAllOwn(this.#context)) return;
    copyAnew(this.#context);
    awaitGoods(this.#context);
  }

  /** Copies the next page of a part. Answers whether there is more, and what has changed here. */
  async copyPage(part: FeedPart): Promise<{ more: boolean; changed: Mirrored }> {
    const { database } = this.#context;
    const isNew = isAllOwn(this.#context);
    const after = copiedUpTo(this.#work, part);
    if (after === undefined && standing(this.#work, this.#link) !== "same") {
      throw new Refusal(whyNotTakenOver(this.#context), "OTHER_HISTORY");
    }
    // Whatever is here stays until the server can be asked.
    const page = await this.#link.ask("feed", { part, after: after ?? 0, limit: this.#pageSize });
    if (after === undefined && part === "shop") awaitGoods(this.#context);
    const lostCounts = after === undefined && part === "history" ? giveCountsUp(database) : new Map();
    if (after === undefined) await emptyLists(database, EMPTIED_LISTS[part]);
    await this.#fetchPictures(page);
    // A setting that the shop never made is none here either: an earlier life of this PC may have left another.
    const left = after === undefined && part === "shop" ? [...SHARED_VALUES, ...(isNew ? OWN_VALUES : [])] : [];
    const news = page.rows.filter((row) => !wasSentFromHere(database, row) && (isNew || !isOwnByNow(database, row)));
    const rows = [...left.map((key) => ({ key, id: null, data: null })), ...news];
    const start = performance.now();
    const changed = database.transaction(() => {
      const written = database.mirror(rows, this.#amend());
      noteCopied(this.#context, part, page.revision);
      if (part === "history" || page.more || areGoodsHere(database)) return new Map([...lostCounts, ...written]);
      return new Map([...written, ...takeGoodsOver(database)]);
    });
    // The screens have seen nothing of the emptying.
    if (after === undefined) for (const key of EMPTIED_LISTS[part]) changed.set(key, undefined);
    if (page.more) this.#adaptPages(page.rows.length, performance.now() - start);
    return { more: page.more, changed };
  }

  /** A bill that the server has answered before it was copied. One that is here can be newer than an answer that came late. */
  keepBill(order: SaleOrder): Mirrored {
    if (this.#work.has("pos_completed_orders", order.id)) return new Map();
    const row = { key: "pos_completed_orders", id: order.id, data: JSON.stringify(order), front: true } as const;
    return this.#context.database.mirror([row], this.#amend());
  }

  #adaptPages(rows: number, time: number): void {
    const fitting = Math.round((rows * PAGE_TIME) / Math.max(1, time));
    this.#pageSize = Math.min(PAGE_SIZES.largest, Math.max(PAGE_SIZES.smallest, fitting));
  }

  get #work() {
    return this.#context.database.queries.counterWork;
  }

  /** A row names its picture by what is in it: the file comes first, so that no screen looks for it in vain. */
  async #fetchPictures({ rows }: FeedPage): Promise<void> {
    const { media } = this.#context.database;
    const products = rows.filter(({ key, data }) => data && (key === "pos_products" || key === "pos_setup_logo"));
    const named = products.flatMap(({ data }) =>
      [...`"${data}"`.matchAll(PICTURE)].map(([, reference = ""]) => reference),
    );
    for (const reference of new Set(named)) if (!media.isWhole(reference)) await this.#fetchPicture(reference);
  }

  /** One that the server doesn't have whole, or that can't be kept here, is left out: new prices don't wait for it. */
  async #fetchPicture(reference: string): Promise<void> {
    const { database, log } = this.#context;
    try {
      const { data } = await this.#link.ask("picture", { reference });
      if (data && isPictureOf(reference, data)) database.media.save(data);
    } catch (error) {
      // A line that was cut, or a server that turns this PC away, says nothing of the picture.
      if (error instanceof NoAnswer || (error instanceof Refusal && error.code !== FAILED)) throw error;
      log.error("A picture of the shop could not be copied.", error);
    }
  }

  /** Adds what only this PC knows. */
  #amend() {
    const { database } = this.#context;
    let sold: Map<number, CartLine[]> | undefined;
    let own: Map<string, StoredRecord> | undefined;
    let settled: Map<string, Done> | undefined;
    return (key: string, record: StoredRecord): StoredRecord => {
      if (key === "pos_variants") {
        sold ??= this.#waitingLines();
        const lines = sold.get(Number(record.id)) ?? [];
        return lines.reduce(lessSold, record as unknown as Variant) as unknown as StoredRecord;
      }
      if (key === "pos_completed_orders") {
        own ??= this.#untakenBills();
        const bill = own.get(String(record.id));
        return bill && bill.checkoutFingerprint !== record.checkoutFingerprint ? bill : record;
      }
      if (key === "pos_returns") {
        settled ??= this.#settledHere();
        const done = settled.get(String(record.id));
        return done ? this.#settledBy(done, record as unknown as SaleReturn) : record;
      }
      if (key !== "pos_customers") return record;
      const [known] = database.rows("pos_customers", [record.id as number]);
      return known?.lastReminderSent ? { ...record, lastReminderSent: known.lastReminderSent } : record;
    };
  }

  /**
   * The shop can have another bill with the number of one that was made here, which the server then refuses. The money of
   * that one is in this drawer, so it stays: without it, the day could not be closed.
   */
  #untakenBills(): Map<string, StoredRecord> {
    const conflicts = this.#work.refused().filter(({ code }) => code === "REQUEST_CONFLICT");
    const untaken = [...this.#work.waiting(), ...conflicts];
    return new Map(
      untaken.flatMap(({ id, item }) =>
        item.kind === "sale" ? [[id, item.order as unknown as StoredRecord] as const] : [],
      ),
    );
  }

  /**
   * The exchange credits that were used or paid back here, of which the server doesn't know: as the server has them, they could
   * be used a second time.
   */
  #settledHere(): Map<string, Done> {
    const untaken = [...this.#work.waiting(), ...this.#work.refused()];
    return new Map(
      untaken.flatMap(({ item }) => {
        const id = settledCredit(item);
        return id === undefined ? [] : [[String(id), item] as const];
      }),
    );
  }

  #settledBy(done: Done, credit: SaleReturn): StoredRecord {
    if (credit.exchangeSettled) return credit as unknown as StoredRecord;
    const [returnedBill] = this.#context.database.rows("pos_completed_orders", [credit.originalOrderId]);
    const [total, time, day, invoice] =
      done.kind === "sale"
        ? [done.order.total, done.order.time, done.order.businessDate ?? "", done.order.id]
        : [0, done.at, done.businessDate];
    const when = { now: new Date(time), day };
    return settleExchange({ exchanged: credit, returnedBill }, total, when, invoice).record as unknown as StoredRecord;
  }

  /**
   * What was sold here and has not reached the server: its stock doesn't know of it. Of a bill from before the shop was copied, only
   * the server can tell which articles those are now.
   */
  #waitingLines(): Map<number, CartLine[]> {
    const lines = new Map<number, CartLine[]>();
    for (const { item } of this.#work.waiting()) {
      for (const line of item.kind === "sale" && !item.outlived ? item.order.items : []) {
        if (line.productId != null) lines.set(line.productId, [...(lines.get(line.productId) ?? []), line]);
      }
    }
    return lines;
  }
}

/** In small steps: somebody may be selling. What the server still has to get stays. */
export async function emptyLists(database: HostContext["database"], keys: readonly StorageKey[]): Promise<void> {
  const { someIds } = database.queries.counterWork;
  for (const key of keys) {
    for (let ids = someIds(key, STEP); ids.length > 0; ids = someIds(key, STEP)) {
      database.mirror(
        ids.map((id) => ({ key, id, data: null })),
        (_key, record) => record,
      );
      await new Promise(setImmediate);
    }
    if (!collections.has(key)) database.mirror([{ key, id: null, data: null }], (_key, record) => record);
  }
}
