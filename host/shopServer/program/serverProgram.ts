import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import {
  IN_THE_WAY,
  type LegacyPreview,
  type ServerPhase,
  type ServerStatus,
} from "../../../shared/bridge/serverOperations";
import { Refusal } from "../../../shared/refusal";
import { USUAL_PORT } from "../../../shared/shopServer/operations";
import { keepBeside } from "../../database/media/durableFile";
import { SecretFile } from "../../desktop/secretFile";
import type { SecretStore } from "../../desktop/types";
import { faultReason } from "../../faultReason";
import type { Log } from "../../log";
import { type KeptCertificates, ShopCertificates } from "../certificates/shopCertificates";
import { nameShop, SHOP_ID } from "../copies/nameShop";
import { MAIN_COUNTER } from "../counters/shopCounters";
import { DamagedDatabase, damageIn } from "../database/damagedDatabase";
import { BUILT_IN, type DatabaseSettings, openSuccessor } from "../database/openDatabase";
import type { ShopStore } from "../database/shopStore";
import { announceDoor } from "../door/announceDoor";
import { CountersDoor } from "../door/countersDoor";
import { isEmptyShop, NOT_EMPTY } from "../moving/moveShop";
import { newSecret } from "../people/secrets";
import type { SharedShop } from "../sharedShop";
import { type FirstSettings, storeFirstSettings } from "./firstSettings";
import { HeldShop, type OpenShop } from "./heldShop";
import { letIn, type OwnServer, ownAccessIn } from "./ownAccess";
import { type Arrival, arrivalOf, checkReadable, doneSince } from "./wayIn";

const SEPARATE_NAME = /^kavro_pos_mc_dev_[a-z0-9_]{1,40}$/;

/** How soon counters find the server again after it got another network address. */
const RENEWAL_PAUSE = 60_000;
const RESUME_PAUSE = 10_000;
const PUT_ASIDE = "The shop that you bring in takes its place. Its files are put aside, and stay on this PC.";
const WRONG_SHOP = {
  nothing: `The shop database has data already, but nobody has worked with it yet. ${PUT_ASIDE} Connect the other PCs again afterwards, if there are any.`,
  sent: `The shop database has data already. Since it was brought in, only cash sales have come to it, and each counter hands its own over again. ${PUT_ASIDE}`,
};
/** The backup of a single PC doesn't say of which shop it is. */
const OTHER_SHOP =
  "The present shop has sales since it was brought in, and this is a copy of another shop, or a newer backup of the PC from which the present one came. Connect that PC as a counter: what it has sold since comes in. Else choose a copy of the present shop.";
const FOREIGN_SETTINGS =
  "This PC can't read the settings of its shop server, as after its data came from another PC. Save them anew, then bring the shop back.";

const ENDING = "The shop server of this PC is closing. Try again in a moment.";

interface ServerSettings extends DatabaseSettings {
  /** Counts the saves: a form sends back which one it has shown. */
  revision: number;
  port: number;
  autoStart: boolean;
  /** The whole shop that has come in last. */
  arrival?: Arrival;
}

/** What stands where a whole shop is to come in, and can be put aside for it. */
export interface InTheWay {
  why: string;
  /** It can be read, and nobody has entered anything there yet. */
  isUntouched: boolean;
  /** Its counters hand over what they have sold only to the same shop: what is said of any other one. */
  otherShop?: string;
}

type Destination = Pick<LegacyPreview, "destinationEmpty" | "inTheWay"> & { whyNot?: string };

/** How a whole shop comes in. */
export interface WayIn {
  /** Somebody has read what is put aside for it. */
  confirmed?: true;
  /** For a database without an owner. */
  own?: OwnServer;
}

function whatFailed(error: unknown): string {
  if (error instanceof DamagedDatabase) return error.message;
  const reason = faultReason(error);
  return reason ? `The shop server could not go on, because ${reason}` : String(error);
}

/**
 * The shop server with all that belongs to it. "Stopped" is its door for the counters alone: the host of this PC signs
 * people in and sets the shop up all the same.
 */
export class ServerProgram {
  readonly certificates: ShopCertificates;
  readonly #folder: string;
  readonly #log: Log;
  readonly #settings: SecretFile<ServerSettings>;
  readonly #held: HeldShop;
  #door: CountersDoor | undefined;
  #stopAnnouncing: (() => void) | undefined;
  #renewing: NodeJS.Timeout | undefined;
  #url: string | undefined;
  #missingAddress: string | undefined;
  #phase: ServerPhase = "stopped";
  #error: string | undefined;
  #lastAction: Promise<unknown> = Promise.resolve();
  readonly #ending = new AbortController();

