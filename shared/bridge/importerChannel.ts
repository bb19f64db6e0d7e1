import type { ImportCommand, ImportEvent, ImportResponse } from "../import/importProtocol";
import type { Push } from "./channel";

/** The import from other shop programs. A refused request rejects with the sentence for the user. */
export interface ImporterChannel {
  request(command: ImportCommand): Promise<ImportResponse>;
  /** Takes a file that was dropped on the screen, as "choose" takes one from the disk. The signal calls it off on its way. */
  openFile(file: { readonly name: string }, signal?: { readonly aborted: boolean }): Promise<ImportResponse>;
  /** Hears what every import says, also before the request that started it is answered. */
  subscribe: Push<ImportEvent>;
}
