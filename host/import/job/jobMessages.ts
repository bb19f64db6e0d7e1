import type { ImportCommandOf, ImportEvent } from "../../../shared/import/importProtocol";

/** What the thread of an import is started with. */
export interface ImportStart {
  jobId: string;
  filePath: string;
  dataFolder: string;
  /** Where the records go when they don't go into this PC's own shop. */
  shopFolder?: string;
  password?: string;
  /** Anything but 0 in its first place stops the work, also where it reads no messages. */
  cancelFlag: Int32Array;
}

/** What the screen asks of a job that has shown its preview. */
export type JobCommand = ImportCommandOf<"encoding" | "archive" | "commit" | "cancel">;

type Told<Event> = Event extends ImportEvent ? Omit<Event, "jobId"> : never;
/** What a job says. A fault is for the host's log, and comes before the event that ends the job. */
export type JobMessage = Told<ImportEvent> | { type: "fault"; stack: string };

export const isLast = ({ type }: JobMessage): boolean => type === "done" || type === "error" || type === "cancelled";
