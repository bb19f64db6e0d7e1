import type { ImportCommandOf, ImportEvent } from "../../../shared/import/importProtocol";

/** What an import is to read, and where its records go. */
export interface ImportOrder {
  jobId: string;
  filePath: string;
  dataFolder: string;
  /** Where the records go when they don't go into this PC's own shop. */
  shopFolder?: string;
  password?: string;
}

/** What the thread of an import is started with. */
export interface ImportStart extends ImportOrder {
  /** Anything but 0 in its first place stops the work, also where it reads no messages. */
  cancelFlag: Int32Array;
}

/** What the screen asks of a job that has shown its preview; and the host's answer to a job that is to take over. */
export type JobCommand = ImportCommandOf<"encoding" | "archive" | "commit" | "cancel"> | { op: "takeOver" };

type Told<Event> = Event extends ImportEvent ? Omit<Event, "jobId"> : never;
/**
 * What a job says. A fault is for the host's log, and comes before the event that ends the job. Before the shop takes
 * records over, the host is asked: from its answer on nobody ends the job.
 */
export type JobMessage = Told<ImportEvent> | { type: "fault"; stack: string } | { type: "takeOver"; isOn: boolean };

export const isLast = ({ type }: JobMessage): boolean => type === "done" || type === "error" || type === "cancelled";
