/*
 * Runs the report methods on a test shop with a test mail server, and checks which mails arrive,
 * which days stay queued and what the status says. `openShop` signs in, saves the settings and
 * stores a closed day; `send` asks for its report, `letRun` does what a running shop does by
 * itself, and `restart` opens the database again. Tests move time through `time.now` and make the
 * server refuse or break off through `server.faults`. The server's list of mails grows through a
 * whole test, so an expectation on it also shows that nothing went out twice.
 */
import { expect, test, vi } from "vitest";
import type { DailyEmailSettings, EmailRecipient } from "../../shared/bridge/reportMethods";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import { asAdmin, asCashier, openTestShop } from "../access/testShop";
import type { HostContext } from "../context";
import { openShopDatabase } from "../database/open";
import { sessionMethods } from "../signIn/session";
import { readEmailSettings } from "./emailSettings";
import { createReportMethods } from "./reportMethods";
import { closedText } from "./reportText";
import { keepReportsGoing } from "./sendReports";
import { createTestCertificate } from "./testCertificate";
import { openMailServer } from "./testMailServer";

const DAY = "2026-03-10";
const SENDER = "shop@gmail.com";
/**
 * Written with spaces, as people copy it. The test with the wrong password expects it at the
 * server without them.
 */
const PASSWORD = "abcd abcd abcd abcd";
const OWNER = "owner@example.com";
const PARTNER = "partner@example.com";

/**
 * The figures fit together: 3 x 100.25 is 300.75, less the discount of 0.75 gives 300. The cost is
 * 3 x 80 = 240, which leaves the profit of 60 that the first test looks for.
 */
const line = { cartId: "l1", productId: 1, name: "Lux Soap", sku: "1001", quantity: 3, price: 100.25, cost: 80 };
const bill = { id: "INV-7", cashier: "Bilal", items: [line], subtotal: 300.75, discount: 0.75, tax: 0, total: 300 };
/**
 * `cashOut` includes the supplier payments, so the report shows 50 - 40 = 10 as other cash out.
 * Expected is 500 + 300 + 75 - 20 - 50 - 5 = 800, and 790.5 counted is 9.5 short.
 */
const close = {
  id: "close-1",
  date: DAY,
  periodFrom: "2026-03-09T16:00:00.000Z",
  closedAt: "2026-03-10T03:00:00.000Z",
  nextBusinessDate: "2026-03-11",
  totals: {
    ...{ opening: 500, cashSales: 300, cashReceived: 75 },
    ...{ cashExpenses: 20, supplierPayments: 40, cashOut: 50, refunds: 5, expected: 800 },
  },
  counted: 790.5,
  difference: -9.5,
  user: "Ayesha Khan",
};

/**
 * In the mailed report a section that isn't named is shown, so an empty object means all of them.
 */
const person = (name: string, email: string, sections: EmailRecipient["sections"] = {}): EmailRecipient => ({
  name,
  email,
  sections,
});
/**
 * The owner's address has a space and capitals on purpose: the tests expect the mail at the plain
 * `OWNER`.
 */
const SETTINGS: DailyEmailSettings = {
  enabled: true,
  owner: person("Owner", ` ${OWNER.toUpperCase()}`),
  recipientAccess: [person("Sara", PARTNER, { drawer: false, profit: false, bills: false })],
  recipients: [PARTNER],
  password: PASSWORD,
  sender: SENDER,
};

