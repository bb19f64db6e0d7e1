import { X509Certificate } from "node:crypto";
import {
  EMPTY_SHOP,
  type PairingOperations,
  type PairingPhase,
  type PairingView,
} from "../../shared/bridge/pairingOperations";
import { Refusal } from "../../shared/refusal";
import {
  type ServerAnswers,
  type ServerOperation,
  type ServerRequests,
  USUAL_PORT,
} from "../../shared/shopServer/operations";
import { machineId } from "../access/machineId";
import { isSetUp, requireAdministrator } from "../access/rights";
import type { OperationWork } from "../answerOperations";
import type { HostContext } from "../context";
import { keepPcRole, pcRole } from "../desktop/pcRole";
import { comparisonCode } from "../shopServer/certificates/comparisonCode";
import { APPROVAL_LIMIT } from "../shopServer/counters/shopCounters";
import { newSecret } from "../shopServer/people/secrets";
import { askPanel } from "../shopServer/program/askProgram";
import { isServerPc } from "../shopServer/upgradeState";
import { type Counter, counterOf } from "./counter";
import { findServers } from "./findServers";
import { canGoOnWith, serversToGoOnWith, shopHere } from "./goingOn";
import { joinWithOwn } from "./joinWithOwn";
import type { PairingWay } from "./keptPairing";
import { serverOfShop } from "./provenAuthority";
import { NoAnswer, ServerConnection, shownAuthority } from "./serverConnection";
import { isOutOfDate, wrongDate } from "./serverLink";

const LEFT_BEHIND =
  "That server has the shop as it was before it came back on another PC. If it is to go on there after all, update that PC; it asks its administrator after the sign-in.";
const NOT_THIS_SHOP = "The shop of this PC was not brought back there. Connect to the PC on which it goes on now.";
const UNREACHABLE =
  "The shop server does not answer. Check that it is running and that both PCs are on the same network.";

/** How this PC becomes a counter, step by step; each survives a restart. */
export const pairingWork: OperationWork<PairingOperations> = {
  status(context) {
    checkAllowed(context);
    return viewOf(counterOf(context), context.clock());
  },

  async discover(context) {
    checkAllowed(context);
    return { servers: await (counterOf(context).isPaired ? serversToGoOnWith(context) : findServers()) };
  },

  async configure(context, { url, code }) {
    checkAllowed(context);
    const { way, change } = wayOf(context);
    const address = checkedAddress(url);
    const shown = await shownAuthority(address).catch((error: unknown) => {
      context.log.info(`No shop server at ${address}: ${error}`);
      throw new Refusal(UNREACHABLE);
    });
    const shownCode = comparisonCode(shown);
    if (code === undefined) return { code: shownCode };
    if (code !== shownCode) throw new Refusal("The server shows another code now. Compare it again.");
    const server = { url: address, authority: new X509Certificate(shown).toString() };
    const isOther = way.server?.authority !== server.authority;
    const { isPaired, pairing } = counterOf(context);
    const isRegistered = !isPaired && pairing.kept.registration !== undefined;
    change({ server, ...(isOther && !isRegistered && { asked: undefined, begun: undefined }) });
    return {};
  },

  async available(context) {
    checkAllowed(context);
    const { counters: free, isEmpty = false } = await ask(context, "pairingCounters", {});
    const ofServer = await counterOfOwnServer(context);
    const counters = free.filter(({ counterId }) => ofServer === undefined || counterId === ofServer);
    if (!isReturning(context)) return { availableCounters: counters };
    const { state, link } = counterOf(context);
    const own = state?.counterId;
    const availableCounters = counters.sort((one, other) => Number(other.name === own) - Number(one.name === own));
    const isOtherShop = !(await isOurShop(context));
    // The server PC's own counter belongs to the new one.
    const isMissed = !isEmpty && !isOtherShop && !link.isOwnServer && availableCounters[0]?.name !== own;
    return { availableCounters, isEmpty, isOtherShop, ...(isMissed && { ownCounter: own }) };
  },

  async requestApproval(context, { counterId }) {
    checkAllowed(context);
    const { change } = wayOf(context);
    if (isReturning(context)) {
      if ((await ask(context, "pairingCounters", {})).isEmpty) throw new Refusal(EMPTY_SHOP);
      await isOurShop(context);
    }
    const ofServer = await counterOfOwnServer(context);
    if (ofServer !== undefined && counterId !== ofServer) {
      throw new Refusal(`This is the server PC: it can only be “${ofServer}”. Choose that counter.`);
    }
    const ticket = newSecret();
    const pc = await machineId(context.dataFolder);
    const wasServer = counterOf(context).link.isOwnServer;
    const asked = await ask(context, "pairingAsk", {
      counterId,
      machineId: pc,
      ticket,
      ...(wasServer && { wasServer }),
    });
    const { requestId, approvalCode, expiresIn } = asked;
    const endsAt = context.clock() + expiresIn;
    change({ asked: { counterId, requestId, ticket, approvalCode, isApproved: false, endsAt } });
    return {};
  },

  async checkApproval(context) {
    checkAllowed(context);
    const { way, change } = wayOf(context);
    const { asked } = way;
    if (!asked) return { status: "expired" };
    const { status, expiresIn = 0 } = await ask(context, "pairingCheck", asked);
    if (status === "approved") {
      change({ asked: { ...asked, isApproved: true, endsAt: context.clock() + expiresIn } });
    } else if (status !== "pending") change({ asked: undefined });
    return { status };
  },

  async begin(context, { counterId, confirmed }) {
    checkAllowed(context);
    const { way, change } = wayOf(context);
    const { asked, begun } = way;
    if (asked?.counterId !== counterId || !asked.isApproved) {
      throw new Refusal("The approval has run out. Ask the administrator for approval again.");
    }
    change({ begun: { counterId, secret: begun?.secret ?? newSecret(), phase: "idle" } });
    return register(context, { confirmed });
  },

  resume: register,
  retry: register,
  check: register,

  finishTrust(context) {
    checkAllowed(context);
    const counter = counterOf(context);
    if (counter.isPaired) counter.link.reopen();
    return {};
  },

  logout(context) {
    checkAllowed(context);
    wayOf(context).change({ asked: undefined });
    return {};
  },

  cancel(context) {
    checkAllowed(context);
    const { pairing, link, isPaired } = counterOf(context);
    const { begun } = wayOf(context).way;
    if (isPaired) pairing.change({ again: undefined });
    else {
      pairing.change({ asked: undefined, begun: undefined, registration: undefined });
      link.reopen();
    }
    return begun && begun.phase !== "idle" ? { reconciliationRequired: true } : {};
  },
};

