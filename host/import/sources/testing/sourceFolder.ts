import { mkdtempSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, vi } from "vitest";
import type { SourceRow, SourceTable } from "../importSource";

/** For tests: a folder for another program's files. The readers' scratch folders must be gone when the test ends. */
export function sourceFolder() {
  const folder = temporaryFolder();
  const scratch = temporaryFolder();
  vi.stubEnv("TMPDIR", scratch);
  onTestFinished(() => {
    vi.unstubAllEnvs();
    expect(readdirSync(scratch)).toEqual([]);
  });
  return {
    folder,
    scratch,
    write(name: string, content: string | Buffer): string {
      const path = join(folder, name);
      writeFileSync(path, content);
      return path;
    },
  };
}

function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "source-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

/** For tests: all rows, as plain objects. */
export async function allRows(table: SourceTable | undefined): Promise<SourceRow[]> {
  const rows: SourceRow[] = [];
  for await (const row of table?.rows() ?? []) rows.push({ ...row });
  return rows;
}