/** A shop whose day was closed, with a mail server of its own. */
async function openShop(settings: Partial<DailyEmailSettings> = {}) {
  const [{ context, time }, server] = await Promise.all([openTestShop(), openMailServer()]);
  // The methods keep this very address object, so a test that changes its `ca` in place changes
  // what they connect with.
  const methods = createReportMethods(server.address);
  // Only the administrator may save the settings, so the sign-in comes first.
  await sessionMethods.login(context, asAdmin);
  await methods.saveDailyEmail(context, { ...SETTINGS, ...settings });
  // The close below takes its time from the moved clock, which makes it a minute younger than the
  // settings.
  time.now += 60_000;
  context.database.setMany({
    biz_name: "Karachi Store",
    pos_products: JSON.stringify([{ id: 1, name: "Lux Soap", category: "Soap", attributes: {} }]),
    pos_variants: JSON.stringify([{ id: 1, productId: 1, sku: "1001", stock: 2, lowStockLimit: 5 }]),
    pos_completed_orders: JSON.stringify([
      { ...bill, time: "2026-03-10T02:00:00.000Z", businessDate: DAY, status: "completed", paymentMethod: "Cash" },
    ]),
    pos_day_closes: JSON.stringify([{ ...close, closedAt: new Date(time.now).toISOString() }]),
  });
  const send = () => methods.sendDailyReport(context, { date: DAY, closeId: close.id });
  return { context, methods, server, send, time };
}

/** What a running shop does by itself after a while. */
async function letRun(context: HostContext, server: Awaited<ReturnType<typeof openMailServer>>): Promise<void> {
  // Only these two timers are faked, and they must be so before the sending starts, or its timers
  // would run on real time. The clock of the shop stands still meanwhile; tests move it through
  // `time.now`.
  vi.useFakeTimers({ toFake: ["setTimeout", "setInterval"] });
  const finish = keepReportsGoing(context, server.address);
  vi.advanceTimersByTime(60_000);
  // The connection to the mail server needs real time again.
  vi.useRealTimers();
  // Tests look at the mails right after this, so what the timers began has to be over first.
  await finish();
}

/** The power is cut, and the PC is switched on again. */
function restart(context: HostContext): HostContext {
  // Whatever was only in memory is gone after this; what the sending still knows comes from the
  // database. The new database is put into the same context object, so a test can go on using its
  // own `context`.
  context.database.close();
  const database = openShopDatabase(context.dataFolder, { clock: context.clock });
  return Object.assign(context, { database });
}

/**
 * Undoes the quoted-printable form of a mail. Soft line breaks go first: "=3D" at the end of a
 * line would otherwise become "=" and be taken for one. Each code becomes one character, which is
 * enough for plain ASCII text.
 */
const textOf = (source = "") =>
  source.replace(/=\n/g, "").replace(/=([0-9A-F]{2})/g, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));

test("each person gets the report by mail, with the sections of their own", async () => {
  const { context, methods, server, send } = await openShop();
  // Keeps the page of each PDF, so that the test can look into the attachments.
  const papers: string[] = [];
  context.desktop.pages.toPdf = async (html) => {
    papers.push(html);
    return Buffer.from("%PDF-");
  };
  // Pressed twice, it still goes out once.
  const answers = await Promise.all([send(), send()]);
  // The first answer has to equal the second, and the second the expected one: both presses hear
  // the same.
  expect(answers).toEqual([answers[1], { sent: true, recipients: [OWNER, PARTNER] }]);
  expect(server.mails.map(({ from, to }) => [from, to])).toEqual([
    [SENDER, OWNER],
    [SENDER, PARTNER],
  ]);

  const [owner, partner] = server.mails.map(({ source }) => textOf(source));
  // Joined to one text, so the order of the lines is checked too, and that nothing stands between
  // them.
  expect(owner).toContain(
    [
      ...["Opening cash: Rs. 500", "Cash sales: Rs. 300", "Cash received: Rs. 75", "Expenses: -Rs. 20"],
      ...["Supplier payments: -Rs. 40", "Other cash out: -Rs. 10", "Cash refunds: -Rs. 5"],
      ...["Expected cash: Rs. 800", "Counted cash: Rs. 790.5", "Shortage: -Rs. 9.5"],
    ].join("\n"),
  );
  // Expenses are 0 here but 20 in the drawer above: the drawer comes from the totals stored with
  // the close, this figure from the expense records, of which the shop has none.
  expect(owner).toContain("Cost of goods: -Rs. 240\nExpenses: Rs. 0\nProfit: Rs. 60");
  // The stock of 2 is under the limit of 5.
  expect(owner).toContain("- Lux Soap: 2");
  expect(partner).toContain("Total sale: Rs. 300");
  expect(partner).not.toMatch(/Counted cash|Profit/);
  expect(owner).toContain('filename="Day Close 2026-03-10.pdf"');
  // Two papers were made, as the sections differ. The number of the bill stands only in the
  // owner's, since bills are switched off for the partner.
  expect(papers.map((html) => html.includes("INV-7"))).toEqual([true, false]);
  expect(await methods.dailyEmailStatus(context)).toMatchObject({
    ready: true,
    queued: [],
    last: { ok: true, date: DAY },
  });
});

