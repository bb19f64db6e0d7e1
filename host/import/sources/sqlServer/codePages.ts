/** By the lowest byte of the column's collation. All others are Latin. */
const CODE_PAGES: Record<number, string> = {
  1: "windows-1256",
  3: "cp950",
  7: "windows-1253",
  12: "windows-1255",
  19: "windows-1250",
  21: "windows-1251",
  26: "windows-1254",
  31: "windows-1257",
};
const IS_UTF8 = 0x100;
/** Sort orders of servers before the year 2000, for Arabic letters. */
const OLD_ARABIC_SORTS = new Set([0x91, 0x92]);

export function codePageOfCollation(collation: number): string {
  if (collation & IS_UTF8) return "utf-8";
  if (OLD_ARABIC_SORTS.has(collation >>> 24)) return "windows-1256";
  return CODE_PAGES[collation & 0xff] ?? "windows-1252";
}
