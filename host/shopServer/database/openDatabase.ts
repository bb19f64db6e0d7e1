import type { ClientConfig } from "pg";
import { Refusal } from "../../../shared/refusal";
import type { Log } from "../../log";
import { BuiltInPostgres } from "./builtInPostgres";
import { createDatabase } from "./createDatabase";
import { damageIn } from "./damagedDatabase";
import { postgresHome } from "./postgresHome";
import { ShopStore } from "./shopStore";

/** The name that says: the database comes with the shop. */
export const BUILT_IN = "kavro_pos_shop";

export interface DatabaseSettings {
  databaseName: string;
  /** Of a separately installed database; the built-in one takes a free port each time. */
  databasePort: number;
  databaseUser: string;
  databasePassword: string;
}

/**
 * The shop's database with its tables as this version wants them: the built-in one is started first. One that was never
 * there is made, if it `isNew`.
 */
export async function openDatabase(settings: DatabaseSettings, folder: string, log: Log, isNew: boolean) {
  const started = await startDatabase(settings, folder, isNew);
  try {
    return await openStarted(started, settings);
  } catch (error) {
    await started.stop();
    if (error instanceof Refusal) throw error;
    if (settings.databaseName === BUILT_IN) throw damageIn(error) ?? error;
    const problem = databaseProblem(error as { code?: string }, settings);
    if (!problem) log.error("The separate database could not be opened.", error);
    throw new Refusal(problem ?? "The database could not be opened. What happened stands in its host.log.");
  }
}

/** An empty database beside the built-in one, for a shop that is to take its place. */
export async function openSuccessor(settings: DatabaseSettings, folder: string) {
  const postgres = await new BuiltInPostgres(postgresHome(folder), settings.databasePassword).successor();
  const discard = async () => {
    await postgres.stop();
    await postgres.discard();
  };
  try {
    const database = await openStarted(running(postgres, await postgres.start()), settings);
    return { ...database, discard, succeed: () => postgres.succeed() };
  } catch (error) {
    await discard();
    throw error;
  }
}

interface Started {
  config: ClientConfig;
  stop(): Promise<void>;
  revive?(): Promise<void>;
}

async function openStarted({ config, stop, revive }: Started, { databaseName }: DatabaseSettings) {
  const { store, applied } = await ShopStore.open(await createDatabase(config, databaseName), revive);
  const close = async () => {
    await store.close();
    await stop();
  };
  return { store, applied, port: config.port, close };
}

const running = (postgres: BuiltInPostgres, config: ClientConfig): Started => ({
  config,
  stop: () => postgres.stop(),
  revive: () => postgres.revive(),
});

async function startDatabase(settings: DatabaseSettings, folder: string, isNew: boolean): Promise<Started> {
  const { databaseName, databasePort: port, databaseUser: user, databasePassword: password } = settings;
  if (databaseName !== BUILT_IN) {
    return { config: { host: "127.0.0.1", port, user, password }, stop: async () => undefined };
  }
  const postgres = new BuiltInPostgres(postgresHome(folder), password);
  if (isNew) await postgres.beginAnew();
  return running(postgres, await postgres.start(!isNew));
}

/** What the administrator can do about a separately installed database. */
function databaseProblem({ code = "" }: { code?: string }, { databasePort }: DatabaseSettings) {
  if (code === "ECONNREFUSED")
    return `No database answers at port ${databasePort}. Start PostgreSQL, or check the port.`;
  if (code.startsWith("28")) return "The database refuses this username or password. Type them again.";
  if (code === "42501") return "This database user may not create the shop's database. Use one who may.";
  return undefined;
}