// The two hours that a 12-hour clock gets wrong most easily: 12 stays 12 and is PM, 0 becomes 12
// and is AM.
test.each([
  ["12:10", "12:10 PM"],
  ["00:10", "12:10 AM"],
])("a day that was closed at %s says %s", (time, read) => {
  // Without a zone at its end the text is read as local time, so the test doesn't depend on the
  // time zone of the PC.
  const closedAt = new Date(`${DAY}T${time}:00`).toISOString();
  expect(closedText({ close: { ...close, closedAt } as DayCloseRecord })).toBe(
    `Closed by Ayesha Khan, 10 Mar, ${read}`,
  );
});

test("a report waits for the internet, and then arrives once", async () => {
  const { context, methods, server, send, time } = await openShop();
  // Closed before the first attempt, so both letters have to wait.
  await server.close();
  expect(await send()).toMatchObject({ sent: false, recipients: [], reason: expect.stringContaining("no connection") });
  expect(await methods.dailyEmailStatus(context)).toMatchObject({ queued: [DAY], last: { ok: false, date: DAY } });

  time.now += 24 * 60 * 60_000;
  // The same port, as if the connection had come back.
  const back = await openMailServer(server.address.port);
  await letRun(restart(context), back);
  // A second run without a restart: the list below still has two mails, so it sent nothing more.
  await letRun(context, back);
  // Sorted, because the order in which waiting letters go out isn't part of this test.
  expect(back.mails.map(({ to }) => to).sort()).toEqual([OWNER, PARTNER]);
  expect(await methods.dailyEmailStatus(context)).toMatchObject({ queued: [], last: { ok: true } });
});

test("a PC that goes off in the middle of sending goes on where it was", async () => {
  const { context, server, send } = await openShop();
  // The owner's mail is through; of the next one nobody knows whether it is.
  server.faults.breaksOffFor = PARTNER;
  await send();
  server.faults.breaksOffFor = "";
  await letRun(restart(context), server);
  // The owner's letter was noted as sent before the restart and isn't repeated. The partner's had
  // reached the server, but without an answer, so it goes out again.
  expect(server.mails.map(({ to }) => to)).toEqual([OWNER, PARTNER, PARTNER]);
  // The same letter: a mailbox that has it already doesn't show it twice.
  const [owner, partner, again] = server.mails.map(({ id }) => id);
  // The third mail has the id of the second, while the letters of two people have different ids.
  expect([again, owner === partner]).toEqual([partner, false]);
});

test("a letter with which the line breaks each time holds up no other", async () => {
  const { context, server, send } = await openShop();
  server.faults.breaksOffFor = OWNER;
  await send();
  await letRun(context, server);
  // The fault stays on for both rounds. The partner's letter still gets through between the two
  // attempts at the owner's.
  expect(server.mails.map(({ to }) => to)).toEqual([OWNER, PARTNER, OWNER]);
});

test("a close whose report was never asked for is reported at the next start", async () => {
  const { context, server } = await openShop();
  // Nobody called `send`: the start itself finds the close. The second start has to know from the
  // database that its report is out.
  await letRun(restart(context), server);
  await letRun(restart(context), server);
  expect(server.mails.map(({ to }) => to)).toEqual([OWNER, PARTNER]);
});

