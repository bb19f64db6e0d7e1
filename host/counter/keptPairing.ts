import { join } from "node:path";
import type { PairingPhase } from "../../shared/bridge/pairingOperations";
import type { HostContext } from "../context";
import { SecretFile } from "../desktop/secretFile";
import type { TrustedServer } from "./serverConnection";

/** A counter that this PC has asked for, and by what the server knows the request. */
export interface AskedCounter {
  counterId: string;
  requestId: string;
  ticket: string;
  approvalCode: string;
  isApproved: boolean;
  /** By this PC's own clock, which may differ from the server's. */
  endsAt: number;
}

/** A way to become a counter of a server. */
export interface PairingWay {
  server?: TrustedServer;
  asked?: AskedCounter;
  /** A registration that is under way. Its secret stays the same, so that the server takes it once. */
  begun?: { counterId: string; secret: string; phase: Exclude<PairingPhase, "complete"> };
}

/** How this PC becomes a counter, and what it then shows to the server. It survives a restart and any restored backup. */
export interface KeptPairing extends PairingWay {
  registration?: { id: string; secret: string; counterId: string };
  /**
   * The way of a counter to another server. It stands apart until that one has taken this PC: then server and registration
   * change together.
   */
  again?: PairingWay;
  /** By what this PC knows the servers that it has left. Those of an older version say of themselves only what they show. */
  left?: readonly string[];
  /** This PC has kept the shop until it became a counter of another server: its own one is still to be put away. */
  wasServer?: true;
}

/** The pairing of a PC, read once. */
export class PairingFile {
  readonly #file: SecretFile<KeptPairing>;
  #kept: KeptPairing | undefined;

  constructor({ dataFolder, desktop, log }: Pick<HostContext, "dataFolder" | "desktop" | "log">) {
    this.#file = new SecretFile(join(dataFolder, "counter-pairing"), desktop.secrets, { log });
  }

  get kept(): KeptPairing {
    this.#kept ??= this.#file.read() ?? {};
    return this.#kept;
  }

  /** The shop is at another server now. */
  follow(server: TrustedServer, change: KeptPairing = {}): void {
    const { server: before, left = [] } = this.kept;
    const others = [...left, before?.authority ?? ""].filter((each) => each && each !== server.authority);
    this.change({ ...change, server, left: [...new Set(others)] });
  }

  change(change: KeptPairing): void {
    const next = { ...this.kept, ...change };
    this.#file.write(next);
    this.#kept = next;
  }
}
