import { existsSync, mkdirSync } from "node:fs";
import { join } from "node:path";
import Database from "better-sqlite3";
import { createActivityLog } from "./activity/activityLog";
import { createAttributeProfiles } from "./attributeProfiles";
import type { RepositoryCore } from "./engine/core";
import { createRepository } from "./engine/repository";
import type { ShopDatabase } from "./engine/types";
import { createWholeSets } from "./engine/wholeSets";
import type { TokenProtection } from "./fiscal/fbrCredentials";
import { createFiscalRecords } from "./fiscal/fbrDocuments";
import { keepToOwner } from "./media/durableFile";
import { createMediaStore } from "./media/media";
import { upgradeBusinessData } from "./migrations/businessFields";
import { upgradeCustomerOpenings } from "./migrations/customerOpenings";
import { repairCandelaCodes } from "./migrations/importedCodes";
import { takeOverOlderStores } from "./migrations/olderStores";
import { moveReturnsToRows } from "./migrations/returns";
import { fillSaleSearch } from "./migrations/saleSearch";
import { createTables, migrateBusinessSchema, migrateStorageKeys } from "./schema/schema";

export interface OpenOptions {
  clock?: () => number;
  /** Protects the FBR token; without it none can be saved. */
  secrets?: TokenProtection;
  /** Where the folder of the pictures lies, when it is not beside the file: for copies opened elsewhere. */
  mediaRoot?: string;
  /** How many bytes of pictures one backup may carry inside its texts. */
  portableLimitBytes?: number;
}

/**
 * Opens the shop's file `pos.db` in a folder, or makes it, and brings it to the present layout in one transaction:
 * a failure leaves the file as it was.
 */
export function openShopDatabase(folder: string, options: OpenOptions = {}): ShopDatabase {
  mkdirSync(folder, { recursive: true });
  const connection = openFile(join(folder, "pos.db"));
  try {
    connection.pragma("journal_mode = WAL");
    connection.pragma("synchronous = FULL");
    connection.pragma("busy_timeout = 5000");
    connection.pragma("foreign_keys = ON");
    connection.pragma("cache_size = -16000");
    // The write lock is taken at once, so that two openings never upgrade the same file.
    const database = connection.transaction(() => upgrade(connection, folder, options)).immediate();
    // Looks at every table, not only at those that this connection has read.
    optimize(connection, "optimize = 0x10002");
    return {
      ...database,
      importConnection: connection,
      async backup(file) {
        await connection.backup(file);
      },
      close() {
        optimize(connection, "optimize");
        connection.close();
      },
    };
  } catch (error) {
    connection.close();
    const reason = error instanceof Error ? error.message : String(error);
    throw new Error(`Database migration failed. Original database was preserved. ${reason}`, { cause: error });
  }
}

function openFile(file: string): Database.Database {
  const isNew = !existsSync(file);
  const connection = new Database(file);
  if (isNew) connection.pragma("auto_vacuum = INCREMENTAL");
  keepToOwner(file, 0o600);
  return connection;
}

function upgrade(connection: Database.Database, folder: string, options: OpenOptions) {
  const { clock = Date.now, mediaRoot = folder } = options;
  createTables(connection);
  migrateBusinessSchema(connection);
  migrateStorageKeys(connection);

  const media = createMediaStore(mediaRoot, options);
  // The upgrades work below the repository, with what its parts are made of.
  let core!: RepositoryCore;
  const repository = createRepository(connection, media, clock, {
    activityLog: createActivityLog,
    attributeProfiles: createAttributeProfiles,
    fiscalRecords: (made) => createFiscalRecords(made, options.secrets),
    wholeSets(made, log, fiscal) {
      core = made;
      return createWholeSets(made, log, fiscal);
    },
  });
  moveReturnsToRows(core);
  takeOverOlderStores(core, repository, folder);
  upgradeBusinessData(core);
  upgradeCustomerOpenings(core);
  repairCandelaCodes(core);
  fillSaleSearch(core);
  connection.exec("DELETE FROM app_storage");
  return { ...repository, media };
}

/** Only makes queries quicker: without it the shop works too. */
function optimize(connection: Database.Database, command: string): void {
  try {
    connection.pragma("analysis_limit = 400");
    connection.pragma(command);
  } catch {
    // The next opening tries again.
  }
}
