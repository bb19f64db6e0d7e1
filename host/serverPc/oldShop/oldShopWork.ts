import { randomUUID } from "node:crypto";
import { copyFileSync, existsSync, mkdirSync, rmSync, statSync } from "node:fs";
import { basename, join } from "node:path";
import type { LegacyPreview, ServerOperations } from "../../../shared/bridge/serverOperations";
import { type AttributeOption, optionName } from "../../../shared/catalogue/businessTypes";
import { OPTION_KEYS } from "../../../shared/events/optionLists";
import { sharedKeys } from "../../../shared/records/storageKeys";
import type { ListKey } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import { requireAdministrator } from "../../access/rights";
import type { OperationWork } from "../../answerOperations";
import { resolveBackupFolder } from "../../backup/backupFolder";
import { isThere } from "../../backup/folderLooks";
import type { HostContext } from "../../context";
import { formerCounter } from "../../counter/lostServer";
import { actorOf } from "../../database/activity/activityRules";
import type { Actor } from "../../database/engine/core";
import { removeFolder } from "../../database/media/durableFile";
import { openShopDatabase } from "../../database/open";
import { copyAnew, isCounter } from "../../database/place";
import { stayNew } from "../../putAside";
import { OLD_COUNTER } from "../../shopServer/counters/oldCounter";
import { MAIN_COUNTER } from "../../shopServer/counters/shopCounters";
import {
  ARCHIVED_LISTS,
  LIVE_LISTS,
  MOVED_LISTS,
  OF_ONE_COUNTER,
  SHARED_ARCHIVE,
} from "../../shopServer/moving/movedLists";
import { openShopFile } from "../../shopServer/moving/shopFile";
import { askPanel, preparedFolder, serverFolder } from "../../shopServer/program/askProgram";
import type { InTheWay } from "../../shopServer/program/serverProgram";
import { sharedSettings } from "../../shopServer/sharedSettings";
import { saveCopy } from "../copyWork";
import { ownServer } from "../ownServer";
import { replacingShop } from "../replacingShop";
import { formerPassword, printersBefore, textsIn } from "./formerCounterData";
import { openOldBackup } from "./oldBackup";
import { type PreparedShop, preparedShop } from "./preparedShop";

/** What of a shop is taken over. */
interface Taken extends Pick<PreparedShop, "profile"> {
  lists: Record<string, ListKey>;
  archived: Record<string, ListKey>;
  /** What the cashiers of a shared shop may do. */
  rights: Record<string, string>;
}

/** A shop that was looked at and can be imported. */
interface OldShop extends PreparedShop, Taken {
  preview: LegacyPreview;
  /** It is this PC's own store: the PC can become a counter once its records are in the shop database. */
  isThisPc: boolean;
  /** Of a backup, when it was made. */
  exportedAt?: string;
  /** The counter of this shop that this PC was, and whether that one has made the backup. */
  wasCounter?: string;
  isOwnCounter?: boolean;
}

const previewed = new WeakMap<HostContext["database"], OldShop>();

const folderOf = (context: HostContext) => join(serverFolder(context), "old-shop");
const archiveOf = (context: HostContext) => join(serverFolder(context), "import-archive.json");

type OldShopOperation = "legacyPreview" | "legacyPreviewStaged" | "legacyImport" | "legacyArchiveExport";

