/** An amount as people write it: "1,250.50". Nothing is 0, and what is no number is NaN. */
export function readNumber(text: string | undefined): number {
  const plain = (text ?? "").replaceAll(",", "");
  if (plain === "") return 0;
  // `Number` alone would also take "0x1F" and "Infinity".
  return /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i.test(plain) ? Number(plain) : Number.NaN;
}

export const isNumberText = (text: string): boolean => text !== "" && Number.isFinite(readNumber(text));
