/*
 * Keeps a signed-in session in step with its account. A multi-counter user with a host is checked
 * by asking the host every five seconds; for others the stored account is compared at once and
 * whenever data changes. Both watchers hand back their own cleanup, which the effect runs before
 * it starts anew for another user.
 */
import { useEffect } from "react";
import type { SessionUser } from "../../shared/records/account";
import { hasHost } from "../core/bridge";
import { showToast } from "../core/showToast";
import { DATA_UPDATED_EVENT, setItemAsync } from "../core/storeClient";
import { currentAccount } from "./useUsers";

const SHOP_SERVER_CHECK_MS = 5_000;

const ENDINGS = {
  removed: "Your account was removed. Please sign in again.",
  disabled: "Your account has been deactivated.",
};

/** Follows the signed-in account: a new name or role counts at once, an account that is gone is signed out. */
export function useAccountWatch(user: SessionUser | null, setUser: (user: SessionUser | null) => void): void {
  useEffect(() => {
    if (!user) return;
    return user.multiCounter && hasHost() ? watchShopServer(setUser) : watchAccount(user, setUser);
  }, [user, setUser]);
}

function watchShopServer(setUser: (user: null) => void): () => void {
  let watching = true;
  const timer = setInterval(async () => {
    // A failed question or an absent method doesn't count as the end; only an empty answer does.
    const isOver = await window.posDesktop?.currentSession?.().then(
      (current) => !current,
      () => false,
    );
    if (watching && isOver) setUser(null);
  }, SHOP_SERVER_CHECK_MS);
  return () => {
    watching = false;
    clearInterval(timer);
  };
}

function watchAccount(user: SessionUser, setUser: (user: SessionUser | null) => void): () => void {
  const stop = () => window.removeEventListener(DATA_UPDATED_EVENT, check);
  const check = () => {
    const account = currentAccount(user.id);
    if (typeof account !== "string") {
      // Setting an equal copy would restart the effect and with it this check, so only a real
      // difference is passed on.
      if (JSON.stringify(account) !== JSON.stringify(user)) setUser(account);
      return;
    }
    stop();
    setItemAsync("pos_audit_actor", "null").catch(() => undefined);
    setUser(null);
    showToast.error(ENDINGS[account]);
  };
  window.addEventListener(DATA_UPDATED_EVENT, check);
  check();
  return stop;
}
