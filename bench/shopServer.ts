/*
 * Sets up a shop server in a temporary folder and gives the benchmarks small clients for it that
 * have no program or store of their own. The server is configured and started through its panel
 * commands, after which each client is paired and gets a connection with its own credentials. The
 * other functions work on such a client: they fill the catalogue, make up a bill, read all records
 * page by page or listen for signals. Closing stops the program first and then deletes its files.
 */
import { randomUUID } from "node:crypto";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join, resolve } from "node:path";
import { WebSocket } from "ws";
import { type Credentials, ServerConnection } from "../host/counter/serverConnection";
import { MAIN_COUNTER } from "../host/shopServer/counters/shopCounters";
import { postgresHome } from "../host/shopServer/database/postgresHome";
import { newSecret } from "../host/shopServer/people/secrets";
import { askPanel, type Place, stopProgram } from "../host/shopServer/program/askProgram";
import { calendarBusinessDay } from "../shared/day/businessDay";
import type { SaleOrder } from "../shared/records/sale";
import type { SentProduct } from "../shared/shopServer/commandSchema";
import { type ServerSignal, SIGNAL_PATH } from "../shared/shopServer/operations";

/**
 * Made anew for each process. The shop is provisioned with it, and pair signs the main counter in
 * with the same one.
 */
const OWNER = { username: "owner", password: newSecret() };
/**
 * The most variants that go into one product, and so into one command.
 */
const PACKS = 1_000;

/**
 * A counter that has been paired. Its name stands as the cashier on its bills, and its connection
 * keeps the credentials that pairing gave it.
 */
export interface SmallCounter {
  name: string;
  connection: ServerConnection;
  /** Begins the numbers of its bills. */
  prefix: string;
}

/** The built shop server on a folder of its own, set up as the panels do it. */
export async function openShopServer(port: number) {
  const place: Place = {
    dataFolder: mkdtempSync(join(tmpdir(), "shop-server-")),
    program: resolve(process.env.SHOP_SERVER_PROGRAM ?? "dist/host/shopServer.js"),
  };
  await askPanel(place, "server", { op: "configureBuiltIn", port, expectedRevision: null });
  const first = { tax: { isCharged: false, rate: "0" }, settings: [] };
  await askPanel(place, "server", { op: "provision", ...OWNER, ...first });
  await askPanel(place, "serverTls", { op: "generate", host: "127.0.0.1" });
  await askPanel(place, "server", { op: "start" });
  const { authority } = await askPanel(place, "serverTls", { op: "authority" });
  const url = `https://127.0.0.1:${port}`;

  const home = postgresHome(join(place.dataFolder, "shop-server"));

  return {
    place,
    /** Where the database keeps its files. */
    database: home.data,

    /** Pairs a small client with a new counter, or the server PC's own. */
    async pair(name: string): Promise<SmallCounter> {
      // The main counter is not created here, it only pairs.
      if (name !== MAIN_COUNTER) await askPanel(place, "server", { op: "counterCreate", name });
      // Starts empty and is filled in during pairing. The connection reads it through a function,
      // so this very object must be added to and not replaced.
      const credentials: Credentials = {};
      const connection = new ServerConnection({ url, authority }, () => credentials);
      const [ticket, secret] = [newSecret(), newSecret()];
      const { requestId, approvalCode: code } = await connection.ask("pairingAsk", {
        ...{ counterId: name, machineId: randomUUID(), ticket },
      });
      // The approval has to come between the counter's request and its registration. The code
      // comes from the counter's answer and is given to the panel, as a person would carry it
      // over.
      await askPanel(place, "server", { op: "pairingApprove", requestId, code });
      const { registrationId, counter } = await connection.ask("pairingRegister", { requestId, ticket, secret });
      // From here on the connection can show who it is, which the sign-in below comes after.
      Object.assign(credentials, { registrationId, secret });
      if (name === MAIN_COUNTER) credentials.session = (await connection.ask("signIn", OWNER)).token;
      return { name, connection, prefix: counter.invoicePrefix };
    },

    async close(): Promise<void> {
      // The program has to end before the folders that it works in are deleted.
      await stopProgram(place);
      if (home.runAs) rmSync(dirname(home.data), { recursive: true, force: true });
      rmSync(place.dataFolder, { recursive: true, force: true });
    },
  };
}