// The second way writes to the database past `saveDailyEmail`, so it isn't enough to clear the
// queue while saving. In the first, `recipients` still names the partner: `recipientAccess` is
// what counts.
test.each<[string, (shop: Awaited<ReturnType<typeof openShop>>) => unknown]>([
  ["by the settings", ({ methods, context }) => methods.saveDailyEmail(context, { ...SETTINGS, recipientAccess: [] })],
  [
    "with an account",
    ({ context: { database } }) =>
      database.set("pos_daily_email", JSON.stringify({ ...readEmailSettings(database), recipientAccess: [] })),
  ],
])("who no longer receives reports doesn't get the waiting ones either: %s", async (_, takeOff) => {
  const shop = await openShop();
  const { context, server, send } = shop;
  // With the server away, a letter waits for each of the two before one of them is taken off.
  await server.close();
  await send();
  await takeOff(shop);
  const back = await openMailServer(server.address.port);
  await letRun(context, back);
  expect(back.mails.map(({ to }) => to)).toEqual([OWNER]);
});

test("a wrong password is tried once, and the report goes out with the right one", async () => {
  const { context, methods, server, send } = await openShop({ password: "wrong" });
  const refused = expect.stringContaining("did not accept the app password");
  expect(await send()).toMatchObject({ sent: false, reason: refused });
  // Now the server would accept the wrong password. That no mail arrives shows that it wasn't even
  // tried a second time.
  server.faults.password = "wrong";
  await letRun(context, server);
  expect([server.mails, await methods.dailyEmailStatus(context)]).toMatchObject([
    [],
    { ready: false, problem: refused },
  ]);

  server.faults.password = PASSWORD.replaceAll(" ", "");
  // Saving the settings with a password ends the stop; the waiting letters then go out without
  // another `send`.
  await methods.saveDailyEmail(context, SETTINGS);
  await letRun(context, server);
  expect(server.mails.map(({ to }) => to).sort()).toEqual([OWNER, PARTNER]);
});

test("a server whose certificate isn't accepted is no missing connection, and nothing is sent to it", async () => {
  const { context, methods, server, send } = await openShop();
  const { ca } = server.address;
  // Without its `ca` the certificate of the test server is unknown to the PC.
  server.address.ca = undefined;
  const refused = expect.stringContaining("certificate was not accepted");
  expect(await send()).toMatchObject({ sent: false, reason: refused });
  expect(await methods.dailyEmailStatus(context)).toMatchObject({ ready: false, problem: refused, queued: [DAY] });

  server.address.ca = ca;
  // A test mail that gets through ends the stop, and the queued day can go out.
  expect(await methods.testDailyEmail(context)).toMatchObject({ ok: true });
  await letRun(context, server);
  // The first two mails are the test, the last two the report. Nothing arrived from the refused
  // attempt.
  expect(server.mails.map(({ source }) => textOf(source).includes("Total sale"))).toEqual([false, false, true, true]);
});

test("a report that finds the date of the PC wrong goes out by itself once it is right", async () => {
  const { context, methods, server, send } = await openShop();
  const { address } = server;
  await server.close();
  // To a PC without a battery each certificate is from the future.
  const early = await openMailServer(address.port, createTestCertificate(2045));
  const reason = expect.stringContaining(
    "Set the date of this PC right. The report is sent by itself once it is right.",
  );
  // The issuer of the early certificate is made known, so that only its date is wrong.
  Object.assign(address, { ca: early.address.ca });
  expect(await send()).toMatchObject({ sent: false, reason });
  // Unlike with an unknown certificate, the status stays `ready`: nobody has to do anything in the
  // settings.
  expect(await methods.dailyEmailStatus(context)).toMatchObject({ ready: true, queued: [DAY], last: { reason } });
  await early.close();
  const back = await openMailServer(address.port);
  // `letRun` takes the address of the new server, with the `ca` that belongs to it.
  await letRun(context, back);
  expect(back.mails.map(({ to }) => to).sort()).toEqual([OWNER, PARTNER]);
});

