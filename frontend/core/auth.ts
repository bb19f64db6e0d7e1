import { createContext, useContext } from "react";
import type { FeatureAction, FeaturePage, PageName, RoleAccess } from "../../shared/people/roles";
import type { SessionUser } from "../../shared/records/account";

/**
 * Raised on the window before somebody is signed out who has not asked for it, while the screens still stand. Its detail is
 * that user.
 */
export const SIGNED_OUT_EVENT = "signed-out";

type LoginOutcome = boolean | "change" | { failure: string };

/** Who is signed in, what the role may do, and how the screens look for this person. */
export interface Auth {
  user: SessionUser | null;
  /** The shop has several counters, and its server keeps the records: `useShop` changes them there. */
  isShared: boolean;
  canAccessPage(page: PageName): boolean;
  canFeature<Page extends FeaturePage>(page: Page, action: FeatureAction<Page>): boolean;
  /** The sale screen tests these instead of the feature guard. */
  posPermissions: RoleAccess["pos"];
  darkMode: boolean;
  textSize: string;
  theme: string;
  setTextSize(size: string): void;
  setTheme(theme: string): void;
  /**
   * "change": the password is right but temporary and must be replaced first. False: username or password are wrong. What
   * else keeps somebody out is a sentence.
   */
  loginAsync(username: string, password: string, role: string): Promise<LoginOutcome>;
  completePasswordChange(password: string): Promise<void>;
  changePassword(current: string, password: string): Promise<void>;
  changeUsername(current: string, username: string): Promise<void>;
  logout(): void;
}

/** Filled by `AuthProvider` of the access screens. */
export const AuthContext = createContext<Auth | null>(null);

export function useAuth(): Auth {
  const auth = useContext(AuthContext);
  if (!auth) throw new Error("useAuth must be used within AuthProvider");
  return auth;
}
