import { createMediaStore } from "../../database/media/media";
import type { Log } from "../../log";
import { DamagedDatabase } from "../database/damagedDatabase";
import { type DatabaseSettings, openDatabase } from "../database/openDatabase";
import type { ShopStore } from "../database/shopStore";
import { SharedShop } from "../sharedShop";

/** Nobody mends a database sooner, and each try keeps the disk busy. */
const DAMAGE_LASTS = 30_000;

export interface OpenShop {
  shop: SharedShop;
  /** The names of the steps that the database lacked. */
  applied: string[];
  close(): Promise<void>;
}

interface Tools {
  folder: string;
  log: Log;
  onSignedOut(registrationId: string, reason: string): void;
}

/** The shared shop with its database: opened once for all who ask, who wait while another one takes its place. */
export class HeldShop {
  /** Where its database listens. */
  port: number | undefined;
  readonly #tools: Tools;
  #opening: Promise<OpenShop> | undefined;
  #damage: { error: DamagedDatabase; foundAt: number } | undefined;

  constructor(tools: Tools) {
    this.#tools = tools;
  }

  /** The shop as it is open now; nothing when it isn't, or can't be. */
  get present(): Promise<OpenShop | undefined> {
    return Promise.resolve(this.#opening?.catch(() => undefined));
  }

  async open(saved: () => DatabaseSettings): Promise<OpenShop> {
    // This PC's own counter asks every second.
    if (this.#damage && performance.now() - this.#damage.foundAt < DAMAGE_LASTS) throw this.#damage.error;
    return (
      this.#opening ??
      this.#keepOpening(
        this.openWith(saved()).catch((error) => {
          if (error instanceof DamagedDatabase) {
            this.#tools.log.error("The shop database could not be opened.", error);
            this.#damage = { error, foundAt: performance.now() };
          }
          throw error;
        }),
      )
    );
  }

  /**
   * Closes the shop and opens what comes in its place. This PC's own counter goes on asking: it waits for that, for a second
   * database program in the same folder would end the first one.
   */
  reopen(open: () => Promise<OpenShop>): Promise<OpenShop> {
    return this.#keepOpening(this.close().then(open));
  }

  async openWith(settings: DatabaseSettings, isNew = false): Promise<OpenShop> {
    const { store, applied, port, close } = await openDatabase(settings, this.#tools.folder, this.#tools.log, isNew);
    this.port = port;
    const shop = this.shopOn(store);
    return { shop, applied, close: () => shop.settled().then(close) };
  }

  shopOn(store: ShopStore): SharedShop {
    const { folder, log, onSignedOut } = this.#tools;
    const pictures = createMediaStore(folder);
    return new SharedShop(store, { pictures, clock: Date.now, stopwatch: () => performance.now(), log, onSignedOut });
  }

  /** A sound database has taken the damaged one's place. */
  forgetDamage(): void {
    this.#damage = undefined;
  }

  async close(): Promise<void> {
    const { present } = this;
    this.#opening = undefined;
    await (await present)?.close();
  }

  /** Whoever asks for the shop from now on gets this one, unless it can't be opened. */
  #keepOpening(opening: Promise<OpenShop>): Promise<OpenShop> {
    this.#opening = opening;
    opening.catch(() => {
      if (this.#opening === opening) this.#opening = undefined;
    });
    return opening;
  }
}
