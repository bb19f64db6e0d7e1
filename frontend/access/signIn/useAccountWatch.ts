import { useCallback, useEffect } from "react";
import type { SessionUser } from "../../../shared/records/account";
import { SIGNED_OUT_EVENT } from "../../core/auth";
import { hasHost } from "../../core/bridge";
import { setItemAsync } from "../../core/store/storeClient";
import { useEvery } from "../../core/useEvery";
import { currentAccount, useAllUsers } from "../useUsers";
import { windowSession } from "./windowSession";

const SHOP_SERVER_CHECK_MS = 5_000;

const ENDINGS = {
  removed: "Your account was removed. Please sign in again.",
  disabled: "Your account has been deactivated.",
};
const UNKNOWN_REASON = "You were signed out. Please sign in again.";

/** Follows the signed-in account: a new name or role counts at once, an account that is gone is signed out. */
export function useAccountWatch(user: SessionUser | null, setUser: (user: SessionUser | null) => void): void {
  /** The sign-in page says why. */
  const signOut = useCallback(
    (reason: string) => {
      windowSession.setSignedOut(reason);
      window.dispatchEvent(new CustomEvent(SIGNED_OUT_EVENT, { detail: user }));
      setUser(null);
    },
    [user, setUser],
  );
  const isOnShopServer = user?.multiCounter === true && hasHost();
  useEvery(isOnShopServer ? SHOP_SERVER_CHECK_MS : null, isSessionOver, (isOver) => isOver && signOut(UNKNOWN_REASON));

  useEffect(() => {
    if (!isOnShopServer) return;
    return window.posCounter?.onSessionChanged?.((reason) => {
      if (reason) signOut(reason);
    });
  }, [isOnShopServer, signOut]);

  const accounts = useAllUsers();
  // biome-ignore lint/correctness/useExhaustiveDependencies: any changed account can be this one
  useEffect(() => {
    if (!user || isOnShopServer) return;
    const account = currentAccount(user.id);
    if (typeof account !== "string") {
      if (JSON.stringify(account) !== JSON.stringify(user)) setUser(account);
      return;
    }
    setItemAsync("pos_audit_actor", null).catch(() => undefined);
    signOut(ENDINGS[account]);
  }, [user, isOnShopServer, accounts, setUser, signOut]);
}

/** A question that fails says nothing about the session. */
async function isSessionOver(): Promise<boolean> {
  try {
    return window.posDesktop?.currentSession !== undefined && !(await window.posDesktop.currentSession());
  } catch {
    return false;
  }
}
