import * as z from "zod";
import type { AddedProducts } from "../bridge/counterChannel";
import type { SaleForReview } from "../bridge/salesReview";
import type { PairingRequest, ShopCounter } from "../bridge/serverOperations";
import type { ShopAnswer } from "../bridge/shopCommands";
import type { SaleOrder } from "../records/sale";
import { billSchema, commandSchema, productCommand } from "./commandSchema";
import type { FeedPage } from "./feed";
import { DRAWER_LISTS, type KeptApart, keptApartSchema, type ShopOrigin, staffRecord } from "./restoredShop";
import type { ActivityPage } from "./sharedActivity";

const name = z.string().min(1).max(200);
const secret = z.string().min(32).max(200);

/** What a counter has done by itself and tells the server afterwards: a sale, or an exchange credit that was paid back. */
const doneSchema = z.discriminatedUnion("kind", [
  z.object({
    kind: z.literal("sale"),
    order: billSchema,
    /**
     * Made before the shop came back from a copy. One that the lost server had "taken" keeps its day, and is refused when an
     * article is another one now, until somebody has "reviewed" it. One that was "waiting" for the server is new to the shop.
     */
    outlived: z.enum(["taken", "reviewed", "waiting"]).optional(),
  }),
  z.object({
    kind: z.literal("paidBack"),
    returnId: name,
    orderId: z.string(),
    /** When, and on which business date of the counter. */
    at: z.iso.datetime(),
    businessDate: z.iso.date(),
    /** Who has done it. Counters of an older version don't say. */
    cashier: z.string().optional(),
    /** A day close has counted it, before the counter was one of this shop. */
    isCounted: z.literal(true).optional(),
  }),
]);
export type Done = z.infer<typeof doneSchema>;

/** Whether the server that was lost had the sale already: its day was counted with it. */
export const wasTaken = (item: Done): boolean =>
  item.kind === "sale" && (item.outlived === "taken" || item.outlived === "reviewed");

/** The return whose exchange credit was used, or paid back. */
export const settledCredit = (item: Done): string | undefined =>
  item.kind === "sale" ? item.order.exchange?.returnId : item.returnId;

/** What becomes of each: `id` is the invoice number or the return's id. */
export interface DoneAnswer {
  id: string;
  ok: boolean;
  error?: string;
  /** "REQUEST_CONFLICT": the server has another one under this id. */
  code?: string;
  /** Of a refused one whose date is too late by the clocks: the business day on which its cash counts. */
  day?: string;
}

/** Who has signed in at the server. */
export interface ShopAccount {
  id: string;
  username: string;
  isAdmin: boolean;
  mustChangePassword: boolean;
}

export interface Revised {
  revision: number;
}

/** What a counter knows of the shop and of itself, beside the mirrored records. */
export interface CounterState extends ShopOrigin {
  counterId: string;
  isServer: boolean;
  /** Begins the number of each of its bills. No other registration ever has the same. Empty: it keeps the one it has. */
  invoicePrefix: string;
  /** The highest number that the server has of this series. */
  lastInvoice: number;
  /** The same of the shop's first series, which the server PC has. Servers of an older version don't say. */
  lastOfFirst?: number;
  taxPolicy: (Revised & { taxEnabled: boolean; taxRateBasisPoints: number }) | null;
  cashierPolicy: (Revised & { permissions: Record<string, boolean> }) | null;
  shopSettings: Revised | null;
  /** The newest revisions that the feed has. */
  revisions: { shop: number; history: number };
  /** When the backup was made that the shop has come from, as an ISO time. Servers of an older version don't say. */
  fromBackup?: string;
  /** Of the server PC: the PC whose backup it was restored from is a counter now, with the cash that lay in its drawer then. */
  isDrawerElsewhere?: true;
  /** The server's clock, in milliseconds. */
  now: number;
  /** What it shows on the server PC, as `shownTime` writes it. Servers of an older version don't say. */
  shows?: string;
}

/**
 * `restored` of the shop that the counter's records are from; empty for one that never was. The server refuses to go by the
 * ids of another history, for they may mean another article or person now.
 */
const history = z.string().max(200).optional();

/**
 * Everything that a counter's host asks of the shop server, and what is sent with it. The first six answer a PC that
 * shows no secret; all others ask for the counter's secret, and those that change the shop for a signed-in account.
 */
