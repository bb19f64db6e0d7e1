import { statfsSync, statSync } from "node:fs";
import { join } from "node:path";
import type { ImportSummary } from "../../../../shared/import/importProtocol";
import { Refusal } from "../../../../shared/refusal";
import { inTransaction } from "../../../database/engine/transaction";
import type { OpenedShop } from "../../../database/engine/types";
import type { AttachmentArchive } from "../../sources/access/attachmentArchive";
import type { ImportSource } from "../../sources/importSource";
import type { ImportKey } from "../entities";
import type { ImportOptions } from "../importOptions";
import type { ImportProfile } from "../importProfile";
import type { StoredShop } from "../storedShop";
import { validateSelection } from "../validateSelection";
import { STAGED_FILE, stagingFolder } from "./staging";
import { attachStaged, noteTakeOver } from "./takeOver";

/** Every record is written once into the database's journal and once into the database. */
const SPACE_NEEDED = 2;
/** A log entry is no report. */
const LOGGED_ISSUES = 100;

interface ReadyImport {
  source: ImportSource;
  profile: ImportProfile;
  shop: StoredShop;
  emptied: ReadonlySet<ImportKey>;
  attachments: AttachmentArchive;
  summary: ImportSummary;
  options: ImportOptions;
}

/** The moment from which on the import is the shop's. Until then it can be called off, and leaves nothing. */
export function decideImport(ready: ReadyImport): void {
  const { source, profile, shop, emptied, attachments, summary, options } = ready;
  const { database } = shop;
  const connection = database.importConnection;
  const [firstIssue] = summary.issues;
  if (options.mode === "replace" && summary.imported === 0 && firstIssue) {
    throw new Refusal(`No rows can be imported: ${firstIssue.reason}`);
  }
  checkSpace(stagingFolder(database.file));
  attachStaged(database);
  try {
    inTransaction(connection, () => {
      // What earlier imports have brought only another import could have changed.
      validateSelection(profile, options.selected, options.mode, { ...shop, hasImported: () => true }, source);
      noteTakeOver(database, { emptied, isLogged: source.format !== "dbf" });
      for (const key of emptied) database.audit("history-cleared", key, "", null, null);
      if (options.applyShopProfile) takeShopProfile(database, source);
      const { imported, skipped, byEntity, backupPath, archivePath, issues } = summary;
      const result = { imported, skipped, byEntity, backupPath, archivePath, issues: issues.slice(0, LOGGED_ISSUES) };
      database.audit("universal-import", profile.id, "", null, result);
      options.checkCancelled();
      const kept = attachments.publish();
      if (!kept) return;
      summary.warnings.push(
        `${kept.count} attachments saved to ${kept.path}. manifest.json records their original names and source rows.`,
      );
    });
  } finally {
    connection.exec("DETACH staged");
  }
}

/** A disk that fills up later would leave the shop with a part of the import until there is space again. */
function checkSpace(folder: string): void {
  const { bavail, bsize } = statfsSync(folder);
  if (bavail * bsize > SPACE_NEEDED * statSync(join(folder, STAGED_FILE)).size) return;
  throw new Refusal("The disk of this PC is full. Free some space and try again.");
}

function takeShopProfile(database: OpenedShop, { shopPreview }: ImportSource): void {
  if (shopPreview?.name) database.set("biz_name", shopPreview.name);
  if (shopPreview?.address) database.set("biz_address", shopPreview.address);
}
