import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import type { ServerPhase, ServerStatus } from "../../../shared/bridge/serverOperations";
import { Refusal } from "../../../shared/refusal";
import { USUAL_PORT } from "../../../shared/shopServer/operations";
import { createMediaStore } from "../../database/media/media";
import { SecretFile } from "../../desktop/secretFile";
import type { SecretStore } from "../../desktop/types";
import type { Log } from "../../log";
import { type KeptCertificates, ShopCertificates } from "../certificates/shopCertificates";
import { MAIN_COUNTER } from "../counters/shopCounters";
import { BUILT_IN, type DatabaseSettings, openDatabase } from "../database/openDatabase";
import { announceDoor } from "../door/announceDoor";
import { CountersDoor } from "../door/countersDoor";
import { newSecret } from "../people/secrets";
import { SharedShop } from "../sharedShop";
import { type FirstSetting, type FirstTax, storeFirstSettings } from "./firstSettings";

const SEPARATE_NAME = /^kavro_pos_mc_dev_[a-z0-9_]{1,40}$/;

/** How soon counters find the server again after it got another network address. */
const RENEWAL_PAUSE = 60_000;
const RESUME_PAUSE = 10_000;

const ENDING = "The shop server of this PC is closing. Try again in a moment.";

interface ServerSettings extends DatabaseSettings {
  /** Counts the saves: a form sends back which one it has shown. */
  revision: number;
  port: number;
  autoStart: boolean;
}

interface OpenShop {
  shop: SharedShop;
  /** The names of the steps that the database lacked. */
  applied: string[];
  close(): Promise<void>;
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
  #opening: Promise<OpenShop> | undefined;
  #door: CountersDoor | undefined;
  #stopAnnouncing: (() => void) | undefined;
  #renewing: NodeJS.Timeout | undefined;
  #url: string | undefined;
  #missingAddress: string | undefined;
  #phase: ServerPhase = "stopped";
  #error: string | undefined;
  #databasePort: number | undefined;
  #lastAction: Promise<unknown> = Promise.resolve();
  readonly #ending = new AbortController();

  constructor(folder: string, { secrets, log }: { secrets: SecretStore; log: Log }) {
    this.#folder = folder;
    this.#log = log;
    this.#settings = new SecretFile(join(folder, "settings"), secrets);
    this.certificates = new ShopCertificates(
      new SecretFile<KeptCertificates>(join(folder, "certificates"), secrets),
      Date.now,
    );
  }

  status(): ServerStatus {
    const settings = this.#settings.read();
    return {
      phase: this.#phase,
      configured: settings !== undefined,
      autoStart: settings?.autoStart === true,
      port: settings?.port ?? USUAL_PORT,
      ...(settings && {
        revision: settings.revision,
        databaseName: settings.databaseName,
        databasePort: this.#databasePort ?? settings.databasePort,
      }),
      ...(this.#url && { url: this.#url, missingAddress: this.#missingAddress }),
      ...(this.#error && { error: this.#error }),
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
    while (this.#settings.read()?.autoStart && !this.#door && !this.#ending.signal.aborted) {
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
      const settings = { ...given, databasePassword: password(known), autoStart: false, revision: (expected ?? 0) + 1 };
      await this.#closeShop();
      // Only what works is saved.
      this.#opening = this.#openWith(settings);
      await this.#opening.catch((error) => {
        this.#opening = undefined;
        throw error;
      });
      this.#settings.write(settings);
      return "stopped";
    });
  }

  /** Makes the first owner, who administers the shop, and the counter of this PC. */
  provision(username: string, password: string, tax: FirstTax, settings: readonly FirstSetting[] = []): Promise<void> {
    return this.#inTurn("provisioning", async () => {
      this.#checkStopped();
      const { shop } = await this.#open();
      if (await shop.people.hasAdmin()) {
        throw new Refusal("The owner setup is already complete. Sign in with the shop owner's account.");
      }
      const counters = await shop.counters.list();
      if (!counters.some(({ isServer }) => isServer)) await shop.counters.add(MAIN_COUNTER, true);
      await storeFirstSettings(shop, tax, settings);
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

  /** Answers the names of the steps that the database lacked. */
  async upgradeSchema(): Promise<string[]> {
    let applied: string[] = [];
    await this.#inTurn("stopping", async () => {
      this.#checkStopped();
      await this.#closeShop();
      ({ applied } = await this.#open());
      return "stopped";
    });
    return applied;
  }

  async close(): Promise<void> {
    this.#ending.abort();
    await this.#lastAction;
    this.#phase = "disposed";
    await this.#closeDoor();
    await this.#closeShop();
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
        if (!(error instanceof Refusal)) this.#error = String(error);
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
    this.#opening ??= this.#openWith(this.#saved()).catch((error) => {
      this.#opening = undefined;
      throw error;
    });
    return this.#opening;
  }

  async #openWith(settings: ServerSettings): Promise<OpenShop> {
    const database = await openDatabase(settings, this.#folder, this.#log);
    this.#databasePort = database.port;
    const shop = new SharedShop(database.store, {
      pictures: createMediaStore(this.#folder),
      clock: Date.now,
      stopwatch: () => performance.now(),
      log: this.#log,
      onSignedOut: (registrationId, reason) => this.#door?.signOut(registrationId, reason),
    });
    return { shop, applied: database.applied, close: database.close };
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

  async #closeShop(): Promise<void> {
    const opening = this.#opening;
    this.#opening = undefined;
    await (await opening?.catch(() => undefined))?.close();
  }
}
