/** What a person can do something about, beside the code that the support team asks for. */
const MEANINGS: [code: RegExp, meaning: string][] = [
  [/^(?:ENOSPC|EDQUOT)$/, "the disk is full"],
  [/^(?:EACCES|EPERM|EROFS)$/, "the folder can't be written"],
  [/^(?:ENOENT|ENOTDIR|EEXIST)$/, "the folder was not found"],
  [/^(?:EIO|ENODEV|ENXIO|ENOTCONN|ESTALE|ETIMEDOUT|EHOSTDOWN|EHOSTUNREACH)$/, "the disk does not answer"],
];

/** How a failure ends the sentence that says what could not be written. */
export function failureWords(error: unknown): string {
  const { code, message } = error as NodeJS.ErrnoException;
  if (!code) return message;
  const meaning = MEANINGS.find(([pattern]) => pattern.test(code))?.[1];
  return meaning ? `${code} (${meaning})` : code;
}
