import type { Cancelled } from "./operations";

/** The code of a refusal to bring a shop in. `confirmed` puts aside what it tells of. */
export const IN_THE_WAY = "IN_THE_WAY";
/** The code of a refusal: the copy lacks what this PC has sold as a counter, and what would bring that in waits here. */
export const LEAVES_BILLS = "LEAVES_BILLS";

export type ServerPhase = "stopped" | "starting" | "running" | "stopping" | "provisioning" | "failed" | "disposed";

/** How the shop server of this PC stands. */
export interface ServerStatus {
  phase?: ServerPhase;
  /** Verified settings are saved. */
  configured?: boolean;
  windowsService?: "installed" | "absent" | "unavailable";
  autoStart?: boolean;
  url?: string;
  /** This PC's address, where the certificate names none that it has: no new counter can connect. */
  missingAddress?: string;
  port?: number;
  /** Of the saved settings: the next save sends it back. */
  revision?: number;
  databaseName?: string;
  databasePort?: number;
  /** The last action has failed. */
  error?: string;
}

/** A PC that asks to become a counter. */
export interface PairingRequest {
  requestId: string;
  counterId: string;
  counterName?: string;
  machineId: string;
  /** It has kept this shop until now. */
  wasServer?: boolean;
  createdAt: string;
}

/** A till of the shop. Its name is its id: people read it, so it never changes. */
export interface ShopCounter {
  counterId: string;
  name: string;
  /** The server PC's own. */
  isServer: boolean;
  /** A PC is linked to it. */
  registered: boolean;
  machineId?: string;
  enabled: boolean;
  replacementPending: boolean;
}

export interface CounterList {
  counters?: ShopCounter[];
}

/** What would come into the shop database from an old backup. */
export interface LegacyPreview {
  fileName: string;
  exportedAt: string;
  destinationEmpty: boolean;
  /** Why the shop database isn't ready, where what is in it can be put aside. */
  inTheWay?: string;
  imported: Record<string, number>;
  archived: { entity: string; count: number }[];
  warnings: string[];
  skippedKeys: string[];
}

/** The shop server on its own PC. */
export interface ServerOperations {
  status: { request: object; data: ServerStatus };
  start: { request: object; data: Cancelled };
  stop: { request: object; data: Cancelled };
  serviceInstall: { request: object; data: Cancelled };
  serviceRemove: { request: object; data: Cancelled };
  configureBuiltIn: { request: { port: number; expectedRevision: number | null }; data: Cancelled };
  configure: {
    request: {
      databaseName: string;
      databasePort: number;
      databaseUser: string;
      databasePassword: string;
      port: number;
      expectedRevision: number | null;
    };
    data: Cancelled;
  };
  /** The username of its administrator, once there is one. */
  owner: { request: object; data: { username?: string } };
  /** Whether this shop seems to have been brought back on another PC since: its administrator is asked then. */
  elsewhere: { request: object; data: { isElsewhere?: boolean } };
  /** It was not, or it goes on here: counters that have left this server may come back. */
  stayHere: { request: object; data: object };
  provision: { request: { username: string; password: string }; data: Cancelled & { ownerCreated?: boolean } };
  upgradeSchema: { request: object; data: Cancelled & { upgraded?: boolean; applied?: string[] } };
  pairingPending: { request: object; data: { requests?: PairingRequest[] } };
  pairingApprove: { request: { requestId: string; code: string }; data: object };
  pairingReject: { request: { requestId: string }; data: object };
  counterList: { request: object; data: CounterList };
  counterCreate: { request: { name: string }; data: CounterList };
  counterSetBlocked: { request: { counterId: string; blocked: boolean }; data: CounterList };
  counterReplace: { request: { counterId: string; confirmed: true }; data: CounterList };
  counterDelete: { request: { counterId: string; confirmed: true }; data: CounterList };
  /** With `ofFormer`, the backup that the counter has made which this PC was. */
  legacyPreview: { request: { password: string; ofFormer?: true }; data: Cancelled & Partial<LegacyPreview> };
  legacyPreviewStaged: { request: object; data: Cancelled & Partial<LegacyPreview> };
  legacyImport: {
    request: { password: string; recoveryPassword: string; confirmed?: true };
    data: Cancelled &
      Partial<Pick<LegacyPreview, "imported" | "archived">> & {
        recoveryFilePath?: string;
        /** What was there before, instead of being copied. */
        isPutAside?: boolean;
      };
  };
  legacyArchiveExport: { request: object; data: Cancelled & { filePath?: string } };
  /** An encrypted copy of the shared shop database, and its way back into an empty one. */
  backup: { request: { password: string }; data: Cancelled & { backedUp?: boolean; filePath?: string } };
  restore: { request: { password: string; confirmed?: true }; data: Cancelled & { restored?: boolean } };
}

/** The certificate by which counters know the server. */
export interface CertificateStatus extends Cancelled {
  configured?: boolean;
  host?: string;
  /** Of the shop's authority: a renewal keeps it. */
  comparisonCode?: string;
  validUntil?: string;
  expired?: boolean;
  notYetValid?: boolean;
  renewalDue?: boolean;
  /** This PC's address, once a certificate from a file names none that the PC has. */
  missingAddress?: string;
}

export interface ServerTlsOperations {
  status: { request: object; data: CertificateStatus };
  addresses: { request: object; data: { addresses?: string[] } };
  generate: { request: { host: string }; data: CertificateStatus };
  import: { request: { host: string }; data: CertificateStatus };
  exportCA: { request: object; data: Cancelled & { exported?: boolean } };
}

/** An account of the shared shop. */
export interface ShopUser {
  id: string;
  username: string;
  enabled: boolean;
  /** Still signs in with a temporary password. */
  mustChangePassword: boolean;
  counterId: string;
  isAdmin: boolean;
}

export interface CashierCounter {
  counterId: string;
  enabled: boolean;
  isServer: boolean;
}

export interface UsersOperations {
  usersList: { request: object; data: { users?: ShopUser[] } };
  usersCounters: { request: object; data: { counters?: CashierCounter[] } };
  userCreate: { request: { username: string; password: string; counterId: string }; data: Cancelled };
  /** Null leaves a field as it is. */
  userUpdate: {
    request: { userId: string; enabled: boolean | null; password: string | null; counterId: string | null };
    data: Cancelled;
  };
  userArchive: { request: { userId: string }; data: Cancelled };
}
