import type { RecoveryRequestStatus } from "../../shared/bridge/recoveryMethods";
import { dayInPakistan } from "../../shared/day/dayInPakistan";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { machineId } from "./machineId";
import { type RecoveryState, readRecoveryState, writeRecoveryState } from "./recoveryState";
import { isCurrent, type ResetCode, readResetCode } from "./resetCodes";
import { installedSupportService, otherWayToSupport, type SupportService } from "./supportService";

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

/** It was made before the clock was set back: it would keep the next one out until then. */
const isToCome = ({ createdAt }: StoredRequest, now: number): boolean => Date.parse(createdAt) - now > DAY_MS;

/** Records this month's request and sends it, now or as soon as there is a connection. */
export async function sendRequest(
  context: HostContext,
  machineId: string,
  service: SupportService | null,
): Promise<void> {
  if (!service) throw new Refusal(`This computer cannot send requests to our team. ${otherWayToSupport()}`);
  const now = context.clock();
  const state = readRecoveryState(context, machineId);
  const next =
    state.request && !isToCome(state.request, now) ? nextMonthInPakistan(Date.parse(state.request.createdAt)) : now;
  if (next > now) {
    throw new Refusal(
      `This month's recovery request is already used. You can send the next one on ${dayInPakistan(next)}.`,
    );
  }
  const createdAt = new Date(now).toISOString();
  const requestNumber = `KR-${createdAt.slice(2, 10).replaceAll("-", "")}-${machineId.slice(0, 6)}`;
  const request = { requestNumber, machineId, createdAt, sent: false, answer: { status: "waiting" as const } };
  writeRecoveryState(context, machineId, { ...state, request });
  await keepSending(context, request, service);
}

/** For the start of the host: a request that never reached the support service goes out as soon as it can. */
export async function resumeSending(context: HostContext, service = installedSupportService()): Promise<void> {
  const pc = await machineId(context.dataFolder);
  const { request } = readRecoveryState(context, pc);
  const status = requestStatus(context, pc, service);
  const isUnsent = status.status === "waiting" && status.offline;
  if (service && request && isUnsent) await keepSending(context, request, service);
}

async function keepSending(context: HostContext, request: StoredRequest, service: SupportService): Promise<void> {
  const now = await refreshed(context, request, service);
  if (now.sent || now.closed || !context.database.isOpen()) return;
  setTimeout(() => void keepSending(context, now, service), RETRY_MS).unref();
}

/** Asks the support service what has become of this PC's request. */
export async function askRequestStatus(
  context: HostContext,
  machineId: string,
  service: SupportService | null,
): Promise<RecoveryRequestStatus> {
  const { request } = readRecoveryState(context, machineId);
  if (service && request && !request.closed && request.answer.status === "waiting") {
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
  const { requestNumber, createdAt, answer } = request;
  const next = nextMonthInPakistan(Date.parse(createdAt));
  const approval = approvalOf(request, service);
  const status = answer.status === "approved" && !(approval && isCurrent(approval, now)) ? "expired" : answer.status;
  // Makes room for the next request: an answered one with the new month, a waiting one when nobody expects an answer.
  const isNext = status === "waiting" ? now > Date.parse(createdAt) + 30 * DAY_MS : now >= next;
  const isOver = status !== "approved" && (isNext || isToCome(request, now));
  if (isOver) return { status: "none" };

  return {
    status,
    requestNumber,
    machineId,
    nextRequestAt: new Date(next).toISOString(),
    ...(answer.status === "rejected" && answer.reason && { reason: answer.reason }),
    ...(!request.sent && { offline: true }),
  };
}

/** The reset code that came with the approval of a request. */
export function approvalOf(request: StoredRequest | undefined, service: SupportService | null): ResetCode | null {
  if (!service || !request || request.closed || request.answer.status !== "approved") return null;
  return readResetCode(request.answer.code, service.publicKey);
}

/** Sends the request if need be and asks for its answer. Without a connection it stays as it was. */
async function refreshed(
  context: HostContext,
  request: StoredRequest,
  service: SupportService,
): Promise<StoredRequest> {
  const { requestNumber, machineId, createdAt } = request;
  const now = { ...request };
  try {
    if (!now.sent) await service.send({ requestNumber, machineId, createdAt });
    now.sent = true;
    now.answer = await service.answer({ requestNumber, machineId, createdAt });
  } catch (error) {
    // Without the error's own text, which can quote an answer and the reset code in it.
    context.log.error(`The support service could not be asked (${error instanceof Error ? error.name : "?"}).`);
  }
  if (!context.database.isOpen()) return now;
  const state = readRecoveryState(context, machineId);
  // A reset that finished meanwhile has closed the request.
  if (state.request?.requestNumber !== requestNumber || state.request.closed) return state.request ?? now;
  writeRecoveryState(context, machineId, { ...state, request: now });
  return now;
}
