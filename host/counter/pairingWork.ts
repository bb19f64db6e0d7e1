import { X509Certificate } from "node:crypto";
import type { PairingOperations, PairingPhase, PairingView } from "../../shared/bridge/pairingOperations";
import { Refusal } from "../../shared/refusal";
import {
  type ServerAnswers,
  type ServerOperation,
  type ServerRequests,
  USUAL_PORT,
} from "../../shared/shopServer/operations";
import { machineId } from "../access/machineId";
import { isSetUp, requireAdministrator } from "../access/rights";
import type { OperationWork } from "../bridge/answerOperations";
import type { HostContext } from "../context";
import { comparisonCode } from "../shopServer/certificates/comparisonCode";
import { APPROVAL_LIMIT } from "../shopServer/counters/shopCounters";
import { newSecret } from "../shopServer/people/secrets";
import { checkOwnRecords } from "./checkOwnRecords";
import { type Counter, counterOf } from "./counter";
import { findServers } from "./findServers";
import { keepOutlived } from "./keepOutlived";
import { NoAnswer, ServerConnection, shownAuthority } from "./serverConnection";
import { isOutOfDate, wrongDate } from "./serverLink";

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
    return { servers: await findServers() };
  },

  async configure(context, { url, code }) {
    checkAllowed(context);
    const { pairing } = counterOf(context);
    const address = checkedAddress(url);
    const shown = await shownAuthority(address).catch((error: unknown) => {
      context.log.info(`No shop server at ${address}: ${error}`);
      throw new Refusal(UNREACHABLE);
    });
    const shownCode = comparisonCode(shown);
    if (code === undefined) return { code: shownCode };
    if (code !== shownCode) throw new Refusal("The server shows another code now. Compare it again.");
    const server = { url: address, authority: new X509Certificate(shown).toString() };
    const isOther = pairing.kept.server?.authority !== server.authority;
    pairing.change({ server, ...(isOther && !pairing.kept.registration && { asked: undefined, begun: undefined }) });
    return {};
  },

  async available(context) {
    checkAllowed(context);
    return { availableCounters: (await ask(context, "pairingCounters", {})).counters };
  },

  async requestApproval(context, { counterId }) {
    checkAllowed(context);
    const { pairing } = counterOf(context);
    const ticket = newSecret();
    const pc = await machineId(context.dataFolder);
    const asked = await ask(context, "pairingAsk", { counterId, machineId: pc, ticket });
    const { requestId, approvalCode, expiresIn } = asked;
    const endsAt = context.clock() + expiresIn;
    pairing.change({ asked: { counterId, requestId, ticket, approvalCode, isApproved: false, endsAt } });
    return {};
  },

  async checkApproval(context) {
    checkAllowed(context);
    const { pairing } = counterOf(context);
    const { asked } = pairing.kept;
    if (!asked) return { status: "expired" };
    const { status, expiresIn = 0 } = await ask(context, "pairingCheck", asked);
    if (status === "approved") {
      pairing.change({ asked: { ...asked, isApproved: true, endsAt: context.clock() + expiresIn } });
    } else if (status !== "pending") pairing.change({ asked: undefined });
    return { status };
  },

  async begin(context, { counterId }) {
    checkAllowed(context);
    const { pairing } = counterOf(context);
    const { asked, begun } = pairing.kept;
    if (asked?.counterId !== counterId || !asked.isApproved) {
      throw new Refusal("The approval has run out. Ask the administrator for approval again.");
    }
    pairing.change({ begun: { counterId, secret: begun?.secret ?? newSecret(), phase: "idle" } });
    return register(context);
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
    counterOf(context).pairing.change({ asked: undefined });
    return {};
  },

  cancel(context) {
    checkAllowed(context);
    const { pairing, link, isPaired } = counterOf(context);
    const { begun } = pairing.kept;
    if (isPaired) return {};
    pairing.change({ asked: undefined, begun: undefined, registration: undefined });
    link.reopen();
    return begun && begun.phase !== "idle" ? { reconciliationRequired: true } : {};
  },
};

/** Until this PC is a counter there is nobody who could sign in on it. */
function checkAllowed(context: HostContext): void {
  if (isSetUp(context)) requireAdministrator(context);
}

function viewOf({ pairing, isPaired }: Counter, now: number): PairingView {
  const { server, asked, begun } = pairing.kept;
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
    ...(isPaired && { phase: "complete" as const }),
  };
}

/** Makes this PC the counter, and copies what it needs to sell. Any step may be taken again. */
async function register(context: HostContext): Promise<{ phase: PairingPhase }> {
  checkAllowed(context);
  const counter = counterOf(context);
  const { pairing, link } = counter;
  const { asked, begun } = pairing.kept;
  if (!begun) throw new Refusal("There is no saved pairing. Ask the administrator for approval.");
  const phase = (next: typeof begun.phase) => pairing.change({ begun: { ...begun, phase: next } });

  if (!pairing.kept.registration) {
    if (!asked) throw new Refusal("The approval has run out. Ask the administrator for approval again.");
    phase("submitting");
    const { requestId, ticket } = asked;
    const answer = await ask(context, "pairingRegister", { requestId, ticket, secret: begun.secret }).catch((error) => {
      if (error instanceof Refusal && error.code === "NOT_APPROVED") phase("awaiting_approval");
      throw error;
    });
    const { registrationId, counter: state } = answer;
    pairing.change({
      begun: { ...begun, phase: "saving" },
      registration: { id: registrationId, secret: begun.secret, counterId: state.counterId },
    });
    counter.keepState(state);
  }
  link.reopen();
  await link.settled();
  try {
    await counter.refreshState();
    await checkOwnRecords(context, link);
    await keepOutlived(context, link);
    await counter.catchUp(counter.state?.revisions ?? { shop: 0, history: 0 }, ["shop"]);
  } catch (error) {
    if (error instanceof NoAnswer) throw new Refusal(UNREACHABLE);
    throw error;
  }
  if (!pairing.kept.registration) throw new Refusal("The saved pairing was discarded.");
  context.database.transaction(() => {
    context.database.set("pos_setup_complete", "true");
    context.database.queries.counterWork.keepNote("paired", true);
    context.database.queries.counterWork.dropNote("forgotten");
  });
  pairing.change({ asked: undefined, begun: undefined });
  if (counter.state) counter.keepState(counter.state);
  context.push("posData.onExternalChange", []);
  counter.work();
  return { phase: "complete" };
}

/** Asks the server that was just trusted, before this PC is one of its counters. */
async function ask<Name extends ServerOperation>(
  context: HostContext,
  name: Name,
  body: ServerRequests[Name],
): Promise<ServerAnswers[Name]> {
  const { server } = counterOf(context).pairing.kept;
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
