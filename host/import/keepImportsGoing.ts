import type { HostContext } from "../context";
import type { OpenedShop } from "../database/engine/types";
import { removeFolder } from "../database/media/durableFile";
import { writeStaged } from "../database/writeStaged";
import { currentRun } from "./job/currentRun";
import { removeLeftScratchFolders } from "./job/scratchFolders";
import { stagingFolder } from "./job/writing/staging";
import { takeOver } from "./job/writing/takeOver";

/**
 * Finishes an import or a stock audit that the shop had accepted when it was closed, before anybody sees half of it, and
 * puts away what others have left. The answer ends an import that runs when the host ends.
 */
export function keepImportsGoing(database: OpenedShop, context: HostContext): () => Promise<void> {
  const finish = (work: () => void) => {
    try {
      work();
    } catch (error) {
      context.log.error("An import could not be finished.", error);
    }
  };
  finish(() => {
    database.staged.forget();
    while (database.staged.writeNext());
  });
  finish(() => {
    for (const _ of takeOver(database, context.clock));
    removeFolder(stagingFolder(database.file));
    removeLeftScratchFolders();
  });
  return async () => {
    await currentRun(context)?.stop();
    await writeStaged(context).catch(() => {});
    removeLeftScratchFolders();
  };
}
