/*
 * Runs a real test server and drives its HTTPS door, and in places the shop behind it, as paired
 * counters, strangers and silent sockets would. The tests share one server and its records, so
 * each takes counter names of its own; two open a second server where they need another authority
 * or close the door. Time limits are passed by moving `server.time.now`, and what is moved forward
 * stays so for the tests after it. Signals and sockets run in real time, so those are polled or
 * raced against a pause.
 */
import { once } from "node:events";
import { request } from "node:https";
import { connect, type Socket } from "node:net";
import { text } from "node:stream/consumers";
import { setTimeout as pause } from "node:timers/promises";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { WebSocket } from "ws";
import { SERVER_PATH, SIGNAL_PATH } from "../../../shared/shopServer/operations";
import { NoAnswer, ServerConnection, shownAuthority } from "../../counter/serverConnection";
import { comparisonCode } from "../certificates/comparisonCode";
import { networkAddresses } from "../networkAddresses";
import { newSecret } from "../people/secrets";
import { openTestServer, TEST_PASSWORD, type TestServer } from "../testServer";

let server: TestServer;
beforeAll(async () => {
  server = await openTestServer();
});
afterAll(() => server?.close());

test("a counter knows its server by the shop's authority, also after a renewal", async () => {
  const code = comparisonCode(await shownAuthority(server.url));
  // Four groups of four, without 0 and 1.
  expect(code).toMatch(/^(?:[A-Z2-9]{4}-){3}[A-Z2-9]{4}$/);
  expect(server.certificates.status()).toMatchObject({ comparisonCode: code, expired: false });
  expect(await server.certificates.generate("127.0.0.1")).toMatchObject({ comparisonCode: code });

  // A year later, and on a PC whose date was wrong for a while, it renews itself.
  const year = 380 * 24 * 60 * 60_000;
  // The second step takes the clock back to where it began. The certificate made 380 days ahead
  // then lies in the future, so `notYetValid: false` holds only if it was replaced again.
  for (const later of [year, -year]) {
    server.time.now += later;
    await server.certificates.renewWhenDue();
    const renewed = { comparisonCode: code, renewalDue: false, notYetValid: false };
    expect(server.certificates.status()).toMatchObject(renewed);
  }

  // The router has given this PC another address: people are told the new one.
  const earlier = "203.0.113.7";
  // A certificate for an address that this PC doesn't have makes the renewal due by address, not
  // by date. On a PC without any network address the default keeps `earlier` as the expected host.
  await server.certificates.generate(earlier);
  await server.certificates.renewWhenDue();
  const [host = earlier] = networkAddresses();
  expect(server.certificates.status()).toMatchObject({ comparisonCode: code, host });

  const other = await openTestServer();
  // The address of one server with the authority of another: the connection has to fail before the
  // request goes out, hence `wasSent: false`. Once that server is closed, the same call ends as
  // `NoAnswer`.
  const foreign = new ServerConnection({ url: other.url, authority: server.certificates.authority() }, () => ({}));
  await expect(foreign.ask("pairingCounters", {})).rejects.toMatchObject({ wasSent: false });
  await other.close();
  await expect(foreign.ask("pairingCounters", {})).rejects.toBeInstanceOf(NoAnswer);
});

test("a long request is read from the shop's own counters alone", async () => {
  const till = await server.pair("Long till");
  // Announces 20,000,000 bytes and sends none of them. That is over the 10,000 allowed to
  // strangers, so the door looks up the sender first: a stranger gets the refusal at once, while
  // for a known counter the door goes on to wait for the body. Hearing nothing is therefore the
  // sign of being let in.
  const ask = async (registrationId?: string, secret?: string) => {
    const { agent, ca, headers } = server.connect({ registrationId, secret }).options();
    const length = { "content-length": 20_000_000 };
    const asked = request(`${server.url}${SERVER_PATH}done`, {
      method: "POST",
      agent,
      ca,
      headers: { ...headers, ...length },
    });
    // Node would otherwise hold the headers back until the first part of the body or the end.
    asked.flushHeaders();
    const answer = once(asked, "response").then(([response]) => text(response));
    // The pause resolves to undefined, which stands for "no answer within half a second".
    const heard = await Promise.race([answer, pause(500)]);
    asked.on("error", () => undefined).destroy();
    // Destroying the request can reject the `once` that still waits for a response; unhandled,
    // that would fail the run.
    answer.catch(() => undefined);
    return heard;
  };
  const { registrationId, secret } = till.known;
  expect(await ask()).toContain("UNKNOWN_COUNTER");
  expect(await ask(registrationId, newSecret())).toContain("UNKNOWN_COUNTER");
  expect(await ask(registrationId, secret)).toBeUndefined();
});

