const DAMAGED = /^SQLITE_(?:CORRUPT|NOTADB)/;
/** The number is PostgreSQL's. */
const DISK_FULL = /^(?:SQLITE_FULL|ENOSPC|EDQUOT|53100)/;

/** What a person can do about faults of the PC itself. The system's own words for them help nobody at a till. */
const REASONS: [code: RegExp, reason: string][] = [
  [DISK_FULL, "the disk of this PC is full. Free some space and try again."],
  [/^SQLITE_(?:BUSY|LOCKED)/, "another task of the shop is writing. Try again in a moment."],
  [
    /^(?:SQLITE_READONLY|SQLITE_CANTOPEN|SQLITE_PERM|EROFS|EACCES|EPERM)/,
    "the folder can't be written. Check that its disk is connected and not locked.",
  ],
  [
    /^EBUSY/,
    "another program has a file open that the shop needs. Close other programs, or restart this PC, then try again.",
  ],
  [
    /^(?:SQLITE_IOERR|EIO|ENODEV|ENXIO)/,
    "the disk does not answer. Check that it is connected, then open the shop again.",
  ],
  [DAMAGED, "a file with the shop's data is damaged. Leave it as it is and ask our team, or bring back a backup."],
  [/^SQLITE_CONSTRAINT_NOTNULL/, "something that is needed was left empty, such as a name. Fill it in and try again."],
  [/^SQLITE_CONSTRAINT/, "it doesn't fit what is stored already. Open the record again and repeat the change."],
];

/** The second half of a sentence that says why something failed; undefined when nobody at the PC can mend it. */
export function faultReason(error: unknown): string | undefined {
  if (!(error instanceof Error)) return undefined;
  const code = String((error as NodeJS.ErrnoException).code ?? "");
  return REASONS.find(([pattern]) => pattern.test(code))?.[1] ?? faultReason(error.cause);
}

/** Whether it comes from a damaged database. */
export const isDamaged = (error: unknown): boolean => hasCode(error, DAMAGED);

/** Whether it comes from a full disk, for those who have to name the PC. */
export const isDiskFull = (error: unknown): boolean => hasCode(error, DISK_FULL);

function hasCode(error: unknown, code: RegExp): boolean {
  if (!(error instanceof Error)) return false;
  return code.test(String((error as NodeJS.ErrnoException).code ?? "")) || hasCode(error.cause, code);
}
