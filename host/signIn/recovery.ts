import { randomInt } from "node:crypto";
import * as z from "zod";
import type { HostSide } from "../../shared/bridge/channel";
import type { PasswordReset, RecoveryMethods } from "../../shared/bridge/recoveryMethods";
import { MIN_PASSWORD_LENGTH } from "../../shared/people/accounts";
import { hashPassword, verifyPassword } from "../../shared/people/passwords";
import { Refusal } from "../../shared/refusal";
import { changeAccount, storedAccounts } from "../access/accounts";
import { machineId } from "../access/machineId";
import { requireAdministrator } from "../access/rights";
import type { HostContext } from "../context";
import { isCounter } from "../database/place";
import { ownerOf } from "../shopServer/people/ownerOf";
import { NO_OWNER } from "../shopServer/people/shopPeople";
import { askPanel } from "../shopServer/program/askProgram";
import { isServerPc } from "../shopServer/upgradeState";
import { type RecoveryState, readRecoveryState, writeRecoveryState } from "./recoveryState";
import { hasResetCodeForm, isCurrent, type ResetCode, readResetCode } from "./resetCodes";
import { approvalOf, askRequestStatus, requestStatus, sendRequest } from "./supportRequests";
import { installedSupportService, type SupportService } from "./supportService";

/** Digits and letters that handwriting keeps apart. */
const ALPHABET = "0123456789ABCDEFGHJKMNPQRSTVWXYZ";
const CODE_LENGTH = 20;

/** A lost administrator password, and the code that the administrator keeps for that day. */
export function createRecoveryMethods(support: () => SupportService | null): HostSide<RecoveryMethods, HostContext> {
  return {
    adminRecovery: {
      async status(context) {
        requireAdministrator(context);
        const { code } = readRecoveryState(context, await machineId(context.dataFolder));
        return code ? { hasCode: true, createdAt: code.createdAt } : { hasCode: false };
      },

      async create(context) {
        requireAdministrator(context);
        const characters = Array.from({ length: CODE_LENGTH }, () => ALPHABET[randomInt(ALPHABET.length)]).join("");
        const hash = await hashPassword(characters);
        const pc = await machineId(context.dataFolder);
        const createdAt = new Date(context.clock()).toISOString();
        writeRecoveryState(context, pc, { ...readRecoveryState(context, pc), code: { hash, createdAt } });
        return { code: characters.replace(/.{5}(?=.)/g, "$&-") };
      },

      async hasPendingSupport(context) {
        return requestStatus(context, await machineId(context.dataFolder), support()).status !== "none";
      },

      ownerUsername: async (context) => (isOwnersPc(context) && (await ownerOf(context))) || null,

      supportStatus: async (context) => askRequestStatus(context, await machineId(context.dataFolder), support()),

      requestSupport: async (context) => sendRequest(context, await machineId(context.dataFolder), support()),

      async reset(context, input) {
        const { code, password } = checked(z.object({ code: codeText, password: newPassword }), input);
        if (hasResetCodeForm(code)) return resetWithTeamCode(context, password, () => genuineCode(code, support()));

        const pc = await machineId(context.dataFolder);
        const hash = readRecoveryState(context, pc).code?.hash;
        if (!(await verifyPassword(plainCode(code), hash))) throw new Refusal(WRONG_CODE);
        return setPassword(context, pc, password, (state) => {
          if (state.code?.hash !== hash) throw new Refusal(WRONG_CODE);
          return state;
        });
      },

      async applySupport(context, input) {
        const { code, password } = checked(z.object({ code: codeText.optional(), password: newPassword }), input);
        return resetWithTeamCode(context, password, ({ request }) => {
          if (code !== undefined) return genuineCode(code, support());
          const approval = approvalOf(request, support());
          if (!approval) throw new Refusal("Our team has not approved a request of this computer.");
          return approval;
        });
      },
    },
  };
}

/** On the server PC of several counters, the shop's owner is who signs in as the administrator, once it is paired. */
const isOwnersPc = (context: HostContext) => isServerPc(context) && isCounter(context);