test("a recipient with something unreadable in the settings still gets the report", async () => {
  const { context, methods, server, send } = await openShop();
  // Neither "yes" nor null is a boolean, and both count as switched on. The proper false for
  // profit stays false.
  const odd = { enabled: "yes", scope: "all", preset: 3, sections: { profit: false, drawer: null } };
  const owner = { name: "Owner", email: OWNER, ...odd };
  const recipientAccess = [
    { name: null, email: PARTNER, ...odd },
    { name: "Off", email: "off@example.com", enabled: false },
    { name: "Nobody", email: "no address" },
  ];
  // Written past `saveDailyEmail`, so that reading has to cope with it. No password is among these
  // settings, yet the mails go out: it is kept apart from them.
  context.database.set("pos_daily_email", JSON.stringify({ enabled: true, sender: SENDER, owner, recipientAccess }));
  // Of three entries two are left. The one without a usable address is dropped; the one switched
  // off stays in the list but gets no mail.
  expect((await methods.dailyEmailStatus(context)).recipientAccess).toMatchObject([
    { name: "", email: PARTNER, sections: { profit: false, drawer: true } },
    { email: "off@example.com", enabled: false },
  ]);
  await send();
  expect(server.mails.map(({ to }) => to)).toEqual([OWNER, PARTNER]);
});

/**
 * The type without null, since null stands for a server that takes everything.
 */
type Refusal = NonNullable<Awaited<ReturnType<typeof openMailServer>>["faults"]["refusal"]>;
const NOBODY: string[] = [];
const BOTH = [OWNER, PARTNER];

/** Who has the report after an answer to the owner's mail, after the same evening, and once the server takes all again. */
test.each<[says: string, to: Refusal["to"], reason: string, reached: string[], later: string[], nextDay: string[]]>([
  // Of one receiver, or of one mail.
  ["452 over quota", "RCPT", `${OWNER} takes no emails now`, [PARTNER], BOTH, BOTH],
  ["450-4.2.1 Too quickly\r\n450 4.2.1 Later", "RCPT", `${OWNER} takes no emails now`, [PARTNER], BOTH, BOTH],
  ["451 4.3.0 Temporary problem", ".", "Gmail is busy", [PARTNER], BOTH, BOTH],
  ["550 5.5.1 Bad sequence", "RCPT", "Gmail is busy", [PARTNER], BOTH, BOTH],
  ["550 5.1.1 No such user", "RCPT", "Check the address", [PARTNER], [PARTNER], [PARTNER]],
  ["550 No such user", "RCPT", "Check the address", [PARTNER], [PARTNER], [PARTNER]],
  ["552 5.2.2 Over quota", "RCPT", "full or closed", [PARTNER], [PARTNER], [PARTNER]],
  ["552 5.3.4 Too large", "DATA", "too large", [PARTNER], [PARTNER], [PARTNER]],
  ["550-5.7.1 Spam, see 5.4.5\r\n550 5.7.1 Spam", ".", "unwanted", [PARTNER], [PARTNER], [PARTNER]],
  ["550-5.4.5 Daily limit\r\n550 5.4.5 Bye", "RCPT", "daily limit is reached", [PARTNER], [PARTNER], BOTH],
])("after %j to %s, the report reaches who can get it", async (says, to, reason, reached, later, nextDay) => {
  // The three-digit code alone doesn't decide. Of the answers with 550, 5.5.1 is tried again the
  // same evening, 5.4.5 waits for the next day, and 5.1.1 gives the letter up.
  const { context, server, send, time } = await openShop();
  const receivers = () => [...new Set(server.mails.map((mail) => mail.to))].sort();
  // `to` is the point in the exchange at which the server answers so, and `refusedFor` limits it
  // to the owner's mail.
  Object.assign(server.faults, { refusal: { to, says }, refusedFor: OWNER });
  // `sent` is false as soon as one person is missing, while `recipients` names those who were
  // reached.
  expect(await send()).toEqual({ sent: false, recipients: reached, reason: expect.stringContaining(reason) });
  server.faults.refusal = null;
  await letRun(context, server);
  expect(receivers()).toEqual(later);
  time.now += 24 * 60 * 60_000;
  await letRun(context, server);
  // The number of mails equals the number of receivers, so nobody got the report twice in the
  // three rounds.
  expect([receivers(), server.mails.length]).toEqual([nextDay, nextDay.length]);
});

