/*
 * Checks the ways back into a shop whose administrator password is lost: the administrator's own
 * recovery code, a signed reset code, and a request that the support team approves. Each test
 * opens a fresh shop with a pretended support service, whose connection and answer it changes
 * between calls. Time is the shop's own clock, which tests move forwards and backwards to cross
 * the 30 minutes, the waiting time and the turn of the month. Whether a reset worked is judged by
 * signing in with the password.
 */
import { generateKeyPairSync, sign } from "node:crypto";
import { describe, expect, it } from "vitest";
import { machineId } from "../access/machineId";
import { asAdmin, asCashier, openTestShop } from "../access/testShop";
import { createRecoveryMethods } from "./recovery";
import { readRecoveryState, writeRecoveryState } from "./recoveryState";
import { sessionMethods } from "./session";
import { resumeSending } from "./supportRequests";
import type { SupportAnswer, SupportService } from "./supportService";

const MINUTE = 60_000;
const password = "new-owner";

async function openWithSupport() {
  const shop = await openTestShop();
  const keys = generateKeyPairSync("ed25519");
  // Tests change this object while the service uses it: the service reads both fields anew at each
  // call, so a change counts from the next call on.
  const team = { isOnline: true, answer: { status: "waiting" } as SupportAnswer, received: [] as string[] };
  const service: SupportService = {
    publicKey: keys.publicKey,
    async send({ requestNumber }) {
      // fetch rejects with a TypeError when there is no connection, so this is what sending meets
      // offline.
      if (!team.isOnline) throw new TypeError("fetch failed");
      team.received.push(requestNumber);
    },
    answer: async () => team.answer,
  };
  const pc = await machineId(shop.context.dataFolder);
  // Gives every code its own id. Used ids are remembered and refused, so two codes with one id
  // would count as the same code.
  let codes = 0;
  // The changes come last and so replace the right machineId or issuedAt. They are signed with the
  // rest, which makes a code that is genuine but wrong in just one point. Another private key
  // gives the opposite: right contents with a signature that doesn't fit.
  const resetCode = (changes: object = {}, privateKey = keys.privateKey) => {
    codes += 1;
    const contents = JSON.stringify({ id: `c${codes}`, machineId: pc, issuedAt: shop.time.now, ...changes });
    // Ed25519 takes no separate digest, hence the null, as in readResetCode.
    const signature = sign(null, Buffer.from(contents), privateKey).toString("base64url");
    return `KRC-${Buffer.from(contents).toString("base64url")}.${signature}`;
  };
  const { adminRecovery: recovery } = createRecoveryMethods(() => service);
  // A wrong password answers null. A right one also leaves the administrator signed in, which
  // later steps of a test may rely on.
  const canSignIn = async (typed: string) =>
    (await sessionMethods.login(shop.context, { ...asAdmin, password: typed })) !== null;
  return { ...shop, service, team, recovery, resetCode, canSignIn };
}

describe("the recovery code", () => {
  it("is made for the administrator alone and sets the password once", async () => {
    const { context, recovery, canSignIn } = await openWithSupport();
    await expect(recovery.create(context)).rejects.toThrow("sign in");
    await sessionMethods.login(context, asCashier);
    await expect(recovery.create(context)).rejects.toThrow("administrator");
    await sessionMethods.login(context, asAdmin);
    expect(await recovery.status(context)).toEqual({ hasCode: false });

    // Only one code is kept. Making the second overwrites the hash of the first, so the older one
    // must fail below although it was never used.
    const { code: older } = await recovery.create(context);
    const { code } = await recovery.create(context);
    // 20 characters in four groups of five: a hyphen follows every fifth character except the
    // last.
    expect(code).toMatch(/^([0-9A-Z]{5}-){3}[0-9A-Z]{5}$/);
    expect(await recovery.status(context)).toMatchObject({ hasCode: true });
    sessionMethods.setSession(context, null);

    await expect(recovery.reset(context, { code: older, password })).rejects.toThrow("wrong or was already used");
    // Blanks and small letters don't matter, because the typed text is brought into the plain form
    // before it is compared with the hash.
    expect(await recovery.reset(context, { code: ` ${code.toLowerCase()} `, password })).toEqual({
      ok: true,
      username: "ayesha",
    });
    // The second sign-in is also what lets the next line ask for the status, which only the
    // administrator may do; the session was ended above.
    expect([await canSignIn("owner-1"), await canSignIn(password)]).toEqual([false, true]);
    expect(await recovery.status(context)).toEqual({ hasCode: false });
    await expect(recovery.reset(context, { code, password })).rejects.toThrow("wrong or was already used");
  });

  it("names the fields that cannot be right", async () => {
    const { context, recovery } = await openWithSupport();
    const paths = async (input: { code: string; password: string }) => {
      // The refusal becomes a value, as its message is what counts: a JSON list of issues with
      // nothing but their paths.
      const refusal = await Promise.resolve(recovery.reset(context, input)).catch((error: Error) => error);
      return JSON.parse((refusal as Error).message).map((issue: { path: string[] }) => issue.path[0]);
    };
    expect(await paths({ code: "ABC", password })).toEqual(["code"]);
    // "KRC-" lacks the contents and signature of a reset code, and its three characters are not
    // the 20 of a recovery code. The password is one character over the limit of 200.
    expect(await paths({ code: "KRC-", password: "p".repeat(201) })).toEqual(["code", "password"]);
  });
});