/**
 * Until this PC is a counter there is nobody who could sign in on it. On a counter no administrator signs in: whoever stands
 * before it may connect it again once its own server is lost, and the one who approves that sits at the new server PC.
 */
function checkAllowed(context: HostContext): void {
  const { isPaired, isCutOff, link } = counterOf(context);
  if (isCutOff || !isSetUp(context)) return;
  if (isPaired && !link.isOwnServer) throw new Refusal("The shop server answers, so this counter goes on with it.");
  requireAdministrator(context);
}

/** How far this PC is on its way to a server. That of a counter to another one stands apart, so that it changes nothing. */
function wayOf(context: HostContext): { way: PairingWay; change(change: PairingWay): void } {
  const { pairing, isPaired } = counterOf(context);
  if (!isPaired) return { way: pairing.kept, change: (change) => pairing.change(change) };
  const way = pairing.kept.again ?? {};
  return { way, change: (change) => pairing.change({ again: { ...pairing.kept.again, ...change } }) };
}

/** Whether this PC comes from a server that is lost, or that has come back without it, with what only it has. */
const isReturning = (context: HostContext): boolean =>
  counterOf(context).isPaired || context.database.queries.counterWork.note("forgotten") === true;

/** Whether the server to which this PC is on its way has the shop that is here. Refuses one that this PC can't go on with. */
async function isOurShop(context: HostContext): Promise<boolean> {
  const { server } = wayOf(context).way;
  const there =
    server &&
    (await serverOfShop(server.url, shopHere(context)).catch(() => {
      throw new Refusal(UNREACHABLE, "NO_ANSWER");
    }));
  const wasServer = counterOf(context).link.isOwnServer && counterOf(context).isPaired;
  if (there ? !canGoOnWith(context, there) : wasServer) throw new Refusal(wasServer ? NOT_THIS_SHOP : LEFT_BEHIND);
  return there !== undefined;
}

/**
 * The counter that this PC has to be, where it is on its way to the shop server that runs here: as any other one, it would let
 * no administrator in, and there is no other PC on which she could sign in.
 */
async function counterOfOwnServer(context: HostContext): Promise<string | undefined> {
  const { server } = wayOf(context).way;
  if (!server || !isServerPc(context)) return undefined;
  const certificate = await askPanel(context, "serverTls", { op: "status" });
  if (certificate.comparisonCode !== comparisonCode(new X509Certificate(server.authority).raw)) return undefined;
  const { counters = [] } = await askPanel(context, "server", { op: "counterList" });
  return counters.find(({ isServer }) => isServer)?.counterId;
}

function viewOf({ pairing, isPaired }: Counter, now: number): PairingView {
  const { server, again } = pairing.kept;
  if (!isPaired) return viewOfWay(pairing.kept, now);
  return { trusted: server !== undefined, url: server?.url, phase: "complete", again: viewOfWay(again ?? {}, now) };
}