/** What concerns the account or the server: all letters wait, by themselves or until somebody has mended it. */
test.each<[says: string, to: Refusal["to"], reason: string, isMended: boolean]>([
  ["421 4.7.0 Try again later", "greeting", "Gmail is busy", false],
  ["554 No service", "greeting", "Gmail is busy", false],
  ["421 4.3.0 Closing", "RCPT", "Gmail is busy", false],
  ["454 4.7.0 Temporary problem", "AUTH", "Gmail is busy", false],
  ["534-5.7.9 Application password\r\n534 5.7.9 Required", "AUTH", "app password", true],
  ["530 5.7.0 Sign in first", "MAIL", "app password", true],
  ["550 5.7.1 Suspended", "MAIL", "does not let shop@gmail.com send", true],
  ["553 5.1.7 Bad sender", "RCPT", "does not let shop@gmail.com send", true],
])("%j to %s ends the round, and the letters wait", async (says, to, reason, isMended) => {
  const { context, methods, server, send } = await openShop();
  // Without `refusedFor` the answer meets every letter.
  server.faults.refusal = { to, says };
  expect(await send()).toEqual({ sent: false, recipients: NOBODY, reason: expect.stringContaining(reason) });
  // The status names a problem only where somebody has to act; otherwise it has none.
  expect((await methods.dailyEmailStatus(context)).problem ?? "").toEqual(
    isMended ? expect.stringContaining(reason) : "",
  );
  server.faults.refusal = null;
  await letRun(context, server);
  // The server takes everything again, but where somebody has to mend something the letters go on
  // waiting.
  expect(server.mails.map((mail) => mail.to).sort()).toEqual(isMended ? NOBODY : BOTH);
  // The successful test mail counts as mended.
  if (isMended) await methods.testDailyEmail(context);
  await letRun(context, server);
  // Only reports are counted, since test mails may be in the list too. Where the first run had
  // sent both, the second adds none.
  expect(server.mails.filter(({ source }) => textOf(source).includes("Total sale"))).toHaveLength(2);
});

test("a letter that is put off for seven days is given up, but not one that had no internet", async () => {
  const { context, methods, server, send, time } = await openShop();
  const DAY_MS = 24 * 60 * 60_000;
  await server.close();
  await send();
  // Eight days without a connection don't count towards the seven.
  time.now += 8 * DAY_MS;
  const back = await openMailServer(server.address.port);
  Object.assign(back.faults, { refusal: { to: "RCPT", says: "452 4.2.2 Over quota" }, refusedFor: OWNER });
  await letRun(context, back);
  // The first refusal came only now, so the owner's letter still waits although the report is more
  // than a week old.
  expect(await methods.dailyEmailStatus(context)).toMatchObject({ queued: [DAY] });
  time.now += 7 * DAY_MS;
  await letRun(context, back);
  const reason = `${OWNER} takes no emails now, as when its mailbox is full. After seven days the report was given up.`;
  expect(await methods.dailyEmailStatus(context)).toMatchObject({ queued: [], last: { ok: false, reason } });
  // The partner got the report in the first run; the owner's letter never went through.
  expect(back.mails.map(({ to }) => to)).toEqual([PARTNER]);
});

test("a close from before a restore is not reported once more", async () => {
  const { context, server, time } = await openShop();
  // Copied while the report of the close is still due.
  const backup = { ...context.database.entries() };
  time.now += 60_000;
  // Another PC, with the password entered there.
  const other = await openShop();
  other.time.now = time.now;
  // The clock was moved on before, so this restore is later than the close that it brings along.
  other.context.database.restore(backup);
  await letRun(restart(other.context), other.server);
  expect(other.server.mails).toEqual([]);
  await letRun(restart(context), server);
  // On its own PC the same close is still due and goes out, so it was the restore that kept the
  // other one silent.
  expect(server.mails).toHaveLength(2);
});