it("a reset code of the support team works on its PC, once, for 30 minutes", async () => {
  const { context, time, recovery, resetCode, canSignIn } = await openWithSupport();
  const reset = (code: string) => recovery.reset(context, { code, password });
  // The signature is checked first, then the computer, then the age. Each code here fails at one
  // of these, and none of them touches the password.
  await expect(reset(resetCode({}, generateKeyPairSync("ed25519").privateKey))).rejects.toThrow("not valid");
  await expect(reset(resetCode({ machineId: "OTHER" }))).rejects.toThrow("another computer");
  await expect(reset(resetCode({ issuedAt: time.now - 31 * MINUTE }))).rejects.toThrow("30 minutes");
  expect(await canSignIn("owner-1")).toBe(true);

  const code = resetCode();
  // Both may pass the first check, since hashing the password takes time. The code is checked
  // again in the transaction that uses it up, so the slower one finds its id there. Either may
  // win, hence the sorting.
  const outcomes = await Promise.allSettled([reset(code), recovery.applySupport(context, { code, password })]);
  expect(outcomes.map((outcome) => outcome.status).sort()).toEqual(["fulfilled", "rejected"]);
  expect(await canSignIn(password)).toBe(true);

  // Without a service there is no public key to check against, so even a properly signed code is
  // refused.
  const { adminRecovery: withoutService } = createRecoveryMethods(() => null);
  await expect(withoutService.reset(context, { code: resetCode(), password })).rejects.toThrow("not valid");
});

