import { readdir } from "node:fs/promises";
import { join } from "node:path";
import { DbfReader } from "./dbfReader";

/** What lies beside the tables: indexes, lists of a database's tables, programs, pictures and notes. */
const IGNORED = /\.(?:cdx|idx|ndx|dbc|dct|exe|dll|png|jpg|jpeg|gif|ico|bmp|webp|svg|tif|tiff|log|tmp|txt|ini|lnk)$/i;
const MEMO = /\.(?:fpt|dbt)$/i;

export const ignoredDbfFile = (name: string) => IGNORED.test(name);

/** The tables of a folder and its subfolders. Programs also give them other extensions, so the header decides. */
export async function dbfFiles(folder: string, signal?: AbortSignal): Promise<{ files: string[]; ignored: string[] }> {
  const files: string[] = [];
  const ignored: string[] = [];

  async function search(subfolder: string): Promise<void> {
    const entries = await readdir(join(folder, subfolder), { withFileTypes: true });
    entries.sort((a, b) => (a.name < b.name ? -1 : 1));
    for (const entry of entries) {
      signal?.throwIfAborted();
      const name = join(subfolder, entry.name);
      try {
        if (entry.isSymbolicLink()) ignored.push(`${name} (symbolic link)`);
        else if (entry.isDirectory()) await search(name);
        else if (entry.isFile() && !MEMO.test(name)) await sort(name);
      } catch {
        signal?.throwIfAborted();
        ignored.push(`${name} (unreadable)`);
      }
    }
  }

  async function sort(name: string): Promise<void> {
    const path = join(folder, name);
    if (!ignoredDbfFile(name) && (await DbfReader.canRead(path))) files.push(path);
    else ignored.push(name);
  }

  await search("");
  return { files, ignored };
}