test("a foreign PC keeps no counter out, neither by silent connections nor by invented requests", async () => {
  const { counters } = server.shop;
  await counters.add("Late");
  const port = Number(new URL(server.url).port);
  const silent: Socket[] = [];
  for (let count = 0; count < 500; count++) {
    // Another local address than the other connections use, so the door counts these apart. Of 500
    // it keeps 100 and destroys 400.
    const socket = connect({ port, host: "127.0.0.1", localAddress: "127.0.0.66" });
    socket.on("error", () => undefined);
    silent.push(socket);
  }
  await expect.poll(() => silent.filter(({ destroyed }) => destroyed).length).toBe(400);

  // New secrets at each call, so that no two requests look like the same PC asking again.
  const invented = () => ({ counterId: "Late", machineId: newSecret(), ticket: newSecret() });
  const foreign = { from: "192.0.2.66", isServerPc: false };
  const answers: { ok: boolean }[] = [];
  // Five rounds of 20 requests, 61 seconds apart by the server's clock: of the 100 only five may
  // be accepted.
  for (const _minute of [1, 2, 3, 4, 5]) {
    const asked = Array.from({ length: 20 }, () => server.shop.answer("pairingAsk", invented(), foreign));
    answers.push(...(await Promise.all(asked)));
    server.time.now += 61_000;
  }
  expect(answers.filter(({ ok }) => ok)).toHaveLength(5);

  // The 100 silent connections are still open here, and are closed only after this PC's request
  // has come through.
  const pc = server.connect();
  const { requestId } = await pc.ask("pairingAsk", invented());
  expect(await counters.pending()).toContainEqual(expect.objectContaining({ requestId }));
  for (const socket of silent) socket.destroy();
});

test("guessing a password gets slow, for everybody who tries the same name", async () => {
  const till = await server.pair("Till");
  const tryIt = (password: string) => till.ask("signIn", { username: "cashier till", password });
  for (let tries = 0; tries < 5; tries++) await expect(tryIt(`wrong-${tries}`)).rejects.toThrow("not correct");
  // The sixth try has the right password and is still refused, so the wait doesn't depend on what
  // is typed.
  await expect(tryIt(TEST_PASSWORD)).rejects.toMatchObject({ code: "SLOW_DOWN" });
  server.time.now += 61_000;
  expect(await tryIt(TEST_PASSWORD)).toMatchObject({ account: { username: "cashier till" } });
});

test("a code of approval has five tries, and holds for ten minutes", async () => {
  const { counters } = server.shop;
  await counters.add("New");
  const pc = server.connect();
  const ticket = newSecret();
  const ask = () => pc.ask("pairingAsk", { counterId: "New", machineId: "M", ticket });
  const first = await ask();
  // Differs from the real code in every case, even when that is all zeros.
  const wrong = first.approvalCode === "000000" ? "000001" : "000000";
  for (let tries = 0; tries < 5; tries++)
    await expect(counters.approve(first.requestId, wrong)).rejects.toThrow(/code/);
  // Even the right code no longer helps after five wrong ones; the PC has to ask anew, which it
  // can do with the same ticket.
  await expect(counters.approve(first.requestId, first.approvalCode)).rejects.toThrow("run out");
  expect(await pc.ask("pairingCheck", { requestId: first.requestId, ticket })).toEqual({ status: "rejected" });

  const second = await ask();
  const secret = newSecret();
  const register = () => pc.ask("pairingRegister", { requestId: second.requestId, ticket, secret });
  await expect(register()).rejects.toMatchObject({ code: "NOT_APPROVED" });
  await counters.approve(second.requestId, second.approvalCode);
  const { registrationId } = await register();
  // Past the ten minutes, repeating the registration with the same secret answers the same id, so
  // a PC that missed the first answer can ask again. Another secret is refused.
  server.time.now += 11 * 60_000;
  expect(await register()).toMatchObject({ registrationId });
  await expect(
    pc.ask("pairingRegister", { requestId: second.requestId, ticket, secret: newSecret() }),
  ).rejects.toMatchObject({ code: "NOT_APPROVED" });
});

