import { existsSync, mkdirSync } from "node:fs";
import { join } from "node:path";
import Database from "better-sqlite3";
import type { SecretProtection } from "../protectSecret";
import { createActivityLog } from "./activity/activityLog";
import type { SignedIn } from "./activity/activityRules";
import { createAttributeProfiles } from "./attributeProfiles";
import { compactFile } from "./compactFile";
import type { RepositoryCore } from "./engine/core";
import { createRepository } from "./engine/repository";
import { inTransaction } from "./engine/transaction";
import type { OpenedShop } from "./engine/types";
import { createWholeSets } from "./engine/wholeSets";
import { createFiscalRecords } from "./fiscal/fbrDocuments";
import { keepToOwner } from "./media/durableFile";
import { createMediaStore } from "./media/media";
import { upgradeBusinessData } from "./migrations/businessFields";
import { goOnAfterCopy } from "./migrations/copiedFile";
import { upgradeCustomerOpenings } from "./migrations/customerOpenings";
import { repairCandelaCodes } from "./migrations/importedCodes";
import { moveListsToRows } from "./migrations/listsInOneValue";
import { takeOverOlderStores } from "./migrations/olderStores";
import { moveReturnsToRows } from "./migrations/returns";
import { fillSaleSearch } from "./migrations/saleSearch";
import { createQueries } from "./queries";
import { createTables, migrateBusinessSchema, migrateStorageKeys } from "./schema/schema";
import { takeSteps } from "./schema/steps";

export interface OpenOptions {
  clock?: () => number;
  /** Protects the FBR token; without it none can be saved. */
  secrets?: SecretProtection;
  /** For whom a job opens the store beside the shop's own. */
  signedIn?: SignedIn;
}

/** How long a write waits for another one to end. */
const PATIENCE = "busy_timeout = 5000";

/**
 * Opens the shop's file `pos.db` in a folder, or makes it, and brings it to the present layout in one transaction:
 * a failure leaves the file as it was.
 */
export function openShopDatabase(folder: string, options: OpenOptions = {}): OpenedShop {
  mkdirSync(folder, { recursive: true });
  const connection = openFile(join(folder, "pos.db"));
  try {
    connection.pragma("journal_mode = WAL");
    connection.pragma("synchronous = FULL");
    connection.pragma(PATIENCE);
    connection.pragma("foreign_keys = ON");
    connection.pragma("cache_size = -16000");
    // The write lock is taken at once, so that two openings never upgrade the same file.
    const database = connection.transaction(() => upgrade(connection, folder, options)).immediate();
    // Looks at every table, not only at those that this connection has read.
    tidy(connection, "analysis_limit = 400", "optimize = 0x10002");
    forgetSmallTables(connection);
    return {
      ...database,
      file: connection.name,
      version() {
        const own = connection.prepare("SELECT total_changes()").pluck().get();
        return `${own} ${connection.pragma("data_version", { simple: true })}`;
      },
      queries: createQueries(connection),
      transaction: (work) => inTransaction(connection, work),
      isOpen: () => connection.open,
      importConnection: connection,
      async backup(file) {
        await connection.backup(file);
      },
      async whileAnotherWrites(job) {
        connection.pragma("busy_timeout = 0");
        try {
          return await job();
        } finally {
          if (connection.open) connection.pragma(PATIENCE);
        }
      },
      compact: () => compactFile(connection),
      close() {
        // A job that has written much would else leave it to the shop's next write to bring it into the file.
        tidy(connection, "analysis_limit = 400", "optimize", "wal_checkpoint(TRUNCATE)");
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
  const { clock = Date.now } = options;
  createTables(connection);
  migrateBusinessSchema(connection);
  migrateStorageKeys(connection);
  takeSteps(connection);

  const media = createMediaStore(folder);
  // The upgrades work below the repository, with what its parts are made of.
  let core!: RepositoryCore;
  const repository = createRepository(connection, media, clock, {
    activityLog: (made) => createActivityLog(made, options.signedIn),
    attributeProfiles: createAttributeProfiles,
    fiscalRecords: (made) => createFiscalRecords(made, options.secrets),
    wholeSets(made, log, fiscal) {
      core = made;
      return createWholeSets(made, log, fiscal);
    },
  });
  moveReturnsToRows(core);
  moveListsToRows(core);
  takeOverOlderStores(core, repository, folder);
  upgradeBusinessData(core);
  upgradeCustomerOpenings(core);
  repairCandelaCodes(core);
  fillSaleSearch(core);
  goOnAfterCopy(core);
  connection.exec("DELETE FROM app_storage");
  return { ...repository, media };
}

/**
 * What was counted while a table had few rows misleads SQLite once an import has filled it: it then looks at row after
 * row for each of them, for a minute at a time.
 */
function forgetSmallTables(connection: Database.Database): void {
  const counts = connection.prepare("SELECT 1 FROM sqlite_master WHERE name = 'sqlite_stat1'").get();
  if (counts) connection.exec("DELETE FROM sqlite_stat1 WHERE CAST(stat AS INTEGER) < 1000; ANALYZE sqlite_schema;");
}

/** Only makes the shop quicker: without it everything works too. */
function tidy(connection: Database.Database, ...commands: string[]): void {
  try {
    for (const command of commands) connection.pragma(command);
  } catch {
    // The next opening tries again.
  }
}
