import { createRequire } from "node:module";
import { homedir } from "node:os";
import { join } from "node:path";

/** Where this person keeps documents. Many have moved that folder of Windows to another disk or into the cloud. */
export const documentsFolder = (): string =>
  (process.platform === "win32" && windowsDocuments()) || join(homedir(), "Documents");

const DOCUMENTS = 5;
const LONGEST_PATH = 260;

function windowsDocuments(): string {
  const koffi = createRequire(import.meta.url)("koffi") as typeof import("koffi");
  const find = koffi
    .load("shell32.dll")
    .func("SHGetFolderPathW", "int", ["void *", "int", "void *", "uint32_t", "void *"]);
  const path = Buffer.alloc(2 * LONGEST_PATH);
  find(null, DOCUMENTS, null, 0, path);
  return path.toString("utf16le").split("\0", 1)[0] ?? "";
}