export const serverRequests = {
  /** The counters that a PC can ask for. */
  pairingCounters: z.object({}),
  /** `ticket` is made by the PC: by it alone the request can be looked at. */
  pairingAsk: z.object({
    counterId: name,
    machineId: name,
    ticket: secret,
    /** The PC that has kept this shop until now: it hands the records of the shop's people over as well. */
    wasServer: z.boolean().optional(),
  }),
  pairingCheck: z.object({ requestId: name, ticket: secret }),
  /**
   * `secret` is what the counter shows from now on. The same one again gets the same answer, at any time. A PC that was a
   * counter of this shop before says which business day is still open there.
   */
  pairingRegister: z.object({ requestId: name, ticket: secret, secret, openDay: z.iso.date().optional() }),

  /** Has the server prove that it knows this counter, whose secret is not sent; for null, that it has the shop's id. */
  prove: z.object({ registrationId: name.nullable(), question: secret }),
  /** Tells a server that its shop was brought back elsewhere since, with this mark. */
  wentOn: z.object({ shop: name, restored: z.string().max(200) }),

  counterState: z.object({ history }),
  feed: z.object({
    part: z.enum(["shop", "history"]),
    after: z.int().nonnegative(),
    limit: z.int().min(1).max(20_000).optional(),
    history,
  }),
  /** Who did what in the shop, for the server PC's activity log. */
  activity: z.object({ after: z.int().nonnegative(), origin: z.string().max(200).optional() }),
  /** A product's picture by the reference that is stored on it. */
  picture: z.object({ reference: name }),
  done: z.object({
    items: z.array(doneSchema).min(1).max(500),
    history,
    /** The counter's clock, in milliseconds. Those of an older version don't say. */
    now: z.number().optional(),
  }),

  /** Which of these the server lacks: records of a list, or commands by their ids. */
  lacking: z.object({ list: name, ids: z.array(z.string()).max(20_000) }),
  /** What a counter has that the shop lacks, after it came back from a copy: closes of its own days, and what it can't send. */
  handOver: z.object({
    closes: z.array(z.looseObject({ id: name, date: z.string() })),
    /** The first day that its next close counts, where it has just joined with what it has sold before. */
    openDay: z.iso.date().optional(),
    /** The last day that each of the others had closed, as far as this counter knows. */
    othersClosed: z.array(z.object({ counterId: name, date: z.iso.date() })).optional(),
    /** Taken from the server PC alone, and from the one that was it. */
    staff: z.array(staffRecord).optional(),
    keptApart: keptApartSchema,
    history,
  }),

  /**
   * What a PC has of the shop that has come from its own backup. It is its counter's again, unless it was counted elsewhere
   * since. In parts: each of them names all of its day closes.
   */
  ownAgain: z.object({
    records: z.array(
      z.object({
        list: z.enum([...DRAWER_LISTS, "pos_ledger_txns"]),
        ids: z.array(z.string()).max(2_000),
      }),
    ),
    /** Nothing goes by it any more; to servers of an older version, the request is unreadable without it. */
    removed: z.array(z.string()).optional(),
    closes: z.array(z.string()),
    /** The first day that it has not closed. */
    openDay: z.iso.date().optional(),
    /** Somebody has worked there since the backup, or that is no week ago. */
    isInUse: z.boolean(),
  }),

  signIn: z.object({ username: name, password: z.string().max(1_024) }),
  account: z.object({}),
  setPassword: z.object({ current: z.string().max(1_024), password: z.string().max(1_024) }),
  setUsername: z.object({ current: z.string().max(1_024), username: z.string().max(1_024) }),
  signOut: z.object({}),

  /** Sent again with the same id, a command does nothing and gets the answer that it had. */
  command: z.object({
    requestId: name,
    command: commandSchema,
    history,
    /** The last date of this counter that a person has called right, after a month without a sale. */
    confirmedDay: z.iso.date().optional(),
  }),
  /** Commands for the products of a list, one after the other until one is refused. They are stored together. */
  products: z.object({ commands: z.array(productCommand).min(1).max(100), history }),
  /** Asks what became of a command after a fault, and has it refused should it still come. */
  withdraw: z.object({ requestId: name }),
  /** A cashier has given up a command whose answer never came. Needs nobody who is signed in. */
  takeBack: z.object({ requestId: name }),
  lookup: z.object({ invoiceId: name }),
  agriBags: z.object({ cnic: name, from: z.iso.datetime(), to: z.iso.datetime() }),
  reviews: z.object({}),
  reviewed: z.object({ counterId: name, invoiceId: name }),
  /** Which of the records that a restored copy lacked the administrator has seen to. */
  seenTo: z.object({}),
};

