import type { ChannelName, Pushes } from "./index";

/** What the host tells a page that loads its bridge. */
export interface Greeting {
  /** This load of the page; only the newest one may call. */
  page: string;
  /** The methods that the host has; a nested one with a dot. */
  methods: Record<ChannelName, string[]>;
  pushes: (keyof Pushes)[];
}

/** What the host says on a page's socket. */
export type HostMessage =
  | { say: "push"; name: keyof Pushes; value: unknown }
  | { say: "open"; address: string }
  | { say: "theme"; dark: boolean }
  /** `userId` says who was signed in then; a page that hears of it later isn't told. */
  | { say: "takenOver"; userId?: string | null };

/** Headers that every call carries: which page calls, and the running number of the call. */
export const PAGE_HEADER = "x-page";
export const CALL_HEADER = "x-call";

/** The name under which the page asks for the answer of a call that takes long, at this address. */
export const LATE_HEADER = "x-late";
export const LATE_ANSWERS = "/bridge/late";

/** The status that stands for an answer until it is there. */
export const NOT_YET = 202;

/** How much the host had said on the page's socket when it answered: the screens hear all of that before the answer. */
export const SAID_HEADER = "x-said";

/** The name of a dropped file, whose content is sent in the place of the call's arguments. */
export const FILE_HEADER = "x-file-name";

/** Channels whose methods reject with the sentence when they are refused. Their answers travel in an envelope. */
export const REJECTING: readonly string[] = ["posDesktop", "posImporter"] satisfies ChannelName[];

/** The type of an answer that is sent as bytes while it is made. */
export const SENT_AS_BYTES = "application/octet-stream";

/** Raised on the window when the host is gone and when it is back; the page's root has the mark while it is gone. */
export const CONNECTION_EVENT = "host-connection";
export const HOST_GONE_MARK = "data-host-gone";

/** The code of a call whose answer never came: what it should have done may have been done. */
export const LOST_ANSWER = "LOST_ANSWER";

/** The status that answers the calls of a page whose place a newer one has taken. */
export const TAKEN_OVER = 409;