/** Brings the shop of an old backup, or of another program, into the new and empty shop database. */
export const oldShopWork: Pick<OperationWork<ServerOperations>, OldShopOperation> = {
  async legacyPreview(context, { password, ofFormer }) {
    requireAdministrator(context);
    const former = formerCounter(context);
    const path = ofFormer
      ? former?.backup
      : await context.desktop.dialogs.chooseFile("Choose the old backup", ["json", "mrvb"]);
    if (!path) return { cancelled: true };
    // What was encrypted then, this PC can read without anybody's help.
    const known = ofFormer && !password ? formerPassword(context) : password;
    const folder = folderOf(context);
    const { exportedAt, shop } = await openOldBackup(context, folder, { path, password: known });
    const place = {
      file: join(folder, "pos.db"),
      pictures: join(folder, "media"),
      isThisPc: false,
      exportedAt,
      ...(shop ? sharedShopIn(context) : PLAIN_SHOP),
      // Whichever backup of the shop it is: the drawer of this PC is that counter's.
      ...(former &&
        shop &&
        shop.id === former.shop && {
          wasCounter: former.counterId,
          isOwnCounter: shop.counter === former.counterId,
        }),
    };
    return look(context, place, { fileName: basename(path), exportedAt });
  },

  /** Without anything prepared, what lies in this PC's own store is brought in: from a spreadsheet, or an earlier life. */
  async legacyPreviewStaged(context) {
    requireAdministrator(context);
    const { file, media } = context.database;
    const prepared = await preparedShop(context);
    if (!prepared && isCounter(context)) {
      throw new Refusal("No data is prepared on this PC. Open Data Import and read the old backup there first.");
    }
    const place = prepared ?? { file, pictures: media.folder, profile: {} };
    const exportedAt = statSync(place.file).mtime.toISOString();
    return look(
      context,
      { ...PLAIN_SHOP, ...place, isThisPc: !prepared },
      { fileName: prepared ? "Data prepared in Data Import" : "What this PC has itself", exportedAt },
    );
  },

  async legacyImport(context, { recoveryPassword, confirmed }) {
    const by = actorOf(requireAdministrator(context));
    const shop = previewed.get(context.database);
    if (!shop) throw new Refusal("Preview the old data first.");
    const { file, profile, isThisPc, wasCounter, isOwnCounter, preview } = shop;
    const folder = resolveBackupFolder(context.database.get("backup_path") ?? "");
    // Refuses one that doesn't answer.
    await isThere(folder);
    mkdirSync(folder, { recursive: true });
    const { inTheWay } = await askPanel(context, "server", { op: "wayIn", confirmed });
    // What is put aside stays as it is.
    const recoveryFilePath = inTheWay
      ? undefined
      : await saveCopy(context, join(folder, "before-import"), recoveryPassword);
    // The name that was given to the new shop stands, unless the old one was asked for.
    const own = { ...grownOptions(context, file), ...profile };
    const ofCounter = {
      ...(wasCounter && printersBefore(context)),
      ...(isOwnCounter && textsIn(file, OF_ONE_COUNTER)),
    };
    const values = { ...sharedSettings(context), ...own };
    await moveIn(context, shop, { by, inTheWay, confirmed }).catch((error: unknown) => {
      if (recoveryFilePath) rmSync(recoveryFilePath);
      throw error;
    });
    // What lies here is in the shop database now: by that, the counter of this PC knows its shop.
    if (isThisPc) copyAnew(context);
    const here = { ...own, ...ofCounter };
    if (Object.keys(here).length > 0) {
      context.database.setMany(here);
      context.push("posData.onExternalChange", Object.keys(here));
    }
    if (wasCounter) stayNew(context.dataFolder);
    await askPanel(context, "server", { op: "share", values }).catch((error) =>
      context.log.error("The shop's name could not be shared with the counters.", error),
    );
    previewed.delete(context.database);
    for (const folder of [folderOf(context), preparedFolder(context)]) removeFolder(folder);
    const { imported, archived } = preview;
    return { imported, archived, recoveryFilePath, isPutAside: inTheWay !== undefined };
  },

  async legacyArchiveExport(context) {
    requireAdministrator(context);
    const archive = archiveOf(context);
    if (!existsSync(archive)) throw new Refusal("There is no import archive on this PC.");
    const filePath = await context.desktop.dialogs.chooseSaveFile(
      "Save the import archive",
      "kavro-import-archive.json",
    );
    if (!filePath) return { cancelled: true };
    copyFileSync(archive, filePath);
    return { filePath };
  },
};

/** Fails only where nothing has arrived. */
async function moveIn(
  context: HostContext,
  { file, pictures, lists, archived, rights, exportedAt, wasCounter, isThisPc }: OldShop,
  { by, inTheWay, confirmed }: { by: Actor; inTheWay: InTheWay | undefined; confirmed: true | undefined },
): Promise<void> {
  const id = randomUUID();
  const own = await ownServer(context);
  const from = { file, pictures, lists, values: rights, exportedAt, serverCounter: wasCounter };
  const archive = { file: archiveOf(context), lists: archived };
  const wasShared = context.database.queries.counterWork.note("shop") !== undefined;
  // What this PC has sold alone lies in its own drawer.
  const counter = isThisPc && !wasShared ? MAIN_COUNTER : OLD_COUNTER;
  const move = { id, by, counter, accounts: [], ...from, archive, confirmed, own };
  try {
    await replacingShop(context, inTheWay, () => askPanel(context, "moving", { op: "move", ...move }));
  } catch (error) {
    // The answer alone can have been lost.
    const { moved } = await askPanel(context, "moving", { op: "moved", id }).catch(() => ({ moved: undefined }));
    if (!moved) throw error;
  }
}

async function look(
  context: HostContext,
  place: Omit<OldShop, "preview">,
  about: Pick<LegacyPreview, "fileName" | "exportedAt">,
): Promise<LegacyPreview> {
  const found = await askPanel(context, "moving", {
    op: "preview",
    file: place.file,
    lists: place.lists,
    archived: place.archived,
    isThisPc: place.isThisPc,
    exportedAt: place.exportedAt,
    isOwnCounter: place.isOwnCounter,
  });
  const preview = { ...found, ...about };
  previewed.set(context.database, { ...place, preview });
  return preview;
}

/** The product options of this PC with those that the old shop had besides. */
function grownOptions({ database }: HostContext, file: string): Record<string, string> {
  const old = openShopFile(file);
  try {
    const grown = Object.values(OPTION_KEYS).flatMap((key) => {
      const [own, added] = [database.get(key), old.text(key)].map(
        (text) => JSON.parse(text ?? "[]") as AttributeOption[],
      );
      const known = new Set(own?.map(optionName));
      const missing = added?.filter((option) => !known.has(optionName(option))) ?? [];
      return missing.length > 0 ? [[key, JSON.stringify([...(own ?? []), ...missing])]] : [];
    });
    return Object.fromEntries(grown);
  } finally {
    old.close();
  }
}

/** What was never a shared shop has no place for everything there. */
const PLAIN_SHOP: Taken = { profile: {}, rights: {}, lists: LIVE_LISTS, archived: ARCHIVED_LISTS };

/** A shared shop that comes back is the one that it was, with its name, its lists and the rights of its cashiers. */
function sharedShopIn(context: HostContext): Taken {
  const database = openShopDatabase(folderOf(context), { clock: context.clock });
  try {
    const rights = sharedKeys("with the rights").map((key) => [key, database.get(key) ?? ""] as const);
    return {
      profile: sharedSettings({ database }),
      rights: Object.fromEntries(rights.filter(([, text]) => text)),
      lists: MOVED_LISTS,
      archived: SHARED_ARCHIVE,
    };
  } finally {
    database.close();
  }
}
