import { randomUUID } from "node:crypto";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import type { ShopAnswer } from "../../shared/bridge/shopCommands";
import type { StoredRecord } from "../../shared/records/common";
import { storedText } from "../../shared/records/storedText";
import type { SentCommand } from "../../shared/shopServer/commandSchema";
import { type Credentials, ServerConnection } from "../counter/serverConnection";
import { createMediaStore } from "../database/media/media";
import { testSecretFile } from "../desktop/testSecretFile";
import type { Log } from "../log";
import { ShopCertificates } from "./certificates/shopCertificates";
import { MAIN_COUNTER } from "./counters/shopCounters";
import { BuiltInPostgres } from "./database/builtInPostgres";
import { createDatabase } from "./database/createDatabase";
import { postgresHome } from "./database/postgresHome";
import { ShopStore } from "./database/shopStore";
import { CountersDoor } from "./door/countersDoor";
import { newSecret } from "./people/secrets";
import { SharedShop } from "./sharedShop";

export const TEST_PASSWORD = "secret-1";

const SILENT: Log = { info: () => undefined, error: (message, cause) => console.error(message, cause) };

/** A PC that is paired, with somebody signed in. */
export interface TestCounter extends ServerConnection {
  readonly known: Credentials;
  /** Sends a change; a new one unless it is given an id. */
  send(command: SentCommand, requestId?: string): Promise<ShopAnswer>;
}

/** A shop server with a real PostgreSQL and a real door, on a clock that the test can set. */
export async function openTestServer() {
  const folder = mkdtempSync(join(tmpdir(), "shop-server-"));
  const home = postgresHome(folder);
  const postgres = new BuiltInPostgres(home, newSecret(), "-c fsync=off");
  const config = await createDatabase(await postgres.start(), "shop");
  const { store } = await ShopStore.open(config);
  const time = { now: Date.now() };
  const clock = () => time.now;
  const certificates = new ShopCertificates(testSecretFile(), clock);
  await certificates.generate("127.0.0.1");
  let door: CountersDoor | undefined;
  const shop = new SharedShop(store, {
    pictures: createMediaStore(folder),
    clock,
    log: SILENT,
    onSignedOut: (registrationId, reason) => door?.signOut(registrationId, reason),
  });
  door = new CountersDoor(shop, certificates.forServer());
  const url = `https://127.0.0.1:${await door.open(0)}`;
  await shop.counters.add(MAIN_COUNTER, true);
  await shop.people.add("owner", TEST_PASSWORD, { counter: null, isTemporary: false });

  const connect = (credentials: Credentials = {}) => {
    const connection = new ServerConnection({ url, authority: certificates.authority() }, () => credentials);
    return Object.assign(connection, {
      async send(command: SentCommand, id: string = randomUUID()) {
        return (await connection.ask("command", { requestId: id, command })).answer;
      },
    });
  };

  return {
    folder,
    config,
    store,
    shop,
    door,
    url,
    time,
    certificates,
    connect,

    /** Stores whole keys as the shop's. */
    fill(values: Record<string, unknown>): Promise<void> {
      return store.change(async (turn) => {
        for (const [key, value] of Object.entries(values)) {
          if (Array.isArray(value) && value[0]?.id !== undefined) {
            for (const record of value as StoredRecord[]) turn.put(key, record, { counter: MAIN_COUNTER });
          } else turn.setValue(key, storedText(key, value), MAIN_COUNTER);
        }
      });
    },

    /** Forgets all records, and what was done. People and counters stay. */
    async empty(): Promise<void> {
      await store.query("TRUNCATE records, requests, reviews");
      await store.reload();
    },

    /** Pairs a PC with a new counter, or the server PC with its own, and signs somebody in. */
    async pair(counterId: string): Promise<TestCounter> {
      const isMain = counterId === MAIN_COUNTER;
      if (!isMain) await shop.counters.add(counterId);
      const credentials: Credentials = {};
      const connection = connect(credentials);
      const ticket = newSecret();
      const secret = newSecret();
      const machineId = randomUUID();
      const asked = await connection.ask("pairingAsk", { counterId, machineId, ticket });
      await shop.counters.approve(asked.requestId, asked.approvalCode);
      const { requestId } = asked;
      const { registrationId } = await connection.ask("pairingRegister", { requestId, ticket, secret });
      Object.assign(credentials, { registrationId, secret });
      const username = isMain ? "owner" : `cashier ${counterId}`.toLowerCase();
      if (!isMain) await shop.people.add(username, TEST_PASSWORD, { counter: counterId, isTemporary: false });
      credentials.session = (await connection.ask("signIn", { username, password: TEST_PASSWORD })).token;
      return Object.assign(connection, { known: credentials });
    },

    async close(): Promise<void> {
      await door?.close();
      await store.close();
      await postgres.stop();
      rmSync(folder, { recursive: true, force: true });
      if (home.runAs) rmSync(dirname(home.data), { recursive: true, force: true });
    },
  };
}

export type TestServer = Awaited<ReturnType<typeof openTestServer>>;
