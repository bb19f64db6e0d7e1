/*
 * Checks what the opener hands to the system and what it refuses. A small script named xdg-open
 * stands first on the PATH and writes its arguments to a file instead of opening anything. This
 * works only where the opener uses xdg-open, so not on Windows or macOS.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { createOpener } from "./opener";

const folder = mkdtempSync(join(tmpdir(), "opener-"));
const opened = join(folder, "opened");
const path = process.env.PATH;
const opener = createOpener();

beforeAll(() => {
  writeFileSync(join(folder, "xdg-open"), `#!/bin/sh\nprintf '%s' "$*" > "${opened}"\n`, { mode: 0o755 });
  process.env.PATH = folder + delimiter + path;
});
// The refusal tests look for the absence of this file, so one left by an earlier test would fail
// them.
beforeEach(() => rmSync(opened, { force: true }));
afterAll(() => {
  process.env.PATH = path;
  rmSync(folder, { recursive: true, force: true });
});

test.each(["https://example.com/a?b=$(id)&c", "mailto:shop@example.com", "whatsapp://send?phone=92300"])(
  "%s is opened as it stands",
  async (address) => {
    await opener.openLink(address);
    expect(readFileSync(opened, "utf8")).toBe(address);
  },
);

// The first two parse as addresses but have a scheme that isn't allowed; the last three don't
// parse at all.
test.each(["file:///etc/passwd", "javascript:alert(1)", "/usr/bin/id", "--version", ""])(
  "%j is no link",
  async (address) => {
    await expect(opener.openLink(address)).rejects.toThrow("This address can't be opened.");
    expect(existsSync(opened)).toBe(false);
  },
);

test("a folder is shown, a file is never run", async () => {
  await opener.openFolder(folder);
  expect(readFileSync(opened, "utf8")).toBe(folder);
  // The script does exist, so the refusal comes from its being a file, not from a missing path.
  await expect(opener.openFolder(join(folder, "xdg-open"))).rejects.toThrow("The folder was not found.");
});
