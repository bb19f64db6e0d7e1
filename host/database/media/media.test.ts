/*
 * Runs the picture store and the durable file write against a real folder on the disk. Pictures go
 * in as data addresses and come back as references made from their content, and the tests harm or
 * remove files in between to see what the store still hands out. Each test has its own temporary
 * root, since several of them count or list what a folder holds.
 */
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { writeDurableFile } from "./durableFile";
import { createMediaStore } from "./media";

let root: string;
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), "media-"));
});
afterEach(() => rmSync(root, { recursive: true, force: true }));

/**
 * The bytes needn't be a real image: the store checks the head, the base64 letters and the size,
 * not the picture itself.
 */
const picture = (bytes: Buffer, type = "png") => `data:image/${type};base64,${bytes.toString("base64")}`;

test("a picture is stored once, under its content, for its owner only", () => {
  const media = createMediaStore(root);
  const bytes = Buffer.from("a photo of soap, long enough to be wrapped over several lines of text");
  const reference = media.save(picture(bytes));
  // Breaks the text after each 40 characters except the first 40, which hold the head. These 114
  // characters get one break, after the 80th. Decoding skips it, so the content and its name stay
  // the same.
  const wrapped = picture(bytes).replace(/(.{40})/g, (line, _, at) => (at === 0 ? line : `${line}\r\n`));

  expect(reference).toMatch(/^pos-media:\/\/image\/[0-9a-f]{64}\.png$/);
  expect(media.save(wrapped)).toBe(reference);
  expect(readdirSync(media.folder)).toHaveLength(1);
  const file = media.resolve(reference) as string;
  expect(readFileSync(file)).toEqual(bytes);
  expect(statSync(file).mode & 0o777).toBe(0o600);
  expect(statSync(media.folder).mode & 0o777).toBe(0o700);

  rmSync(file);
  expect(media.resolve(reference)).toBeNull();
});

test("what is no picture, or no reference, is refused", () => {
  const media = createMediaStore(root);
  const unsupported = "Unsupported image. Use PNG, JPEG, WebP, GIF or AVIF.";
  expect(() => media.save("data:image/svg+xml;base64,PHN2Zy8+")).toThrow(unsupported);
  expect(() => media.save("data:image/png;base64,<script>")).toThrow(unsupported);
  expect(() => media.save("data:image/png;base64,")).toThrow("Image must be between 1 byte and 20 MB");
  expect(() => media.externalize({ image: "blob:http://127.0.0.1/1" })).toThrow("Temporary image URL cannot be saved");

  // Capital letters, another host, a step up in the path and a plain path: the pattern must match
  // from start to end, so no reference can lead out of the media folder.
  for (const reference of [
    `pos-media://image/${"A".repeat(64)}.png`,
    `pos-media://other/${"a".repeat(64)}.png`,
    `pos-media://image/../${"a".repeat(64)}.png`,
    "/etc/passwd",
  ]) {
    expect(() => media.resolve(reference)).toThrow("Invalid media path");
  }
});

test("the largest picture has exactly 20 MB", () => {
  const media = createMediaStore(root);
  // The limit counts decoded bytes, 20,971,520 of them, and not the longer base64 text. One byte
  // more is refused.
  const largest = Buffer.alloc(20 * 1024 * 1024, 7);
  expect(media.save(picture(largest, "jpeg"))).toMatch(/\.jpeg$/);
  expect(() => media.save(picture(Buffer.concat([largest, Buffer.from([7])])))).toThrow("between 1 byte and 20 MB");
});

test.each<[string, (folder: string, file: string) => void]>([
  ["its folder was removed from the open shop", (folder) => rmSync(folder, { recursive: true })],
  ["its file was damaged", (_, file) => writeFileSync(file, "half a pict")],
])("a picture is saved again when %s", (_, harm) => {
  const media = createMediaStore(root);
  const soap = picture(Buffer.alloc(600, 1));
  const reference = media.save(soap);
  harm(media.folder, media.resolve(reference) ?? "");
  // A damaged file still exists, so `resolve` would find it. These two compare its content with
  // its name and notice the damage.
  expect([media.isWhole(reference), media.read(reference)]).toEqual([false, null]);
  expect(media.save(soap)).toBe(reference);
  expect([media.isWhole(reference), media.read(reference)]).toEqual([true, soap]);
});

test("records keep references in the place of pictures", () => {
  const media = createMediaStore(root);
  const [first, second] = [picture(Buffer.alloc(600, 1)), picture(Buffer.alloc(600, 2), "webp")];
  const record = { name: "Soap", price: 50, variants: [{ image: first }, { image: second, note: null }] };

  // Saving the same pictures again gives the same references, so the expected values can be made
  // with `save`.
  expect(media.externalize(record)).toEqual({
    ...record,
    variants: [{ image: media.save(first) }, { image: media.save(second), note: null }],
  });
});

test("a durable write that fails leaves the target and nothing else", () => {
  const file = join(root, "settings.json");
  writeFileSync(file, "old");
  chmodSync(file, 0o644);
  writeDurableFile(file, Buffer.from("new"));
  expect(readFileSync(file, "utf8")).toBe("new");
  // The new file takes the old one's place along with its own mode, so 644 becomes 600.
  expect(statSync(file).mode & 0o777).toBe(0o600);

  const folder = join(root, "taken");
  mkdirSync(join(folder, "inside"), { recursive: true });
  // A file can't be renamed onto a folder that isn't empty. The write fails at its last step, and
  // the temporary file must be gone from the listing below.
  expect(() => writeDurableFile(folder, Buffer.from("new"))).toThrow();
  expect(existsSync(join(folder, "inside"))).toBe(true);
  expect(readdirSync(root).sort()).toEqual(["settings.json", "taken"]);
});
