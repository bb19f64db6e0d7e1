import type { SessionUser } from "../records/account";

/** Signing in and out. The host decides every sign-in and holds the session. */
export interface SessionMethods {
  /**
   * Nothing: refused. An answer with `mustChangePassword`: right, but a temporary password, and no session yet.
   */
  login(input: {
    username: string;
    password: string;
    role: string;
  }): Promise<SessionUser | { mustChangePassword: true } | null>;
  completePasswordChange(input: { password: string }): Promise<SessionUser>;
  changePassword(input: { current: string; password: string }): Promise<void>;
  changeUsername(input: { current: string; username: string }): Promise<void>;
  currentSession(): Promise<SessionUser | null>;
  /** Ends the session; a session starts only by signing in. */
  setSession(user: null): Promise<void>;
}