test("a counter goes only without its cashiers, and its name is never given again", async () => {
  const { counters, people } = server.shop;
  await counters.add("Side door");
  await people.add("Bano", TEST_PASSWORD, { counter: "Side door", isTemporary: true });
  await expect(counters.remove("Side door")).rejects.toThrow("or remove them: bano.");
  const { id = "" } = (await people.list()).find(({ username }) => username === "bano") ?? {};
  await people.archive(id);
  await counters.remove("Side door");
  // Upper and lower case make no difference to a name that was given before.
  await expect(counters.add("side DOOR")).rejects.toThrow("already has, or had");
});

test("counters hear of changes and of the end of their session", async () => {
  const till = await server.pair("Listener");
  const { agent, ...options } = till.options();
  const socket = new WebSocket(server.url.replace("https", "wss") + SIGNAL_PATH, options as object);
  const heard: unknown[] = [];
  // Listens before the socket is open, because the door sends the present revisions as soon as it
  // has let a counter in.
  socket.on("message", (data) => heard.push(JSON.parse(String(data))));
  await once(socket, "open");
  await server.fill({ pos_tax_rate: "5" });
  await expect.poll(() => heard).toContainEqual({ changed: server.store.revisions });

  const { counters, people } = server.shop;
  await counters.setBlocked("Listener", true);
  await people.signOutBlocked();
  await expect.poll(() => heard).toContainEqual({ signedOut: expect.stringContaining("blocked this counter") });
  await counters.setBlocked("Listener", false);
  // Unblocking doesn't bring the ended session back; the counter itself is known again.
  expect(await till.ask("account", {})).toEqual({ account: null });

  const username = "cashier listener";
  // Archiving can only end a session that runs, so the cashier signs in anew. The socket is still
  // the first one: signing out sends a signal and leaves the connection open.
  till.known.session = (await till.ask("signIn", { username, password: TEST_PASSWORD })).token;
  const user = (await people.list()).find((each) => each.username === username);
  await people.archive(user?.id ?? "");
  await expect.poll(() => heard).toContainEqual({ signedOut: expect.stringContaining("changed this account") });
  expect(await till.ask("account", {})).toEqual({ account: null });
  socket.terminate();

  // With the authority but without the counter's headers, so that TLS succeeds and the refusal
  // comes from the door itself.
  const stranger = new WebSocket(server.url.replace("https", "wss") + SIGNAL_PATH, { ca: options.ca });
  const [refused] = await once(stranger, "error");
  expect(String(refused)).toContain("403");
});

test("a server that is stopped waits for nobody who has just connected", async () => {
  const other = await openTestServer();
  onTestFinished(() => other.close());
  const till = await other.pair("Till");
  const silent = connect({ port: Number(new URL(other.url).port), host: "127.0.0.1" });
  await once(silent, "connect");
  // The database answers a moment late, so that the counter is let in while the door closes.
  const { shop } = other;
  const counterOf = shop.counterOf.bind(shop);
  // Resolves when the upgrade has reached the lookup, which is then held for 200 ms. `close()`
  // thus begins while this socket isn't yet among the WebSocket clients, and has to end it through
  // the door's set of open sockets.
  const asked = new Promise<void>((heard) => {
    shop.counterOf = async (...given) => {
      heard();
      await pause(200);
      return counterOf(...given);
    };
  });
  const { agent: _, ...options } = till.options();
  const listener = new WebSocket(other.url.replace("https", "wss") + SIGNAL_PATH, options as object);
  listener.on("error", () => undefined);
  await asked;
  // Closing waits until every connection has ended, so one forgotten socket would let the pause
  // win and leave `ended` undefined.
  const ended = await Promise.race([other.door.close().then(() => "closed"), pause(5_000)]);
  listener.terminate();
  silent.destroy();
  expect(ended).toBe("closed");
});
