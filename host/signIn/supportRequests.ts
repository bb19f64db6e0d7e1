import type { RecoveryRequestStatus } from "../../shared/bridge/recoveryMethods";
import { dayInPakistan } from "../../shared/day/dayInPakistan";
import { Refusal } from "../../shared/refusal";
import { machineId } from "../access/machineId";
import type { HostContext } from "../context";
import { type RecoveryState, readRecoveryState, writeRecoveryState } from "./recoveryState";
import { isCurrent, type ResetCode, readResetCode } from "./resetCodes";
import { installedSupportService, otherWayToSupport, type SupportAnswer, type SupportService } from "./supportService";

type StoredRequest = NonNullable<RecoveryState["request"]>;

const DAY_MS = 24 * 60 * 60 * 1000;
const RETRY_MS = 60_000;
/** Pakistan's time, all year round. */
const PAKISTAN_OFFSET_MS = 5 * 60 * 60 * 1000;

/** The start of the next calendar month in Pakistan. */
function nextMonthInPakistan(time: number): number {
  const there = new Date(time + PAKISTAN_OFFSET_MS);
  return Date.UTC(there.getUTCFullYear(), there.getUTCMonth() + 1, 1) - PAKISTAN_OFFSET_MS;
}

/** It waits for a connection, however long that takes. */
const isUnsent = ({ sent, closed }: StoredRequest): boolean => !sent && !closed;

/** When the month's request was used: the support team knows of it since it was sent. */
const usedAt = (request: StoredRequest, now: number): number =>
  isUnsent(request) ? now : Date.parse(request.sentAt ?? request.createdAt);

/** It was used before the clock was set back: it would keep the next one out until then. */
const isToCome = (time: number, now: number): boolean => time - now > DAY_MS;

/** Records this month's request and sends it, now or as soon as there is a connection. */
export async function sendRequest(
  context: HostContext,
  machineId: string,
  service: SupportService | null,
): Promise<void> {
  if (!service) throw new Refusal(`This computer cannot send requests to our team. ${otherWayToSupport()}`);
  const now = context.clock();
  const state = readRecoveryState(context, machineId);
  if (state.request && isUnsent(state.request)) {
    // It is this request: another one in its place would be no quicker.
    await refreshed(context, state.request, service);
    return;
  }
  const last = state.request && usedAt(state.request, now);
  const next = last !== undefined && !isToCome(last, now) ? nextMonthInPakistan(last) : now;
  if (next > now) {
    throw new Refusal(
      `This month's recovery request is already used. You can send the next one on ${dayInPakistan(next)}.`,
    );
  }
  const createdAt = new Date(now).toISOString();
  const requestNumber = `KR-${createdAt.slice(2, 10).replaceAll("-", "")}-${machineId.slice(0, 6)}`;
  const request = { requestNumber, machineId, createdAt, sent: false, answer: { status: "waiting" as const } };
  writeRecoveryState(context, machineId, { ...state, request });
  await keepSending(context, machineId, service);
}

/** For the start of the host: a request that never reached the support service goes out as soon as it can. */
export async function resumeSending(context: HostContext, service = installedSupportService()): Promise<void> {
  const pc = await machineId(context.dataFolder);
  if (service) await keepSending(context, pc, service);
}

async function keepSending(context: HostContext, machineId: string, service: SupportService): Promise<void> {
  if (!context.database.isOpen()) return;
  const { request } = readRecoveryState(context, machineId);
  if (!request || !isUnsent(request)) return;
  if (!isUnsent(await refreshed(context, request, service))) return;
  setTimeout(() => void keepSending(context, machineId, service), RETRY_MS).unref();
}

/** Asks the support service what has become of this PC's request. */
export async function askRequestStatus(
  context: HostContext,
  machineId: string,
  service: SupportService | null,
): Promise<RecoveryRequestStatus> {
  const { request } = readRecoveryState(context, machineId);
  if (service && request && !request.closed && answerOf(request, service).status === "waiting") {
    await refreshed(context, request, service);
  }
  return requestStatus(context, machineId, service);
}

/** What this PC knows of its request. */
export function requestStatus(
  context: HostContext,
  machineId: string,
  service: SupportService | null,
): RecoveryRequestStatus {
  const { request } = readRecoveryState(context, machineId);
  if (!request || request.closed) return { status: "none" };

  const now = context.clock();
  const answer = answerOf(request, service);
  const used = usedAt(request, now);
  const next = nextMonthInPakistan(used);
  const approval = approvalOf(request, service);
  const status = approval && !isCurrent(approval, now) ? "expired" : answer.status;
  // Makes room for the next request: an answered one with the new month, a waiting one when nobody expects an answer.
  const isNext = status === "waiting" ? now > used + 30 * DAY_MS : now >= next;
  const isOver = status !== "approved" && (isNext || isToCome(used, now));
  if (isOver) return { status: "none" };

  return {
    status,
    requestNumber: request.requestNumber,
    machineId,
    nextRequestAt: new Date(next).toISOString(),
    ...(answer.status === "rejected" && answer.reason && { reason: answer.reason }),
    ...(!request.sent && { offline: true }),
  };
}

/** The reset code that came with the approval of a request, as far as our team has signed it for this PC. */
export function approvalOf(request: StoredRequest | undefined, service: SupportService | null): ResetCode | null {
  if (!service || !request || request.closed || request.answer.status !== "approved") return null;
  const code = readResetCode(request.answer.code, service.publicKey);
  return code?.machineId === request.machineId ? code : null;
}

/** Any other approval is no answer: the team's own may still come. */
function answerOf(request: StoredRequest, service: SupportService | null): SupportAnswer {
  const isForged = request.answer.status === "approved" && !approvalOf(request, service);
  return isForged ? { status: "waiting" } : request.answer;
}

/** Sends the request if need be and asks for its answer. Without a connection it stays as it was. */
async function refreshed(
  context: HostContext,
  request: StoredRequest,
  service: SupportService,
): Promise<StoredRequest> {
  const { requestNumber, machineId, createdAt } = request;
  const learnt: Partial<StoredRequest> = {};
  try {
    if (!request.sent) {
      await service.send({ requestNumber, machineId, createdAt });
      learnt.sent = true;
      learnt.sentAt = new Date(context.clock()).toISOString();
    }
    const answer = await service.answer({ requestNumber, machineId, createdAt });
    learnt.answer = answerOf({ ...request, answer }, service);
  } catch (error) {
    // Without the error's own text, which can quote an answer and the reset code in it.
    context.log.error(`The support service could not be asked (${error instanceof Error ? error.name : "?"}).`);
  }
  if (!context.database.isOpen()) return { ...request, ...learnt };
  const state = readRecoveryState(context, machineId);
  // A reset that finished meanwhile has closed the request.
  if (state.request?.requestNumber !== requestNumber || state.request.closed) return state.request ?? request;
  const now = { ...state.request, ...learnt };
  writeRecoveryState(context, machineId, { ...state, request: now });
  return now;
}
