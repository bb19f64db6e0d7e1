/*
 * Holds what the rows of one import share: the source, the choices made for it, and the lists,
 * registry and counts that they fill. One object serves all tables, so that later rows see what
 * earlier ones have done.
 */
import type { ImportSource } from "../../sources/importSource";
import type { ImportOptions, KeepAttachments } from "../importOptions";
import type { ImportProfile, Preparation } from "../importProfile";
import type { ExternalId } from "./externalIds";
import type { ImportRegistry } from "./importRegistry";
import type { ImportTally } from "./importTally";
import type { OpeningBalances } from "./openingBalances";
import type { SalesInWork } from "./salesInWork";
import type { ShopInWork } from "./shopInWork";

/** What the rows of one import work with. */
export interface ImportWork {
  source: ImportSource;
  profile: ImportProfile;
  options: ImportOptions;
  lists: ShopInWork;
  registry: ImportRegistry;
  /**
   * Bound to one program's number, so equal row ids of two programs stay apart.
   */
  externalId: ExternalId;
  tally: ImportTally;
  sales: SalesInWork;
  openings: OpeningBalances;
  preparation: Preparation;
  /** The names of all users, the administrator's too. */
  usernames: Set<string>;
  keepAttachments: KeepAttachments;
}
