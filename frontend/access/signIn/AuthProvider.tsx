/*
 * Holds the signed-in user and gives the screens below it their rights, appearance settings and
 * sign-in operations through one context. Every change of user goes through setUser, which keeps
 * the window's session and the shown state in step. With a desktop host the operations ask it,
 * refresh the store's session data and then announce the update; without one, a preview sign-in is
 * used. Failures reach the screens as sentences to show.
 */
import { type ReactNode, useCallback, useMemo, useState } from "react";
import { sameUsername } from "../../../shared/people/accounts";
import { allowsFeature, allowsPage } from "../../../shared/people/roles";
import type { SessionUser } from "../../../shared/records/account";
import { Refusal } from "../../../shared/refusal";
import { type Auth, AuthContext } from "../../core/auth";
import { hasHost } from "../../core/bridge";
import { desktopMessage } from "../../core/desktopMessage";
import { useAppearance } from "../../core/look/useAppearance";
import { getRememberedLogin, saveRememberedLogin } from "../../core/settings";
import { getItem, notifyDataUpdated, refreshSessionData, setItemAsync } from "../../core/store/storeClient";
import { useRoleAccess } from "../people/useRoleAccess";
import { loadAllUsers, usernameOf } from "../useUsers";
import { previewSignIn } from "./previewSignIn";
import { useAccountWatch } from "./useAccountWatch";
import { windowSession } from "./windowSession";

interface Props {
  /** Whom the host's session named when the window was loaded. */
  initialUser: SessionUser | null;
  children: ReactNode;
}

/** Keeps who is signed in, for every screen below it. */
export function AuthProvider({ initialUser, children }: Props) {
  // With a host, its session decides who is signed in. Without one, the user kept for this window
  // is taken up again.
  const [user, showUser] = useState(() => (hasHost() ? initialUser : windowSession.user()));
  // Stable between renders, so that the memo below is not rebuilt each time.
  const setUser = useCallback((next: SessionUser | null) => {
    windowSession.keepUser(next);
    showUser(next);
  }, []);
  // Gets the same setter, so a changed or removed account takes the same path as signing in and
  // out.
  useAccountWatch(user, setUser);

  const access = useRoleAccess(user?.role);
  const appearance = useAppearance();
  // Rebuilt only when the user, the rights or the appearance change; otherwise every screen that
  // uses the context would render with each render of this provider.
  const auth = useMemo<Auth>(
    () => ({
      user,
      isShared: user?.multiCounter === true,
      canAccessPage: (page) => allowsPage(access, page),
      canFeature: (page, action) => allowsFeature(access, user, page, action),
      posPermissions: access.pos,
      ...appearance,
      ...sessionOperations(user, setUser),
    }),
    [user, setUser, access, appearance],
  );
  return <AuthContext value={auth}>{children}</AuthContext>;
}

type SessionOperations = Pick<
  Auth,
  "loginAsync" | "completePasswordChange" | "changePassword" | "changeUsername" | "logout"
>;

function sessionOperations(user: SessionUser | null, setUser: (user: SessionUser | null) => void): SessionOperations {
  // The data is refreshed before the user is shown, so the screens do not open on data from before
  // the sign-in. If the refresh fails, nobody becomes signed in. A new session also forgets the
  // put-off recovery prompt and the last sign-out reason.
  const startSession = async (signedIn: SessionUser) => {
    await refreshSessionData();
    windowSession.setRecoveryLater(null);
    windowSession.setSignedOut(null);
    setUser(signedIn);
    notifyDataUpdated();
  };

  return {
    async loginAsync(username, password, role) {
      try {
        if (!hasHost()) {
          const signedIn = await previewSignIn(username, password, role);
          if (signedIn) setUser(signedIn);
          return signedIn !== null;
        }
        const answer = await desktop("login")({ username, password, role });
        // Null has to be sorted out first, because "in" throws on null.
        if (!answer) return false;
        if ("mustChangePassword" in answer) return "change";
        await startSession(answer);
        return true;
      } catch (error) {
        // Returned and not thrown, unlike the other operations, so the caller gets every outcome
        // as a value: true, false, "change" or a failure.
        return { failure: desktopMessage(error, "Sign-in failed.") };
      }
    },

    completePasswordChange: (password) =>
      orSentence("The password could not be saved.", async () => {
        await startSession(await desktop("completePasswordChange")({ password }));
      }),

    changePassword: (current, password) =>
      orSentence("The password could not be changed.", async () => {
        await desktop("changePassword")({ current, password });
        await refreshSessionData();
        notifyDataUpdated();
      }),

    changeUsername: (current, username) =>
      orSentence("The username could not be changed.", async () => {
        // Read before the change, because the refreshed accounts would give the new name and the
        // remembered one could no longer be matched.
        const before = usernameOf(user, loadAllUsers());
        await desktop("changeUsername")({ current, username });
        // Accounts of this PC are followed by themselves.
        if (user?.multiCounter) setUser(await desktop("currentSession")());
        await refreshSessionData();
        notifyDataUpdated();
        // The username is already changed at this point, so a failure to update the remembered one
        // is dropped instead of being reported as a failed change.
        if (before) await renameRememberedLogin(before, username.trim(), user?.role).catch(() => undefined);
      }),

    // The user is gone from the screen at once, and the host is told afterwards without waiting. A
    // failure there does not keep anybody signed in here.
    logout() {
      windowSession.setSignedOut(null);
      setUser(null);
      windowSession.setRecoveryLater(null);
      endSession().catch(() => undefined);
    },
  };
}

async function endSession(): Promise<void> {
  // Without a host there is no session to end, so only the stored actor is emptied.
  if (!hasHost()) return setItemAsync("pos_audit_actor", null);
  await desktop("setSession")(null);
  await refreshSessionData();
  notifyDataUpdated();
}

const REMEMBERED_KEY = "pos_remembered_username";

async function renameRememberedLogin(
  before: string,
  after: string,
  role: SessionUser["role"] | undefined,
): Promise<void> {
  // The name may be remembered under the general key and for the role. Each is replaced only if it
  // matches the old name, so another person's remembered login stays.
  if (sameUsername(getItem(REMEMBERED_KEY), before)) await setItemAsync(REMEMBERED_KEY, after);
  const { remember, username } = getRememberedLogin(role);
  if (remember && sameUsername(username, before)) await saveRememberedLogin(true, after, role);
}

type Desktop = NonNullable<Window["posDesktop"]>;

/**
 * Looks the method up at each call and refuses with a sentence when the host or that method is
 * absent, so callers need no check of their own.
 */
function desktop<Name extends keyof Desktop>(name: Name): NonNullable<Desktop[Name]> {
  const method = window.posDesktop?.[name];
  if (!method) throw new Refusal("Available in the desktop app.");
  return method;
}

/** Fails with the sentence to show. */
async function orSentence(fallback: string, work: () => Promise<void>): Promise<void> {
  try {
    await work();
  } catch (error) {
    throw new Refusal(desktopMessage(error, fallback));
  }
}
