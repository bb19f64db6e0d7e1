import { createRequire } from "node:module";

const LONGEST = 32_768;

/**
 * The same path in plain letters. On Windows PostgreSQL knows those of an old code page alone, while people's names are
 * names of folders too: there it gets the short name that Windows keeps for each. Where none is kept, the path stays.
 */
export function plainPath(path: string): string {
  if (process.platform !== "win32" || /^[ -~]*$/.test(path)) return path;
  const koffi = createRequire(import.meta.url)("koffi") as typeof import("koffi");
  const shortPath = koffi
    .load("kernel32.dll")
    .func("uint32_t GetShortPathNameW(const char16_t *path, _Out_ uint8_t *answer, uint32_t length)");
  const answer = Buffer.alloc(2 * LONGEST);
  const length = shortPath(path, answer, LONGEST);
  return length > 0 ? answer.toString("utf16le", 0, 2 * length) : path;
}
