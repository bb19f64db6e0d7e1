import type { Pushes } from "../shared/bridge";
import type { SessionUser } from "../shared/records/account";
import type { ShopDatabase } from "./database/engine/types";
import type { Desktop } from "./desktop/types";
import type { Log } from "./log";

/** The signed-in user of the one main window, held across reloads of the screens. */
export interface Session {
  user: SessionUser | null;
  /** The account that must replace a temporary password before its session starts. */
  pendingAccountId: string | null;
  /** The shop server has signed somebody out, perhaps over an open sale: until the next sign-in it may still go on hold. */
  wasSignedOut?: boolean;
}

/** The window that shows the shop. */
export interface MainWindow {
  /** Shows a document in a window of its own, in which its scripts run. False when no window opened. */
  showDocument(html: string): Promise<boolean>;
  /** Gives the window's frame the colours of the dark or the light look. */
  setTheme(dark: boolean): void;
}

/** Tells the screens something they didn't ask for. */
export type PushToScreens = <Name extends keyof Pushes>(name: Name, value: Pushes[Name]) => void;

/** What every method of the host works with; handed in as its first argument. */
export interface HostContext {
  readonly database: ShopDatabase;
  readonly session: Session;
  /** The only clock: rules take the time as an argument. */
  readonly clock: () => number;
  readonly desktop: Desktop;
  readonly mainWindow: MainWindow;
  readonly dataFolder: string;
  readonly log: Log;
  readonly push: PushToScreens;
}