test("the mail password is nowhere to be read", async () => {
  const { context, methods, server } = await openShop();
  const { database } = context;
  const status = await methods.dailyEmailStatus(context);
  expect(status).toMatchObject({ passwordSet: true, sender: SENDER });
  const shown = JSON.stringify([status, database.entries(), database.get("pos_activity_log")]);
  // Shows that the searched text really holds the settings; otherwise the next line would prove
  // nothing.
  expect(shown).toContain(OWNER);
  expect(shown).not.toMatch(/abcd ?abcd/);

  // On another PC the copied file is of no use.
  restart(context).desktop.secrets.decrypt = () => {
    // The message of the error carries the password on purpose, to see whether it gets into the
    // log.
    throw new Error("abcdabcdabcdabcd");
  };
  const noted: unknown[] = [];
  context.log.error = (...values) => void noted.push(...values);
  // A password that can't be decrypted counts as not set.
  expect(await methods.dailyEmailStatus(context)).toMatchObject({ passwordSet: false, ready: false });
  expect(String(noted)).not.toContain("abcd");
  expect(await methods.testDailyEmail(context)).toMatchObject({ ok: false });
  expect(server.mails).toEqual([]);
});

test("only the administrator says who gets the reports", async () => {
  const { context, methods, send } = await openShop();
  // A cashier is signed in, so these refusals are about the role; the one for `send` below is
  // about nobody being signed in.
  await sessionMethods.login(context, asCashier);
  await expect(methods.saveDailyEmail(context, SETTINGS)).rejects.toThrow("Only the administrator");
  await expect(methods.testDailyEmail(context)).rejects.toThrow("Only the administrator");
  context.session.user = null;
  await expect(send()).rejects.toThrow("sign in");
});

test("a test mail goes to everybody who is to get reports", async () => {
  const { context, methods, server } = await openShop();
  expect(await methods.testDailyEmail(context)).toEqual({ ok: true, to: [OWNER, PARTNER] });
  expect(server.mails.map(({ to }) => to)).toEqual([OWNER, PARTNER]);

  // Who didn't get it is named, and nobody waits for what isn't sent by itself.
  Object.assign(server.faults, { refusal: { to: "RCPT", says: "550 5.1.1 No such user" }, refusedFor: OWNER });
  // One refused address doesn't hold up the other, and the reason names only who was missed.
  expect(await methods.testDailyEmail(context)).toEqual({
    ok: false,
    to: [PARTNER],
    reason: `The test email did not reach ${OWNER}. Gmail refused the email to ${OWNER}. Check the address. Then send the test again.`,
  });
  await server.close();
  expect(await methods.testDailyEmail(context)).toEqual({
    ok: false,
    to: [],
    reason: `The test email did not reach ${OWNER}, ${PARTNER}. There is no connection to Gmail. Send the test again when the internet is back.`,
  });
});

test("WhatsApp opens for one person after the other, with a picture of their sections", async () => {
  const { context, methods } = await openShop();
  const recipients = [
    { name: "Owner", number: "923001234567" },
    { name: "Paused", number: "923001234568", enabled: false },
  ];
  // Stored in reverse, so the paused person comes first. Index 0 still has to open the owner's
  // chat: it counts only those who are switched on.
  const set = (enabled: boolean) =>
    context.database.set("whatsapp_reports", JSON.stringify({ enabled, recipients: [...recipients].reverse() }));
  set(false);
  expect(await methods.whatsappReportRecipients(context)).toEqual([]);
  set(true);
  // Only the name is handed out, without the number.
  expect(await methods.whatsappReportRecipients(context)).toEqual([{ name: "Owner" }]);

  let html = "";
  context.desktop.pages.toPng = async (page) => {
    html = page;
    return Buffer.from("PNG");
  };
  const opened: string[] = [];
  context.desktop.opener.openLink = async (address) => void opened.push(address);
  const day = { date: DAY, closeId: close.id };
  expect(await methods.sendWhatsAppDayReport(context, { ...day, index: 0 })).toMatchObject({ ok: true, remaining: 0 });
  expect(opened).toEqual(["whatsapp://send?phone=923001234567"]);
  // These recipients have no sections of their own: here the drawer is shown then, but not the
  // cost of goods.
  expect([html.includes("Counted cash"), html.includes("Cost of goods")]).toEqual([true, false]);
  // An index past the last person is answered with `ok: false` and doesn't throw.
  expect(await methods.sendWhatsAppDayReport(context, { ...day, index: 1 })).toMatchObject({ ok: false });
});