export const recoveryMethods = createRecoveryMethods(installedSupportService);

const WRONG_CODE = "This recovery code is wrong or was already used.";

const newPassword = z.string().min(MIN_PASSWORD_LENGTH).max(200);
const codeText = z
  .string()
  .max(300)
  .refine((text) => hasResetCodeForm(text) || hasRecoveryCodeForm(text));

/** The screens word the refusal themselves: they only need the names of the fields. */
function checked<Value>(schema: z.ZodType<Value>, input: unknown): Value {
  const result = schema.safeParse(input);
  if (result.success) return result.data;
  throw new Refusal(JSON.stringify(result.error.issues.map(({ path }) => ({ path }))));
}

function hasRecoveryCodeForm(text: string): boolean {
  const characters = plainCode(text);
  return characters.length === CODE_LENGTH && Array.from(characters).every((character) => ALPHABET.includes(character));
}

/** A typed code without its hyphens and blanks, and with the letters that were read for digits put right. */
function plainCode(text: string): string {
  return text.toUpperCase().replace(/[\s-]/g, "").replaceAll("O", "0").replace(/[IL]/g, "1");
}

function genuineCode(text: string, service: SupportService | null): ResetCode {
  const code = service && readResetCode(text, service.publicKey);
  if (!code) throw new Refusal("This reset code is not valid. Check it with our team.");
  return code;
}

/** Reset codes and approvals are for one PC, for 30 minutes and for one use. */
async function resetWithTeamCode(
  context: HostContext,
  password: string,
  codeFor: (state: RecoveryState) => ResetCode,
): Promise<PasswordReset> {
  const pc = await machineId(context.dataFolder);
  const usable = (state: RecoveryState) => {
    const code = codeFor(state);
    if (code.machineId !== pc) throw new Refusal("This reset code was made for another computer.");
    if (state.usedResetCodes.includes(code.id)) throw new Refusal("This reset code was already used.");
    if (isCurrent(code, context.clock())) return { ...state, usedResetCodes: [...state.usedResetCodes, code.id] };
    throw new Refusal("The 30 minutes are over. Contact our team, and check the date and time of this computer.");
  };
  usable(readRecoveryState(context, pc));
  return setPassword(context, pc, password, usable);
}

/**
 * Gives the administrator the new password and uses up what allowed it, together or not at all. `spend` refuses when
 * another reset was quicker. Every reset ends the recovery code: the administrator is then asked to make a new one.
 */
async function setPassword(
  context: HostContext,
  pc: string,
  password: string,
  spend: (state: RecoveryState) => RecoveryState,
): Promise<PasswordReset> {
  const passwordHash = await hashPassword(password);
  spend(readRecoveryState(context, pc));
  const owner = isOwnersPc(context) ? await resetOwner(context, passwordHash) : undefined;
  return context.database.transaction(() => {
    const { code: _used, request, ...state } = spend(readRecoveryState(context, pc));
    const { admin } = storedAccounts(context.database);
    if (!admin) throw new Refusal("This shop has no administrator account.");
    changeAccount(context.database, admin.id, { passwordHash, password: undefined });
    writeRecoveryState(context, pc, { ...state, ...(request && { request: { ...request, closed: true } }) });
    return { ok: true, username: owner ?? admin.username };
  });
}

/**
 * Answers the shop owner's username. A server whose database is damaged knows nobody: the owner then gets in as this PC
 * remembers her, to bring the shop back.
 */
async function resetOwner(context: HostContext, passwordHash: string): Promise<string> {
  try {
    return (await askPanel(context, "users", { op: "resetOwner", passwordHash })).username;
  } catch (error) {
    const { keepAccount, owner } = context.database.queries.counterWork;
    const known = error instanceof Refusal && error.code === NO_OWNER ? owner() : undefined;
    if (!known) throw error;
    keepAccount({ ...known, passwordHash });
    return known.account.username;
  }
}