  constructor(folder: string, { secrets, log }: { secrets: SecretStore; log: Log }) {
    this.#folder = folder;
    this.#log = log;
    this.#held = new HeldShop({ folder, log, onSignedOut: (id, reason) => this.#door?.signOut(id, reason) });
    this.#settings = new SecretFile(join(folder, "settings"), secrets, { log });
    this.certificates = new ShopCertificates(
      new SecretFile<KeptCertificates>(join(folder, "certificates"), secrets, { log }),
      Date.now,
    );
  }

  status(): ServerStatus {
    const settings = this.#settings.read();
    const error = this.#error ?? (!settings && this.#settings.isThere() ? FOREIGN_SETTINGS : undefined);
    return {
      phase: this.#phase,
      configured: settings !== undefined,
      autoStart: settings?.autoStart === true,
      port: settings?.port ?? USUAL_PORT,
      ...(settings && {
        revision: settings.revision,
        databaseName: settings.databaseName,
        databasePort: this.#held.port ?? settings.databasePort,
      }),
      ...(this.#url && { url: this.#url, missingAddress: this.#missingAddress }),
      ...(error && { error }),
    };
  }

  /** How many counters are connected now. */
  get connected(): number {
    return this.#door?.connected ?? 0;
  }

  /** The shared shop, for the host of this PC. */
  async shop(): Promise<SharedShop> {
    return (await this.#open()).shop;
  }

  /** After a start of the program: goes on where the last one has ended. */
  async resume(): Promise<void> {
    let problem = "";
    // What protects the settings can be late as well.
    const isWanted = () => this.#settings.read()?.autoStart ?? this.#settings.isThere();
    while (isWanted() && !this.#door && !this.#ending.signal.aborted) {
      try {
        await this.start();
      } catch (error) {
        if (this.#ending.signal.aborted) return;
        if (String(error) !== problem) this.#log.error("The shop server could not start by itself.", error);
        problem = String(error);
        // After the PC was switched on, a database of its own or the network can be late.
        await pause(RESUME_PAUSE);
      }
    }
  }

  start(): Promise<void> {
    return this.#inTurn("starting", async () => {
      if (this.#door) return "running";
      await this.certificates.renewWhenDue();
      const certificate = this.certificates.forServer();
      const settings = this.#saved();
      const { shop } = await this.#open();
      if (!(await shop.people.hasAdmin())) throw new Refusal("Prepare the initial shop owner first.");
      await shop.store.change(async (turn) => nameShop(turn));
      await shop.fillBarcodes();
      this.#checkGoingOn();
      const door = new CountersDoor(shop, certificate);
      try {
        this.#url = certificate.url(await door.open(settings.port));
      } catch (error) {
        await door.close();
        throw error;
      }
      this.#door = door;
      this.#missingAddress = certificate.missingAddress;
      this.#stopAnnouncing = announceDoor(settings.port, this.#log);
      this.#renewing = setInterval(() => {
        this.#renew(settings.port).catch((error) =>
          this.#log.error("The shop certificate could not be renewed.", error),
        );
        shop.tidyUp().catch((error) => this.#log.error("Old activity could not be removed.", error));
      }, RENEWAL_PAUSE);
      this.#settings.write({ ...settings, autoStart: true });
      return "running";
    });
  }