/** Fills the catalogue as the administrator's counter does it. */
export async function addProducts({ connection }: SmallCounter, count: number): Promise<void> {
  // With a count of 2,500 the products begin at items 1, 1,001 and 2,001 and hold 1,000, 1,000 and
  // 500 variants. A count of 0 sends nothing.
  for (let first = 1; first <= count; first += PACKS) {
    const packs = Array.from({ length: Math.min(PACKS, count - first + 1) }, (_, place) => newPack(first + place));
    const request: SentProduct = {
      ...{ requestId: randomUUID(), sourceProduct: null, imageData: "", supplierName: "" },
      product: {
        ...{ id: randomUUID(), expectedRevision: null, name: `Goods from ${first}`, category: "Grocery" },
        ...{ brand: "", description: "", taxRateBasisPoints: null, attributes: {}, active: true },
      },
      variants: packs,
    };
    // The command and the request inside it carry the same id.
    await connection.ask("command", { requestId: request.requestId, command: { to: "catalogue", request } });
  }
}

/**
 * Amounts are in hundredths and quantities in thousandths: a price of 10,000 paisa is the 100 that
 * cashSale charges, and the opening stock is 1,000 pieces.
 */
const newPack = (number: number): SentProduct["variants"][number] => ({
  record: {
    ...{ id: randomUUID(), productId: "", expectedRevision: null, name: `Item ${number}`, barcode: `B${number}` },
    ...{ pricePaisa: 10_000, costPaisa: 8_000, discountPaisa: 0, lowStockMilli: 5_000, quantityStepMilli: 1_000 },
    ...{ attributes: { size: `${number} g` }, active: true },
  },
  openingStockMilli: 1_000_000,
  archived: false,
});

/** A bill of three lines for cash. */
export function cashSale({ name, prefix }: SmallCounter, number: number, productIds: readonly number[]): SaleOrder {
  // The time and the business day come from the same moment, so they cannot fall on two sides of
  // midnight.
  const now = new Date();
  const items = productIds.map((productId) => ({
    ...{ cartId: `${productId}-`, productId, name: `Item ${productId}`, sku: `B${productId}`, quantity: 1, price: 100 },
  }));
  // One line for each id, one piece at 100 each: three ids make 300. The shop is provisioned
  // without tax, so the subtotal is also the total.
  const total = items.length * 100;
  // Each call makes a new fingerprint, so whoever sends a bill again must keep this object. The
  // number must not repeat within a counter; the prefix keeps the counters apart.
  return {
    ...{ id: `${prefix}${number}`, cashier: name, items, subtotal: total, discount: 0, tax: 0, total },
    ...{ paymentMethod: "Cash", status: "completed", checkoutFingerprint: randomUUID() },
    ...{ time: now.toISOString(), businessDate: calendarBusinessDay(now) },
  };
}

/** Every record of the shared shop, as the server gives it out. */
export async function* allRecords({ connection }: SmallCounter) {
  for (const part of ["shop", "history"] as const) {
    // Each part is read from revision 0 and goes on until the server says that there is no more.
    for (let after = 0, more = true; more; ) {
      const page = await connection.ask("feed", { part, after });
      // Rows without an id or without data are passed over.
      for (const { key, id, data } of page.rows) if (id && data) yield { key, id, record: JSON.parse(data) };
      // Assigns to the loop's own variables: the revision of this page is where the next one
      // begins.
      ({ more, revision: after } = page);
    }
  }
}

/** Calls back whenever the server says that something has changed. */
export function listen({ connection }: SmallCounter, heard: (signal: ServerSignal) => void): WebSocket {
  // Leaves out the agent and passes the other connection options on to the socket.
  const { agent: _agent, ...options } = connection.options();
  // Only the scheme changes, from https to wss; host and port stay as they are.
  const socket = new WebSocket(connection.server.url.replace("https", "wss") + SIGNAL_PATH, options as object);
  socket.on("message", (data) => heard(JSON.parse(String(data)) as ServerSignal));
  // Without a listener an error event would be thrown and end the whole benchmark, for instance
  // when the server goes away.
  socket.on("error", () => socket.terminate());
  return socket;
}
