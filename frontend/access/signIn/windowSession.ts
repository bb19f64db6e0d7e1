import type { SessionUser } from "../../../shared/records/account";

const USER = "pos_user";
const SIGNED_OUT = "pos_signed_out";
const RECOVERY_LATER = "pos_recovery_later";
const SKIPPED_UPDATE = "pos-login-update-skipped";

/** What this window remembers until it closes. */
export const windowSession = {
  /** In the preview the signed-in user survives a reload here; with the host its own session counts. */
  user(): SessionUser | null {
    try {
      return JSON.parse(sessionStorage.getItem(USER) ?? "null");
    } catch {
      return null;
    }
  },
  keepUser(user: SessionUser | null): void {
    if (user) sessionStorage.setItem(USER, JSON.stringify(user));
    else sessionStorage.removeItem(USER);
  },
  /** Why the last user was signed out without asking for it. */
  signedOut: (): string | null => sessionStorage.getItem(SIGNED_OUT),
  setSignedOut(reason: string | null): void {
    if (reason) sessionStorage.setItem(SIGNED_OUT, reason);
    else sessionStorage.removeItem(SIGNED_OUT);
  },
  /** The administrator who wants to hear of the missing recovery code again at the next sign-in. */
  recoveryLater: (): string | null => sessionStorage.getItem(RECOVERY_LATER),
  setRecoveryLater(userId: string | null): void {
    if (userId) sessionStorage.setItem(RECOVERY_LATER, userId);
    else sessionStorage.removeItem(RECOVERY_LATER);
  },
  /** The version that nobody wants to hear of again on the sign-in page. */
  skippedUpdate: (): string | null => sessionStorage.getItem(SKIPPED_UPDATE),
  skipUpdate: (version: string): void => sessionStorage.setItem(SKIPPED_UPDATE, version),
};
