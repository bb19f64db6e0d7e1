import { INCOMPLETE_BACKUP } from "../../../shared/backup/incompleteBackup";
import { Refusal } from "../../../shared/refusal";

const CODE = "incomplete-backup";

/** Whatever is wrong in the text of a backup; a fault of the disk that it is read from says so itself. */
export const incomplete = (error: unknown): unknown =>
  error instanceof Refusal || (error as NodeJS.ErrnoException).syscall ? error : new Refusal(INCOMPLETE_BACKUP, CODE);

export const isIncomplete = (error: unknown): boolean => error instanceof Refusal && error.code === CODE;
