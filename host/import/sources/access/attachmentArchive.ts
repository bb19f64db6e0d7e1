/*
 * Collects attachments in a pending folder beside the target and notes in memory which cell each
 * came from. Publishing writes these notes as a manifest and renames the folder; rollback removes
 * what was written, before or after that.
 */
import { createHash } from "node:crypto";
import { mkdirSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { Refusal } from "../../../../shared/refusal";
import type { Attachment } from "../importSource";

const MAX_FILE_BYTES = 50 * 1024 ** 2;
const MAX_TOTAL_BYTES = 1024 ** 3;
const MAX_FILES = 10_000;

interface ManifestEntry {
  table: string;
  row: number;
  column: string;
  name: string;
  type: string;
  file: string;
  bytes: number;
}

export interface AttachmentArchive {
  /** Keeps the files of a cell. A cell that comes again is passed over. */
  add(table: string, row: number, column: string, attachments: readonly Attachment[]): void;
  /** Puts the folder in place. Null when there was no file. */
  publish(): { path: string; count: number } | null;
  rollback(): void;
}

/** The files of an imported Access database, in a folder that says where each was. Equal ones are kept once. */
export function createAttachmentArchive(directory: string): AttachmentArchive {
  const staging = `${directory}.pending`;
  const manifest: ManifestEntry[] = [];
  const cells = new Set<string>();
  let totalBytes = 0;
  let isPublished = false;

  function addFile(table: string, row: number, column: string, { name, type, data }: Attachment) {
    // Equal files count towards the total each time, though their bytes are kept once.
    totalBytes += data.length;
    if (data.length > MAX_FILE_BYTES || totalBytes > MAX_TOTAL_BYTES || manifest.length >= MAX_FILES) {
      throw new Refusal("Attachments exceed import limits (50 MB/file, 1 GB total, 10,000 files).");
    }
    // Named by its content, an equal file only overwrites itself with the same bytes, while the
    // manifest gets an entry for each place.
    const file = `${createHash("sha256").update(data).digest("hex")}.bin`;
    mkdirSync(staging, { recursive: true });
    writeFileSync(join(staging, file), data);
    manifest.push({ table, row, column, name, type, file, bytes: data.length });
  }

  return {
    add(table, row, column, attachments) {
      // As JSON, table "a1" with row 2 can't be confused with table "a" and row 12.
      const cell = JSON.stringify([table, row, column]);
      if (cells.has(cell)) return;
      cells.add(cell);
      for (const attachment of attachments) addFile(table, row, column, attachment);
    },

    publish() {
      if (manifest.length === 0) return null;
      writeFileSync(join(staging, "manifest.json"), JSON.stringify(manifest, null, 2));
      // The manifest is written before this, so the folder doesn't appear under its final name
      // without one.
      renameSync(staging, directory);
      isPublished = true;
      return { path: directory, count: manifest.length };
    },

    rollback() {
      rmSync(staging, { recursive: true, force: true });
      // Only a folder that this archive put there is removed; one that made the rename fail stays.
      if (isPublished) rmSync(directory, { recursive: true, force: true });
    },
  };
}
