import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import type { OperationRequest, Operations } from "../../../shared/bridge/operations";
import type { ServerOperations, ServerTlsOperations, UsersOperations } from "../../../shared/bridge/serverOperations";
import type { RateChange, RateOrder } from "../../../shared/records/rateOrder";
import { Refusal } from "../../../shared/refusal";
import type { Actor } from "../../database/engine/core";
import { faultReason } from "../../faultReason";
import type { Log } from "../../log";
import { copyShop, restoreShop } from "../copies/shopCopy";
import { DamagedDatabase } from "../database/damagedDatabase";
import { DATABASE_GONE, isDatabaseGone } from "../database/shopStore";
import { type Move, type Moved, movedShop, moveShop, takeBack } from "../moving/moveShop";
import { type AskedPreview, type MovePreview, previewMove } from "../moving/previewMove";
import { checkShopFile } from "../moving/shopFile";
import { networkAddresses } from "../networkAddresses";
import { NO_OWNER } from "../people/shopPeople";
import type { FirstSettings } from "./firstSettings";
import type { InTheWay, ServerProgram, WayIn } from "./serverProgram";

/** Files are chosen in the host, which has the window; the program gets what is in them. */
interface CertificateOperations extends Omit<ServerTlsOperations, "import" | "exportCA"> {
  import: {
    request: { host: string; certificate: string; key: string };
    data: ServerTlsOperations["import"]["data"];
  };
  authority: { request: object; data: { authority: string } };
}

/** What the host's panels ask of the program; the rest of the tables the host does itself. */
export interface PanelOperations {
  server: Omit<
    ServerOperations,
    | "provision"
    | "owner"
    | "serviceInstall"
    | "serviceRemove"
    | "legacyPreview"
    | "legacyPreviewStaged"
    | "legacyImport"
    | "legacyArchiveExport"
    | "backup"
    | "restore"
    | "elsewhere"
    | "stayHere"
  > & {
    provision: {
      request: ServerOperations["provision"]["request"] & FirstSettings;
      data: ServerOperations["provision"]["data"];
    };
    backup: { request: { file: string; password: string }; data: object };
    /** Whether a whole shop can come in, and what is put aside for it. */
    wayIn: { request: Pick<WayIn, "confirmed">; data: { inTheWay?: InTheWay } };
    /** Whether the present shop can be put aside for that of a PC which has so many of its bills. */
    canMakeRoom: { request: { bills: number }; data: { canMakeRoom: boolean } };
    restore: { request: WayIn & { file: string; password: string; by: Actor }; data: object };
    connected: { request: object; data: { connected: number } };
    /** The mark of the shop here, and the one that it has on another PC if it was brought back there since. */
    elsewhere: { request: object; data: { here?: string; mark?: string } };
    stayHere: { request: { mark?: string }; data: object };
    retire: { request: object; data: object };
    /** What the server PC's own settings say of the shop, as stored texts: every counter needs it. */
    share: { request: { values: Record<string, string> }; data: object };
    /** Rates that were planned on the server PC, with what of them was changed before. */
    applyRates: {
      request: { order: RateOrder; done: readonly RateChange[] };
      data: { changes: readonly RateChange[] };
    };
  };
  serverTls: CertificateOperations;
  users: UsersOperations & {
    /** For an owner who has shown to this PC's host that the password is lost. */
    resetOwner: { request: { passwordHash: string }; data: { username: string } };
    /** Before anybody has signed in here: another one can be made then. */
    removeOwner: { request: object; data: object };
  };
  moving: MovingOperations;
}

/** A single PC's shop that comes into the shared database. The host says where its files lie. */
interface MovingOperations {
  preview: { request: AskedPreview; data: MovePreview };
  move: { request: Move & WayIn; data: Moved };
  /** Reads a whole database file, and refuses a broken one. */
  checkFile: { request: { file: string }; data: object };
  /** What has arrived with a move whose answer was lost. */
  moved: { request: Pick<Move, "id">; data: { moved?: Moved } };
  takeBack: { request: Pick<Move, "id">; data: object };
}

type Work<Table> =
  Table extends Operations<Table>
    ? { [Op in keyof Table]: (request: OperationRequest<Table, Op>) => Promise<Table[Op]["data"]> }
    : never;