  /** Closes the door; the shop doesn't open it by itself any more. */
  stop(): Promise<void> {
    return this.#inTurn("stopping", async () => {
      await this.#closeDoor();
      const settings = this.#settings.read();
      if (settings?.autoStart) this.#settings.write({ ...settings, autoStart: false });
      return "stopped";
    });
  }

  /**
   * The shop is on another PC now, and this one is a counter there. Without its settings nothing starts this server any more;
   * they stay on the disk beside their database.
   */
  retire(): Promise<void> {
    return this.#inTurn("stopping", async () => {
      await this.#closeDoor();
      // First: whoever asks for the shop while it closes would open it again.
      keepBeside(join(this.#folder, "settings"));
      await this.#held.close();
      return "stopped";
    });
  }

  configureBuiltIn(port: number, expected: number | null): Promise<void> {
    return this.#configure({ port, databaseName: BUILT_IN, databasePort: 0, databaseUser: "" }, expected, (known) =>
      known?.databaseName === BUILT_IN ? known.databasePassword : newSecret(),
    );
  }

  configure(
    { databasePassword, ...given }: Omit<ServerSettings, "revision" | "autoStart">,
    expected: number | null,
  ): Promise<void> {
    if (!SEPARATE_NAME.test(given.databaseName)) {
      throw new Refusal("Only databases named kavro_pos_mc_dev_… are accepted.");
    }
    return this.#configure(given, expected, () => databasePassword);
  }

  #configure(
    given: Omit<ServerSettings, "revision" | "autoStart" | "databasePassword">,
    expected: number | null,
    password: (known: ServerSettings | undefined) => string,
  ): Promise<void> {
    return this.#inTurn("provisioning", async () => {
      this.#checkStopped();
      const known = this.#settings.read();
      if ((known?.revision ?? null) !== expected) {
        throw new Refusal("The server settings have changed. Refresh the status, then save again.");
      }
      if (known && known.databaseName !== given.databaseName) {
        throw new Refusal("The shop database can't be changed any more.");
      }
      const settings = {
        ...{ ...given, databasePassword: password(known), autoStart: false, revision: (expected ?? 0) + 1 },
        arrival: known?.arrival,
      };
      // Only what works is saved.
      await this.#held.reopen(() => this.#held.openWith(settings, known === undefined));
      this.#settings.write(settings);
      return "stopped";
    });
  }

  /** Makes the first owner, who administers the shop, and the counter of this PC. */
  provision(username: string, password: string, first: FirstSettings): Promise<void> {
    return this.#inTurn("provisioning", async () => {
      this.#checkStopped();
      const { shop } = await this.#open();
      if (await shop.people.hasAdmin()) {
        throw new Refusal("The owner setup is already complete. Sign in with the shop owner's account.");
      }
      const counters = await shop.counters.list();
      if (!counters.some(({ isServer }) => isServer)) await shop.counters.add(MAIN_COUNTER, true);
      await storeFirstSettings(shop, first);
      await shop.people.add(username, password, { counter: null, isTemporary: false });
      return "stopped";
    });
  }

  /** Works on the whole shop while no counter can reach it. What takes long ends early when the program has to. */
  async whileStopped<Result>(work: (shop: SharedShop, ending: AbortSignal) => Promise<Result>): Promise<Result> {
    let result: Result | undefined;
    await this.#inTurn("provisioning", async () => {
      this.#checkStopped();
      const { shop } = await this.#open();
      result = await work(shop, this.#ending.signal);
      shop.forget();
      return "stopped";
    });
    return result as Result;
  }

  /**
   * What keeps a whole shop from coming in, if it can be put aside: a damaged database, or a wrong shop with which nobody has
   * worked yet. Refuses where there is a shop of any other kind.
   */
  async #inTheWay(): Promise<InTheWay | undefined> {
    const settings = this.#saved();
    const isBuiltIn = settings.databaseName === BUILT_IN;
    try {
      const { store } = (await this.#open()).shop;
      if (await isEmptyShop(store)) return undefined;
      if (isBuiltIn) {
        await checkReadable(store);
        const done = await doneSince(store, settings.arrival);
        if (done === "nothing") return { why: WRONG_SHOP.nothing, isUntouched: true };
        if (done === "sent") return { why: WRONG_SHOP.sent, isUntouched: true, otherShop: OTHER_SHOP };
      }
    } catch (error) {
      const damage = isBuiltIn && damageIn(error);
      if (!damage) throw error;
      return { why: `${damage.message} ${PUT_ASIDE}`, isUntouched: false };
    }
    throw new Refusal(NOT_EMPTY, "NOT_EMPTY");
  }

  /** Whether a whole shop can come in, for those who look at one. What never was a shared one has no id. */
  async destination(shopId: string | undefined): Promise<Destination> {
    try {
      const inTheWay = await this.#inTheWay();
      if (!inTheWay) return { destinationEmpty: true };
      const { why, otherShop } = inTheWay;
      if (!otherShop || shopId === (await this.shop()).store.value(SHOP_ID)?.text) {
        return { destinationEmpty: false, inTheWay: why };
      }
      return { destinationEmpty: false, whyNot: otherShop };
    } catch (error) {
      if (error instanceof Refusal && error.code === "NOT_EMPTY") return { destinationEmpty: false };
      throw error;
    }
  }

  /** Whether the present shop can be put aside for any other which has so many of its bills: no more may be here. */
  async canMakeRoom(bills: number): Promise<boolean> {
    try {
      if ((await this.#inTheWay())?.otherShop) return false;
    } catch (error) {
      if (error instanceof Refusal && error.code === "NOT_EMPTY") return false;
      throw error;
    }
    const [here] = await (await this.shop()).store.query<{ count: string }>(
      "SELECT count(*) FROM records WHERE list = 'pos_completed_orders' AND data IS NOT NULL",
    );
    return Number(here?.count) <= bills;
  }

  /** Refuses unless a whole shop can come in now. Answers what is put aside for it. */
  async checkWayIn({ confirmed }: Pick<WayIn, "confirmed">): Promise<InTheWay | undefined> {
    this.#checkStopped();
    const inTheWay = await this.#inTheWay();
    if (inTheWay && !confirmed) throw new Refusal(inTheWay.why, IN_THE_WAY);
    return inTheWay;
  }

  /** Has a whole shop come in while no counter can reach it: all of it is there afterwards, or what was there before. */
  async bringIn<Result>(
    { confirmed, own }: WayIn,
    work: (shop: SharedShop, ending: AbortSignal) => Promise<Result>,
  ): Promise<Result> {
    let result: Result | undefined;
    const fill = async (shop: SharedShop, access = own) => {
      if (access) await letIn(shop, access);
      result = await work(shop, this.#ending.signal);
      await shop.fillBarcodes();
    };
    await this.#inTurn("provisioning", async () => {
      const inTheWay = await this.checkWayIn({ confirmed });
      if (inTheWay) await this.#replace(fill, own, inTheWay);
      else {
        const { shop } = await this.#open();
        await fill(shop);
        await this.#noteArrival(shop.store);
        shop.forget();
      }
      return "stopped";
    });
    return result as Result;
  }

  async #noteArrival(store: ShopStore): Promise<void> {
    this.#settings.write({ ...this.#saved(), arrival: await arrivalOf(store) });
  }

  /** Fills a database beside the present one, which makes room only for a whole shop. */
  async #replace(
    fill: (shop: SharedShop, access: OwnServer | undefined) => Promise<void>,
    own: OwnServer | undefined,
    { otherShop }: InTheWay,
  ): Promise<void> {
    const settings = this.#saved();
    const present = await this.#held.present;
    const known = present && (await ownAccessIn(present.shop.store).catch(() => undefined));
    const shopId = present?.shop.store.value(SHOP_ID)?.text;
    await this.#held.reopen(async () => {
      const next = await openSuccessor(settings, this.#folder);
      try {
        await fill(this.#held.shopOn(next.store), own && { ...own, ...known });
        if (otherShop && next.store.value(SHOP_ID)?.text !== shopId) throw new Refusal(otherShop);
        // Already now: whoever was interrupted can do it once more.
        await this.#noteArrival(next.store);
        await next.close();
        next.succeed();
      } catch (error) {
        await next.discard();
        throw error;
      }
      this.#held.forgetDamage();
      return this.#held.openWith(settings);
    });
  }

  /** Answers the names of the steps that the database lacked. */
  async upgradeSchema(): Promise<string[]> {
    let applied: string[] = [];
    await this.#inTurn("stopping", async () => {
      this.#checkStopped();
      ({ applied } = await this.#held.reopen(() => this.#held.openWith(this.#saved())));
      return "stopped";
    });
    return applied;
  }

  async close(): Promise<void> {
    this.#ending.abort();
    await this.#lastAction;
    this.#phase = "disposed";
    await this.#closeDoor();
    await this.#held.close();
  }

  /** One action after the other; each ends in a phase, or in "failed". */
  #inTurn(meanwhile: ServerPhase, work: () => Promise<ServerPhase>): Promise<void> {
    const action = this.#lastAction.then(async () => {
      this.#checkGoingOn();
      const before = this.#phase;
      this.#phase = meanwhile;
      this.#error = undefined;
      try {
        this.#phase = await work();
      } catch (error) {
        // What a person can put right leaves the server as it was.
        this.#phase = error instanceof Refusal ? before : "failed";
        if (!(error instanceof Refusal)) this.#error = whatFailed(error);
        throw error;
      }
    });
    this.#lastAction = action.catch(() => undefined);
    return action;
  }

  /** Once the end has begun, nothing is started that would outlive it. */
  #checkGoingOn(): void {
    if (this.#ending.signal.aborted) throw new Refusal(ENDING);
  }

  #checkStopped(): void {
    if (this.#door) throw new Refusal("Stop the shop server first.");
  }

  #saved(): ServerSettings {
    const settings = this.#settings.read();
    if (!settings) throw new Refusal("Save the server settings first.");
    return settings;
  }

  async #open(): Promise<OpenShop> {
    this.#checkGoingOn();
    return this.#held.open(() => this.#saved());
  }

  /** The router has given this PC another address, or somebody has renewed the certificate. */
  async #renew(port: number): Promise<void> {
    await this.certificates.renewWhenDue();
    const certificate = this.certificates.forServer();
    if (!this.#door) return;
    this.#door.renew(certificate);
    this.#url = certificate.url(port);
    this.#missingAddress = certificate.missingAddress;
  }

  async #closeDoor(): Promise<void> {
    clearInterval(this.#renewing);
    this.#stopAnnouncing?.();
    this.#stopAnnouncing = undefined;
    const door = this.#door;
    this.#door = undefined;
    this.#url = undefined;
    await door?.close();
  }
}
