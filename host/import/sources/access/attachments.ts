/*
 * Recognises lists of attachments and picks a cell's first picture by its opening bytes, whatever
 * its name or declared type says. An empty list counts as attachments and gives no picture.
 */
import type { Attachment } from "../importSource";

const LARGEST_IMAGE = 20 * 1024 * 1024;

const KINDS: [kind: string, isAtStart: (start: string) => boolean][] = [
  ["png", (start) => start.startsWith("\x89PNG\r\n\x1a\n")],
  ["jpeg", (start) => start.startsWith("\xff\xd8\xff")],
  ["gif", (start) => /^GIF8[79]a/.test(start)],
  ["webp", (start) => /^RIFF.{4}WEBP/s.test(start)],
];

export const isAttachments = (value: unknown): value is readonly Attachment[] =>
  Array.isArray(value) &&
  value.every(
    ({ name, type, data }) => typeof name === "string" && typeof type === "string" && data instanceof Uint8Array,
  );

/** The first picture of a cell's files as a data URL. */
export function attachmentImage(attachments: readonly Attachment[]): string | null {
  for (const { data } of attachments) {
    if (data.length > LARGEST_IMAGE) continue;
    // A view without copying; the offset matters where the data is part of a larger buffer.
    const bytes = Buffer.from(data.buffer, data.byteOffset, data.length);
    // Latin1 makes one character of each byte, and WEBP's mark ends at the twelfth.
    const start = bytes.toString("latin1", 0, 12);
    const kind = KINDS.find(([, isAtStart]) => isAtStart(start))?.[0];
    if (kind) return `data:image/${kind};base64,${bytes.toString("base64")}`;
  }
  return null;
}