/** What the program does for each action of the server PC's panels. The host has checked who presses them. */
export function panelWork(program: ServerProgram): { [Panel in keyof PanelOperations]: Work<PanelOperations[Panel]> } {
  const counterList = async () => ({ counters: await (await program.shop()).counters.list() });
  return {
    server: {
      status: async () => program.status(),
      connected: async () => ({ connected: program.connected }),
      async elsewhere() {
        const { mark, laterMark } = await program.shop();
        return { here: mark, mark: laterMark };
      },
      stayHere: async ({ mark }) => (await program.shop()).stayHere(mark).then(nothing),
      retire: () => program.retire().then(nothing),
      start: () => program.start().then(nothing),
      stop: () => program.stop().then(nothing),
      configureBuiltIn: ({ port, expectedRevision }) =>
        program.configureBuiltIn(checkedPort(port, 1024), expectedRevision).then(nothing),
      configure: ({ op: _op, expectedRevision, ...given }) => {
        checkedPort(given.port, 1024);
        checkedPort(given.databasePort, 1);
        return program.configure(given, expectedRevision).then(nothing);
      },
      async provision({ username, password, ...first }) {
        await program.provision(username, password, first);
        return { ownerCreated: true };
      },
      backup: async ({ file, password }) => copyShop((await program.shop()).store, file, password).then(nothing),
      wayIn: async (asked) => ({ inTheWay: await program.checkWayIn(asked) }),
      canMakeRoom: async ({ bills }) => ({ canMakeRoom: await program.canMakeRoom(bills) }),
      restore: ({ file, password, by, ...wayIn }) =>
        program.bringIn(wayIn, ({ store }, ending) => restoreShop(store, file, password, ending, by)).then(nothing),
      share: async ({ values }) => (await program.shop()).share(values).then(nothing),
      applyRates: async ({ order, done }) => ({ changes: await (await program.shop()).applyRates(order, done) }),
      async upgradeSchema() {
        return { upgraded: true, applied: await program.upgradeSchema() };
      },
      pairingPending: async () => ({ requests: await (await program.shop()).counters.pending() }),
      pairingApprove: async ({ requestId, code }) =>
        (await program.shop()).counters.approve(requestId, code).then(nothing),
      pairingReject: async ({ requestId }) => (await program.shop()).counters.reject(requestId).then(nothing),
      counterList,
      async counterCreate({ name }) {
        await (await program.shop()).counters.add(name);
        return counterList();
      },
      async counterSetBlocked({ counterId, blocked }) {
        const { counters, people } = await program.shop();
        await counters.setBlocked(counterId, blocked);
        await people.signOutBlocked();
        return counterList();
      },
      async counterReplace({ counterId, confirmed }) {
        checkConfirmed(confirmed);
        await (await program.shop()).counters.replace(counterId);
        return counterList();
      },
      async counterDelete({ counterId, confirmed }) {
        checkConfirmed(confirmed);
        await (await program.shop()).counters.remove(counterId);
        return counterList();
      },
    },
    serverTls: {
      status: async () => program.certificates.status(),
      addresses: async () => ({ addresses: networkAddresses() }),
      generate: ({ host }) => program.certificates.generate(host),
      import: async ({ host, certificate, key }) => program.certificates.import(host, certificate, key),
      authority: async () => ({ authority: program.certificates.authority() }),
    },
    users: {
      usersList: async () => ({ users: await (await program.shop()).people.list() }),
      usersCounters: async () => ({ counters: await (await program.shop()).counters.forCashiers() }),
      async userCreate({ username, password, counterId }) {
        const { people, counters } = await program.shop();
        await checkCounter(counters, counterId);
        return people.add(username, password, { counter: counterId, isTemporary: true }).then(nothing);
      },
      async userUpdate({ op: _op, ...change }) {
        const { people, counters } = await program.shop();
        if (change.counterId !== null) await checkCounter(counters, change.counterId);
        return people.update(change).then(nothing);
      },
      async resetOwner({ passwordHash }) {
        const shop = await program.shop().catch((error) => {
          throw error instanceof DamagedDatabase ? new Refusal(error.message, NO_OWNER) : error;
        });
        return { username: await shop.people.resetOwner(passwordHash) };
      },
      removeOwner: async () => (await program.shop()).people.removeOwner().then(nothing),
      userArchive: async ({ userId }) => (await program.shop()).people.archive(userId).then(nothing),
    },
    moving: {
      async preview(asked) {
        const { shopId, warnings, ...found } = previewMove(asked);
        const { whyNot, ...destination } = await program.destination(shopId);
        return { ...found, ...destination, warnings: whyNot ? [whyNot, ...warnings] : warnings };
      },
      move: (move) => program.bringIn(move, (shop, ending) => moveShop(shop, move, ending)),
      async checkFile({ file }) {
        checkShopFile(file);
        return {};
      },
      // In its turn: the move may still be under way.
      moved: ({ id }) => program.whileStopped(async ({ store }) => ({ moved: movedShop(store, id) })),
      takeBack: ({ id }) => program.whileStopped(({ store }) => takeBack(store, id)).then(nothing),
    },
  };
}

const WAY_OUT = "Bring the shop back from a copy or a backup: Settings → System says how.";

const nothing = () => ({});

async function checkCounter(counters: Awaited<ReturnType<ServerProgram["shop"]>>["counters"], id: string) {
  const known = await counters.list();
  if (!known.some(({ counterId }) => counterId === id))
    throw new Refusal("This counter was removed. Refresh the list.");
}

function checkConfirmed(confirmed: unknown): void {
  if (confirmed !== true) throw new Refusal("Confirm this change first.");
}

function checkedPort(port: number, least: number): number {
  if (Number.isInteger(port) && port >= least && port <= 65_535) return port;
  throw new Refusal(`A port is a whole number from ${least} to 65535.`);
}

/** The answer as it travels to the host. */
export async function answered(log: Log, work: () => Promise<unknown>): Promise<CounterAnswer> {
  try {
    return { ok: true, data: await work() };
  } catch (error) {
    if (error instanceof Refusal) return { ok: false, error: error.message, code: error.code };
    if (error instanceof DamagedDatabase) return { ok: false, error: `${error.message} ${WAY_OUT}` };
    log.error("The shop server could not do what its PC asked for.", error);
    if (isDatabaseGone(error)) return { ok: false, error: DATABASE_GONE };
    const reason = faultReason(error);
    const why = reason ? `, because ${reason}` : ". What happened stands in its host.log.";
    return { ok: false, error: `The shop server could not do this${why}` };
  }
}
