import { readdirSync } from "node:fs";
import { join } from "node:path";
import { expect, onTestFinished } from "vitest";
import type { BackupJobOptions } from "../../shared/bridge/backupMethods";
import { openTestShop } from "../access/testShop";
import type { HostContext } from "../context";
import { temporaryFolder } from "../database/testShop";
import { forgetOpenedBackup } from "./openBackup";
import { LONG } from "./reading/readBackupFile";
import { runBackup } from "./runBackup";
import { writeBackupFile } from "./writing/writeBackupFile";

/** For tests: a shop whose backups go into a folder of their own. */
export async function openShopWithBackups() {
  const { context, time } = await openTestShop();
  const folder = temporaryFolder();
  context.database.set("backup_path", folder);
  onTestFinished(forgetOpenedBackup);
  return {
    context,
    time,
    folder,
    /** What somebody sees there. */
    files: () =>
      readdirSync(folder)
        .filter((name) => !name.startsWith("."))
        .sort(),
    backUp: async (options: Partial<BackupJobOptions> = {}) => {
      const result = await runBackup(context, { folder, encrypt: false, keepCount: "3", ...options });
      if (!result.ok) throw new Error(result.error);
      return result;
    },
  };
}

/** For tests: a few records count as a history that is too long for a page. */
export function leaveHistoriesInFile(): void {
  const { document, history } = LONG;
  Object.assign(LONG, { document: 0, history: 300 });
  onTestFinished(() => void Object.assign(LONG, { document, history }));
}

/** For tests: a backup whose photos lie beside it, as those of a large shop do. */
export function writeWithPhotosBeside(
  { dataFolder, clock }: HostContext,
  folder: string,
  document: string,
  password = "",
) {
  const now = clock();
  const photoFolder = join(dataFolder, "media");
  const target = { folder, owner: "", password, photoFolder, photoRoom: 0, now, madeAt: now };
  const refuse = (reference: string) => expect.fail(`${reference} is missing`);
  return writeBackupFile(target, (photos) => photos.pack(Buffer.from(document), refuse));
}

export const photo = (content: string) => `data:image/png;base64,${Buffer.from(content).toString("base64")}`;