describe("a request to the support team", () => {
  it("waits for a connection, and its approval sets the password within 30 minutes", async () => {
    const { context, time, team, recovery, resetCode, canSignIn } = await openWithSupport();
    expect(await recovery.hasPendingSupport(context)).toBe(false);
    team.isOnline = false;
    // Being offline is no error for the person asking: the request is kept and shown as waiting.
    await recovery.requestSupport(context, {});
    expect(await recovery.supportStatus(context)).toMatchObject({ status: "waiting", offline: true });
    await expect(recovery.applySupport(context, { password })).rejects.toThrow("not approved");

    team.isOnline = true;
    const waiting = await recovery.supportStatus(context);
    // Midnight on 1 April in Pakistan, five hours ahead of UTC, is 19:00 UTC on 31 March.
    expect(waiting).toMatchObject({ status: "waiting", nextRequestAt: "2026-03-31T19:00:00.000Z" });
    expect(waiting).not.toHaveProperty("offline");
    expect(team.received).toHaveLength(1);

    team.answer = { status: "approved", code: resetCode() };
    expect(await recovery.supportStatus(context)).toMatchObject({ status: "approved" });
    // The code was issued at the old time, so it is now 31 minutes old. Going back two minutes
    // below makes it 29, and the same approval works again.
    time.now += 31 * MINUTE;
    expect(await recovery.supportStatus(context)).toMatchObject({ status: "expired" });
    await expect(recovery.applySupport(context, { password })).rejects.toThrow("30 minutes");
    time.now -= 2 * MINUTE;
    await recovery.applySupport(context, { password });
    expect(await canSignIn(password)).toBe(true);
    // The reset closes the request. Nothing is pending any more, but the request of this month
    // stays used up.
    expect(await recovery.hasPendingSupport(context)).toBe(false);
    await expect(recovery.requestSupport(context, {})).rejects.toThrow("1 April 2026");
  });

  it("goes out after a restart of the host, unless the password was reset meanwhile", async () => {
    const { context, service, team, recovery } = await openWithSupport();
    // With no request kept, this must simply do nothing.
    await resumeSending(context, service);
    team.isOnline = false;
    await recovery.requestSupport(context, {});
    team.isOnline = true;
    await resumeSending(context, service);
    // The first call marks the request as sent, so a further restart doesn't send it twice.
    await resumeSending(context, service);
    expect(team.received).toHaveLength(1);
    expect(await recovery.supportStatus(context)).not.toHaveProperty("offline");

    const another = await openWithSupport();
    another.team.isOnline = false;
    await another.recovery.requestSupport(another.context, {});
    // A reset by any way closes the open request, and a closed one is not sent: the team would
    // answer a question that is settled.
    await another.recovery.reset(another.context, { code: another.resetCode(), password });
    another.team.isOnline = true;
    await resumeSending(another.context, another.service);
    expect(another.team.received).toEqual([]);
  });

  it("stays until it is sent, however long that takes, and is waited for from then on", async () => {
    const { context, time, service, team, recovery } = await openWithSupport();
    const DAY = 24 * 60 * MINUTE;
    team.isOnline = false;
    await recovery.requestSupport(context, {});
    // Longer than a sent request is waited for, as the end of this test shows. The waiting time
    // doesn't run while the request is unsent.
    time.now += 40 * DAY;
    expect(await recovery.hasPendingSupport(context)).toBe(true);
    // Also where the clock was ahead, and somebody asks once more.
    time.now -= 80 * DAY;
    await recovery.requestSupport(context, {});
    // The clock went from day 40 to day -40 and is now at day 40 again. Asking twice still leaves
    // one request to send.
    time.now += 80 * DAY;
    expect(await recovery.supportStatus(context)).toMatchObject({ status: "waiting", offline: true });

    team.isOnline = true;
    await resumeSending(context, service);
    expect(team.received).toHaveLength(1);
    // Counted from the sending on day 40: after 29 days it is still pending, after 31 no longer.
    time.now += 29 * DAY;
    expect(await recovery.hasPendingSupport(context)).toBe(true);
    time.now += 2 * DAY;
    expect(await recovery.hasPendingSupport(context)).toBe(false);
  });

  it("takes no approval that isn't signed for this PC, and goes on waiting for the real one", async () => {
    const { context, team, recovery, resetCode, canSignIn } = await openWithSupport();
    await recovery.requestSupport(context, {});
    // The first two have the right form but no signature of the team's key; the third is properly
    // signed, but for another computer.
    const forged = [
      "KRC-e30.AAAA",
      resetCode({}, generateKeyPairSync("ed25519").privateKey),
      resetCode({ machineId: "X" }),
    ];
    for (const code of forged) {
      team.answer = { status: "approved", code };
      // A forged approval neither shows as approved nor ends the request, otherwise it could keep
      // the real answer from arriving.
      expect(await recovery.supportStatus(context)).toMatchObject({ status: "waiting" });
      await expect(recovery.applySupport(context, { password })).rejects.toThrow("not approved");
    }
    // An older version has kept one as its answer.
    const pc = await machineId(context.dataFolder);
    const state = readRecoveryState(context, pc);
    const request = { ...state.request, answer: team.answer } as NonNullable<typeof state.request>;
    // Written past the methods, which would not keep such an answer themselves. The next status
    // must ask the service again instead of settling for what is stored.
    writeRecoveryState(context, pc, { ...state, request });
    team.answer = { status: "approved", code: resetCode() };
    expect(await recovery.supportStatus(context)).toMatchObject({ status: "approved" });
    await recovery.applySupport(context, { password });
    expect(await canSignIn(password)).toBe(true);
  });

  it("is one a month in Pakistan's time, a rejected one too", async () => {
    const { context, time, team, recovery } = await openWithSupport();
    await recovery.requestSupport(context, {});
    team.answer = { status: "rejected", reason: "Unknown owner" };
    expect(await recovery.supportStatus(context)).toMatchObject({ status: "rejected", reason: "Unknown owner" });
    // The last minute of March in Pakistan, though only 18:59 UTC. The rejected request still
    // counts for this month.
    time.now = Date.parse("2026-03-31T23:59:00+05:00");
    await expect(recovery.requestSupport(context, {})).rejects.toThrow("already used");
    time.now += MINUTE;
    expect(await recovery.hasPendingSupport(context)).toBe(false);
    await recovery.requestSupport(context, {});
    expect(team.received).toHaveLength(2);
    // The clock was ahead by a month, and is right again.
    time.now -= 31 * 24 * 60 * MINUTE;
    // It is 1 March now, and the latest request was sent on 1 April. One that lies ahead of the
    // clock neither counts as pending nor uses up the month.
    expect(await recovery.hasPendingSupport(context)).toBe(false);
    await recovery.requestSupport(context, {});
    expect(team.received).toHaveLength(3);
  });
});
