import { Refusal } from "../../../shared/refusal";
import type { HostContext } from "../../context";
import type { ShopDatabase } from "../../database/engine/types";
import { ImportRun } from "./importRun";

/** One import at a time: the screens follow no more, and each takes a part of the PC. */
const runs = new WeakMap<ShopDatabase, ImportRun>();

export const currentRun = ({ database }: HostContext): ImportRun | undefined => runs.get(database);

/** Opens a source, in the place of one that nobody has imported from. Answers the job's id. */
export async function startRun(context: HostContext, filePath: string, password?: string): Promise<string> {
  const last = currentRun(context);
  if (last?.isCommitting && !last.isOver) throw new Refusal("An import is running. Wait until it has finished.");
  await last?.stop();
  if (currentRun(context) !== last) throw new Refusal("Another file is being opened already.");
  const run = new ImportRun(context, filePath, password);
  runs.set(context.database, run);
  return run.id;
}
