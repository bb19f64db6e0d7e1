import type { DriveSignIn } from "../../../shared/bridge/backupMethods";
import type { HostContext } from "../../context";
import { shopEmail } from "./driveAccount";
import { googleClient } from "./googleClient";
import { SignInAttempt } from "./signInAttempt";

/** Google leads the browser back to one address, so there is one attempt at a time. */
let current: SignInAttempt | undefined;
let lastStart: Promise<unknown> = Promise.resolve();

/** Answers when the sign-in in the browser has ended. A newer one takes the place of the one before. */
export async function connectGoogleDrive(context: HostContext): Promise<DriveSignIn> {
  const start = lastStart.then(async (): Promise<{ result: DriveSignIn | Promise<DriveSignIn> }> => {
    await cancelGoogleDrive();
    const email = shopEmail(context);
    if (!email) return { result: { ok: false, code: "email_required" } };
    const client = googleClient(context);
    if (!client) return { result: { ok: false, code: "missing_credentials" } };
    const attempt = new SignInAttempt(context, client, email);
    current = attempt;
    void attempt.result.then(() => {
      if (current === attempt) current = undefined;
    });
    await attempt.start();
    return attempt;
  });
  lastStart = start.catch(() => {});
  return (await start).result;
}

export async function cancelGoogleDrive(): Promise<true> {
  current?.end({ ok: false, code: "oauth_cancelled" });
  await current?.result;
  return true;
}

/** The page on which somebody can sign in right now; empty when there is none. */
export const signInLink = (): string => current?.address ?? "";
