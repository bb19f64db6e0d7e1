/*
 * Runs a shop server for tests and connects PCs to it over HTTPS, the way real counters reach it.
 * Opening builds the store, certificates, shop and door in turn, then adds the main counter and
 * its "owner" account. A connection starts without credentials; pairing takes it through asking,
 * approval, registration and sign-in, and fills in the credentials on the way. The shop and the
 * certificates share one clock, which stands still until a test moves it.
 */
import { randomUUID } from "node:crypto";
import type { ShopAnswer } from "../../shared/bridge/shopCommands";
import type { SentCommand } from "../../shared/shopServer/commandSchema";
import { type Credentials, ServerConnection } from "../counter/serverConnection";
import { createMediaStore } from "../database/media/media";
import { testSecretFile } from "../desktop/testSecretFile";
import type { Log } from "../log";
import { ShopCertificates } from "./certificates/shopCertificates";
import { MAIN_COUNTER } from "./counters/shopCounters";
import { CountersDoor } from "./door/countersDoor";
import { newSecret } from "./people/secrets";
import { SharedShop } from "./sharedShop";
import { openTestStore } from "./testStore";

export const TEST_PASSWORD = "secret-1";

/**
 * Errors still reach the console, so that a failing test shows the cause behind a general refusal.
 */
const SILENT: Log = { info: () => undefined, error: (message, cause) => console.error(message, cause) };

/** A PC that is paired, with somebody signed in. */
export interface TestCounter extends ServerConnection {
  /**
   * The same object that the connection reads, so changing it changes who the PC claims to be.
   */
  readonly known: Credentials;
  /** Sends a change; a new one unless it is given an id. */
  send(command: SentCommand, requestId?: string): Promise<ShopAnswer>;
}

/** A shop server with a real PostgreSQL and a real door, on a clock that the test can set. */
export async function openTestServer() {
  const records = await openTestStore();
  const { folder, config, store, fill } = records;
  const time = { now: Date.now() };
  const clock = () => time.now;
  const certificates = new ShopCertificates(testSecretFile(), clock);
  await certificates.generate("127.0.0.1");
  // Shop and door need each other: the callback below looks the door up when it runs, and does
  // nothing before there is one.
  let door: CountersDoor | undefined;
  const shop = new SharedShop(store, {
    pictures: createMediaStore(folder),
    clock,
    stopwatch: clock,
    log: SILENT,
    onSignedOut: (registrationId, reason) => door?.signOut(registrationId, reason),
  });
  door = new CountersDoor(shop, certificates.forServer());
  // Port 0 lets the system choose a free port, so servers can run side by side.
  const url = `https://127.0.0.1:${await door.open(0)}`;
  await shop.counters.add(MAIN_COUNTER, true);
  await shop.people.add("owner", TEST_PASSWORD, { counter: null, isTemporary: false });

  const connect = (credentials: Credentials = {}) => {
    const connection = new ServerConnection({ url, authority: certificates.authority() }, () => credentials);
    return Object.assign(connection, {
      async send(command: SentCommand, id: string = randomUUID()) {
        // No history is sent, so the shop takes the command only while its store has no
        // NUMBERS_FROM value.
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
    fill,

    /** Forgets all records, and what was done. People and counters stay. */
    async empty(): Promise<void> {
      // This goes past the store's own methods, so the store has to reload afterwards.
      await store.query("TRUNCATE records, requests, reviews");
      await store.reload();
    },

    /** Pairs a PC with a new counter, or the server PC with its own, and signs somebody in. */
    async pair(counterId: string): Promise<TestCounter> {
      const isMain = counterId === MAIN_COUNTER;
      // Pairing "C2" twice adds the counter and its account "cashier c2" once; the second PC signs
      // in with the same account.
      const isKnown = (await shop.counters.list()).some((counter) => counter.counterId === counterId);
      if (!isKnown) await shop.counters.add(counterId);
      const credentials: Credentials = {};
      const connection = connect(credentials);
      const ticket = newSecret();
      const secret = newSecret();
      const machineId = randomUUID();
      const asked = await connection.ask("pairingAsk", { counterId, machineId, ticket });
      await shop.counters.approve(asked.requestId, asked.approvalCode);
      const { requestId } = asked;
      const { registrationId } = await connection.ask("pairingRegister", { requestId, ticket, secret });
      // Must come before signIn, which the server refuses to a PC without a registration and
      // secret.
      Object.assign(credentials, { registrationId, secret });
      const username = isMain ? "owner" : `cashier ${counterId}`.toLowerCase();
      if (!isKnown) await shop.people.add(username, TEST_PASSWORD, { counter: counterId, isTemporary: false });
      credentials.session = (await connection.ask("signIn", { username, password: TEST_PASSWORD })).token;
      return Object.assign(connection, { known: credentials });
    },

    async close(): Promise<void> {
      // The door closes first, so that no new request meets a closed database.
      await door?.close();
      await records.close();
    },
  };
}

export type TestServer = Awaited<ReturnType<typeof openTestServer>>;
