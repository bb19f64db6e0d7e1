import type { ShownClocks } from "../day/clocks";
import type { SentProduct } from "../shopServer/commandSchema";
import type { Push } from "./channel";
import type { FormerCounter, LostServerOperations } from "./lostServerOperations";
import type { Cancelled, OperationMethod } from "./operations";
import type { PairingOperations } from "./pairingOperations";
import type { SalesReviewRequest } from "./salesReview";
import type { ServerOperations, ServerTlsOperations, UsersOperations } from "./serverOperations";
import type { ShopStockAnswer, ShopStockRequest } from "./stockCommands";
import type { UpgradeOperations } from "./upgradeOperations";

export type CounterAnswer<Data = unknown> = { ok: true; data: Data } | { ok: false; error: string; code?: string };

export interface CounterStatus {
  /** This PC is paired as a counter of a shop server. */
  configured: boolean;
  isServerPc: boolean;
  isAdmin: boolean;
  signedIn: boolean;
  mustChangePassword: boolean;
  /** This counter's server doesn't answer, or has come back without it: it can be connected again, to another one. */
  isCutOff?: boolean;
  /** Since when the server hasn't answered, by this PC's clock. */
  awaySince?: number;
  /** The counter that this PC was before it began anew, as long as its shop is not here yet. */
  former?: FormerCounter;
}

/** What this counter still has to tell the shop server. */
export interface CounterSyncState {
  active: boolean;
  /** Sales that wait to be sent. */
  pending: number;
  /** Sales that the server refused. */
  conflicts: number;
}

/** How far the commands of a list came that were sent together. */
export interface AddedProducts {
  saved: number;
  /** Why the next one was not carried out, nor any after it. */
  refused?: { error: string; code?: string };
}

/** The shop server. Until this PC belongs to one, every command answers the code "NOT_A_COUNTER". */
export interface CounterChannel {
  status(): Promise<CounterAnswer<CounterStatus>>;
  syncStatus(): Promise<CounterAnswer<CounterSyncState>>;
  /** What this PC and the shop server show; null where that isn't known, as on a single PC. */
  clocks(): Promise<CounterAnswer<ShownClocks | null>>;
  /** Trusts the shop server at an address by its certificate file. */
  configureTrust(address: string): Promise<CounterAnswer<Cancelled & { url?: string }>>;
  pairing: OperationMethod<PairingOperations>;
  /** How a counter brings its shop back whose server PC is lost. */
  lostServer: OperationMethod<LostServerOperations>;

  customer(input: { op: string; [field: string]: unknown }): Promise<CounterAnswer>;
  editCatalogue(command: SentProduct): Promise<CounterAnswer>;
  /** What a list does to several products, one after the other. */
  addProducts(commands: readonly SentProduct[]): Promise<CounterAnswer<AddedProducts>>;
  purchase(input: { op: string; [field: string]: unknown }): Promise<CounterAnswer>;
  stock(request: ShopStockRequest): Promise<CounterAnswer<ShopStockAnswer>>;
  salesReview(request: SalesReviewRequest): Promise<CounterAnswer>;

  /** The server PC's own: the shop server, its certificate, its people, and the way there from a single PC. */
  server: OperationMethod<ServerOperations>;
  serverTls: OperationMethod<ServerTlsOperations>;
  users: OperationMethod<UsersOperations>;
  upgrade: OperationMethod<UpgradeOperations>;

  /** The shop's account on this PC has signed in or out, or was changed. Says why, when the server signed it out. */
  onSessionChanged: Push<string>;
}

/** Raised on the window by the bridge, for the panels of the shop server. */
export const COUNTER_SESSION_CHANGED = "counter-session-changed";
/** Raised by the pairing panel once this PC is a counter. */
export const COUNTER_SETUP_CHANGED = "counter-setup-changed";
/** Raised by the panels of the server PC after each of their actions. */
export const SHOP_SERVER_CHANGED = "shop-server-changed";