export type ServerRequests = { [Name in keyof typeof serverRequests]: z.input<(typeof serverRequests)[Name]> };

export interface ServerAnswers {
  /** Servers of an older version don't say whether their shop is empty. */
  pairingCounters: { counters: Pick<ShopCounter, "counterId" | "name">[]; isEmpty?: boolean };
  pairingAsk: Pick<PairingRequest, "requestId"> & { approvalCode: string; expiresIn: number };
  /** While approved, `expiresIn` says for how many milliseconds the approval holds. */
  pairingCheck: { status: "pending" | "approved" | "rejected" | "expired"; expiresIn?: number };
  pairingRegister: { registrationId: string; counter: CounterState };
  /** `restored` is the mark of the shop there. Servers of an older version don't say it. */
  prove: { proof: string; restored?: string };
  wentOn: object;
  counterState: CounterState;
  feed: FeedPage;
  activity: ActivityPage;
  /** A data address; null when there is no such picture. */
  picture: { data: string | null };
  done: { results: DoneAnswer[] };
  lacking: { ids: string[] };
  handOver: object;
  ownAgain: { isOwn: boolean };
  signIn: { token: string; account: ShopAccount };
  /** Null when the session has ended. */
  account: { account: ShopAccount | null };
  setPassword: { account: ShopAccount };
  /** Of the shop's administrator, who gives the cashiers theirs. */
  setUsername: { account: ShopAccount };
  signOut: object;
  /** The mirror shows what the command has done once it has come to these revisions. */
  command: { answer: ShopAnswer; revisions: CounterState["revisions"] };
  products: AddedProducts & { revisions: CounterState["revisions"] };
  /** With an answer: it had been carried out and can't be taken back, so the counter goes on with that. */
  withdraw: { withdrawn: boolean; answer?: ShopAnswer; revisions?: CounterState["revisions"] };
  /** With an answer: it had been carried out, and it counts. */
  takeBack: { answer?: ShopAnswer; revisions: CounterState["revisions"] };
  lookup: { remoteOrder: SaleOrder | null };
  agriBags: { agriBags: number };
  reviews: { sales: SaleForReview[]; more: boolean; keptApart: KeptApart[] };
  reviewed: object;
  /** As `lostName` writes them. */
  seenTo: { names: string[] };
}

export type ServerOperation = keyof ServerRequests;

/** Why a request was refused, where a counter's host does something about it. */
export type ServerRefusal =
  /** The secret is nobody's. */
  | "UNKNOWN_COUNTER"
  /** Its sales are taken all the same. */
  | "COUNTER_BLOCKED"
  | "COUNTER_REPLACED"
  /** The session has ended; the counter can go on being signed in with nobody. */
  | "SIGNED_OUT"
  | "REQUEST_CONFLICT"
  | "WITHDRAWN"
  /** The shop was brought back from a copy since the counter has copied its records. */
  | "OTHER_HISTORY"
  /** The request doesn't have the form that this version of the server knows. */
  | "UNREADABLE"
  /** The approval of a pairing has run out. */
  | "NOT_APPROVED"
  /** Too many failed tries: wait. */
  | "SLOW_DOWN"
  /** A fault of the server itself. */
  | "FAILED"
  /** The same for what was done at a counter: it waits, for no single bill is to blame. */
  | "DISK_FULL";

/** Each operation is a POST with its request as JSON to this path and its name; the answer is a `CounterAnswer`. */
export const SERVER_PATH = "/shop/";
/** `Bearer <registrationId>.<secret>` in "authorization", and the account's token here. */
export const SESSION_HEADER = "x-shop-session";
/** A WebSocket to this path, with the same headers, hears a `ServerSignal` as JSON whenever something has changed. */
export const SIGNAL_PATH = "/signal";
export type ServerSignal = { changed: CounterState["revisions"] } | { signedOut: string };

/** How a server is announced on the network: `_kavro-shop._tcp`, its port, and the comparison code as `code`. */
export const DISCOVERY_TYPE = "kavro-shop";
export const USUAL_PORT = 8443;