function viewOfWay({ server, asked, begun }: PairingWay, now: number): PairingView {
  const left = asked ? asked.endsAt - now : 0;
  // Longer than any approval holds: the clock was set back since.
  const request = left > 0 && left <= APPROVAL_LIMIT ? asked : undefined;
  // What was sent is finished without another approval; only one that came too late needs it.
  const needsNoApproval = begun !== undefined && ["submitting", "saving"].includes(begun.phase);
  return {
    trusted: server !== undefined,
    ...(server && { url: server.url }),
    ...(request && { approvalCounterId: request.counterId }),
    ...(begun && { approvalCounterId: begun.counterId, pending: true, phase: begun.phase }),
    ...(request && !request.isApproved && { approvalCode: request.approvalCode }),
    ...(request?.isApproved && { adminSignedIn: true, adminExpiresAt: new Date(request.endsAt).toISOString() }),
    ...(needsNoApproval && { adminSignedIn: true, adminExpiresAt: undefined }),
  };
}

/** Makes this PC the counter, and copies what it needs to sell. Any step may be taken again. */
async function register(context: HostContext, { confirmed }: { confirmed?: true }): Promise<{ phase: PairingPhase }> {
  checkAllowed(context);
  const counter = counterOf(context);
  const { pairing, link } = counter;
  if (counter.isPaired) {
    const { server } = wayOf(context).way;
    const { registration, state } = await registered(context);
    // Its own server may answer again by now.
    checkAllowed(context);
    if (server) await counter.moveTo(server, registration, state);
    return { phase: "complete" };
  }
  if (!pairing.kept.registration) {
    const { registration, state } = await registered(context);
    pairing.change({ begun: { ...begunOn(context), phase: "saving" }, registration });
    counter.keepState(state);
  }
  link.reopen();
  await link.settled();
  try {
    await counter.refreshState();
    await joinWithOwn(context, link, confirmed);
  } catch (error) {
    if (error instanceof NoAnswer) throw new Refusal(UNREACHABLE);
    throw error;
  }
  // From here on it is a counter: what fails is tried again in the background, and said to whoever needs it.
  if (!link.isOwnServer && (pcRole(context) ?? "single") === "single") keepPcRole(context, "counter");
  if (counter.state) counter.keepState(counter.state);
  pairing.change({ asked: undefined, begun: undefined });
  await counter
    .takeOver()
    .then(() => counter.catchUp(counter.state?.revisions, ["shop"]))
    .catch((error: unknown) => context.log.info(`The shop is copied later: ${error}`));
  context.push("posData.onExternalChange", []);
  counter.work();
  return { phase: "complete" };
}

function begunOn(context: HostContext): NonNullable<PairingWay["begun"]> {
  const { begun } = wayOf(context).way;
  if (!begun) throw new Refusal("There is no saved pairing. Ask the administrator for approval.");
  return begun;
}

/** Has the server take this PC for the counter that it was approved for. */
async function registered(context: HostContext) {
  const begun = begunOn(context);
  const { way, change } = wayOf(context);
  if (!way.asked) throw new Refusal("The approval has run out. Ask the administrator for approval again.");
  const { requestId, ticket } = way.asked;
  // The day that is open in another shop is nothing to this one.
  const isSame = isReturning(context) && (await isOurShop(context));
  const openDay = JSON.parse((isSame && context.database.get("pos_business_day")) || "null") ?? undefined;
  change({ begun: { ...begun, phase: "submitting" } });
  const request = { requestId, ticket, secret: begun.secret, openDay };
  const answer = await ask(context, "pairingRegister", request).catch((error) => {
    const isTooLate = error instanceof Refusal && error.code === "NOT_APPROVED";
    if (isTooLate) change({ begun: { ...begun, phase: "awaiting_approval" } });
    throw error;
  });
  const { registrationId: id, counter: state } = answer;
  return { registration: { id, secret: begun.secret, counterId: state.counterId }, state };
}

/** Asks the server that was just trusted, before this PC is one of its counters. */
async function ask<Name extends ServerOperation>(
  context: HostContext,
  name: Name,
  body: ServerRequests[Name],
): Promise<ServerAnswers[Name]> {
  const { server } = wayOf(context).way;
  if (!server) throw new Refusal("Connect to the shop server first.");
  const connection = new ServerConnection(server, () => ({}));
  try {
    return await connection.ask(name, body);
  } catch (error) {
    if (error instanceof NoAnswer)
      throw isOutOfDate(error.cause)
        ? new Refusal(wrongDate({ here: context.clock() }))
        : new Refusal(UNREACHABLE, "NO_ANSWER");
    throw error;
  } finally {
    connection.close();
  }
}

/** The address of a server as somebody has typed it. Without a port, the server listens at its usual one. */
export function checkedAddress(typed: unknown): string {
  const text = String(typed ?? "").trim();
  try {
    const url = new URL(text.includes("://") ? text : `https://${text}`);
    if (!/:\d+(?:[/?#]|$)/.test(text)) url.port = String(USUAL_PORT);
    if (url.protocol === "https:" && url.hostname) return url.origin;
  } catch {
    // Said below.
  }
  throw new Refusal("Enter the address that the server PC shows, such as https://192.168.1.10:8443.");
}
