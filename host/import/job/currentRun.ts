import type { ImportPreview } from "../../../shared/import/importProtocol";
import { Refusal } from "../../../shared/refusal";
import type { HostContext } from "../../context";
import type { ShopDatabase } from "../../database/engine/types";
import type { JobCommand } from "./jobMessages";

/** What people are told when its process has ended before it was done. */
export const BROKE_OFF = "The import broke off.";

/** A chosen file that is being read, or imported from. */
export interface Run {
  readonly id: string;
  /** What the source holds, while the job waits for a command. */
  readonly preview?: ImportPreview;
  /** It writes into the shop, or has done so. */
  readonly isCommitting: boolean;
  readonly isOver: boolean;
  send(command: JobCommand): void;
  cancel(): void;
  stop(): Promise<void>;
}

/** One import at a time: the screens follow no more, and each takes a part of the PC. */
const runs = new WeakMap<ShopDatabase, Run>();

export const currentRun = ({ database }: HostContext): Run | undefined => runs.get(database);

/** Opens a source, in the place of one that nobody has imported from. */
export async function startRun<Started extends Run>(context: HostContext, start: () => Started): Promise<Started> {
  const last = currentRun(context);
  if (last?.isCommitting && !last.isOver) throw new Refusal("An import is running. Wait until it has finished.");
  await last?.stop();
  if (currentRun(context) !== last) throw new Refusal("Another file is being opened already.");
  const run = start();
  runs.set(context.database, run);
  return run;
}
