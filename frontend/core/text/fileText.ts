/**
 * The text of a file as the program that saved it meant it: spreadsheet programs write CSV in the PC's own letters unless
 * they are asked for UTF-8. Shops here write Urdu with those of windows-1256.
 */
export async function fileText(file: Blob): Promise<string> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  const wide = wideLetters(bytes);
  if (wide) return new TextDecoder(wide).decode(bytes);
  try {
    // "stream" forgives a last character that is cut off.
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes, { stream: true });
  } catch {
    return new TextDecoder("windows-1256").decode(bytes);
  }
}

const LINE_END = [0x0a, 0x0d];
/** The upper byte of all Latin letters, and of those of Urdu. */
const UPPER_BYTES = [0, 6];

/**
 * Which UTF-16 a text is in, if it is: by its mark, or by its first line, where one byte of each pair says little. Zeros
 * further down are damage.
 */
function wideLetters(bytes: Uint8Array): "utf-16le" | "utf-16be" | undefined {
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return "utf-16le";
  if (first === 0xfe && second === 0xff) return "utf-16be";
  const end = bytes.findIndex((byte) => LINE_END.includes(byte));
  const line = bytes.subarray(0, end < 0 ? undefined : end);
  const isUpper = (remainder: 0 | 1) => {
    const upper = line.filter((byte, place) => place % 2 === remainder && UPPER_BYTES.includes(byte));
    return upper.length > line.length / 4;
  };
  if (isUpper(1)) return "utf-16le";
  return isUpper(0) ? "utf-16be" : undefined;
}
