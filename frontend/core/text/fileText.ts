/**
 * The text of a file as the program that saved it meant it: spreadsheet programs write CSV in the PC's own letters unless
 * they are asked for UTF-8. Shops here write Urdu with those of windows-1256.
 */
export async function fileText(file: Blob): Promise<string> {
  const bytes = await file.arrayBuffer();
  const [first, second] = new Uint8Array(bytes, 0, Math.min(2, bytes.byteLength));
  if (first === 0xff && second === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  if (first === 0xfe && second === 0xff) return new TextDecoder("utf-16be").decode(bytes);
  try {
    // "stream" forgives a last character that is cut off.
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes, { stream: true });
  } catch {
    return new TextDecoder("windows-1256").decode(bytes);
  }
}
