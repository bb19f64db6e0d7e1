import type { Pushes } from "../shared/bridge";
import type { SessionUser } from "../shared/records/account";
import type { ShopDatabase } from "./database/types";
import type { Desktop } from "./desktop/types";
import type { Log } from "./log";

/** The signed-in user of the one main window, held across reloads of the screens. */
export interface Session {
  user: SessionUser | null;
  /** The account that must replace a temporary password before its session starts. */
  pendingAccountId: string | null;
}

/** What every method of the host works with; handed in as its first argument. */
export interface HostContext {
  readonly database: ShopDatabase;
  readonly session: Session;
  /** The only clock: rules take the time as an argument. */
  readonly clock: () => number;
  readonly desktop: Desktop;
  readonly dataFolder: string;
  readonly log: Log;
  push<Name extends keyof Pushes>(name: Name, value: Pushes[Name]): void;
}
