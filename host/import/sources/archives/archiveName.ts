import { Refusal } from "../../../../shared/refusal";

/** With slashes alone. Undefined for a name that would put its file outside the folder that the archive goes to. */
export function nameInFolder(name: string): string | undefined {
  const path = name.replaceAll("\\", "/");
  const leadsOut =
    path === "" || path.startsWith("/") || path.includes(":") || path.includes("\0") || path.split("/").includes("..");
  return leadsOut ? undefined : path;
}

export function safeArchiveName(name: string): string {
  const path = nameInFolder(name);
  if (path === undefined) throw new Refusal(`Unsafe archive path: ${name}`);
  return path;
}

/** Two entries want the same place, or one lies where another needs a folder. */
export const isPlaceTaken = (error: unknown) =>
  ["EEXIST", "ENOTDIR", "EISDIR"].includes((error as NodeJS.ErrnoException).code ?? "");

const FILE_KIND = 0xf000;
const LINK = 0xa000;

export const isLink = (unixMode: number) => (unixMode & FILE_KIND) === LINK;
