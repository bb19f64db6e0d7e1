/*
 * Runs the sign-in to Google Drive against an imitation of Google on this PC, from the connection
 * to what ends it. Each test opens a shop of its own, whose browser merely fetches the address it
 * is given, is redirected back to the waiting sign-in and keeps the text of the page it lands on.
 * The tests steer the outcome by changing the imitated Google, the shop's database, the
 * environment or the desktop's functions.
 */
import { once } from "node:events";
import { readdirSync, readFileSync } from "node:fs";
import { createServer } from "node:http";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { asCashier } from "../../access/testShop";
import { sessionMethods } from "../../signIn/session";
import { driveMethods } from "./driveMethods";
import { googleAddresses } from "./googleAddresses";
import { openDriveShop } from "./testDriveShop";

type Shop = Awaited<ReturnType<typeof openDriveShop>>;

/**
 * Matches the token file as well as the note that copies are sent, so an empty list shows that
 * neither was left behind.
 */
const secretFiles = ({ context }: Shop) => readdirSync(context.dataFolder).filter((name) => name.startsWith("google-"));

test("the shop is connected to the account that it is registered with, for as long as it is", async () => {
  const shop = await openDriveShop();
  const { context, pages, connect } = shop;
  expect(await driveMethods.driveStatus(context)).toBe(false);
  expect(await connect()).toEqual({ ok: true });
  // The page's text is read apart from the result of connect and can arrive after it, so it is
  // polled.
  await expect.poll(() => pages).toEqual(["Google Drive connected. You can close this window."]);
  expect(await driveMethods.driveStatus(context)).toBe(true);
  // The imitated Google hands out a refresh token with this word in it, so the file must not hold
  // it in readable form.
  expect(readFileSync(join(context.dataFolder, "google-drive-token.bin"), "utf8")).not.toContain("refresh");

  context.database.set("pos_admin_email", "new@example.com");
  expect(await driveMethods.driveStatus(context)).toBe(false);
  // Once the address has differed, putting the old one back does not revive the connection.
  context.database.set("pos_admin_email", "shop@example.com");
  expect(await driveMethods.driveStatus(context)).toBe(false);
});

test("a sign-in ends with the owner who gave it, also on a counter, where the shop's details only arrive", async () => {
  const { context, connect } = await openDriveShop();
  const write = (owner: string, phone: string) => context.database.setMany({ biz_owner: owner, biz_phone: phone });
  write("Aslam Khan", "+923001234567");
  await connect();
  // He gets a new number, and the details are copied anew.
  for (const [owner, phone] of [
    ["aslam khan", "+923451112222"],
    ["", ""],
  ] as const) {
    // Neither another spelling of the same name with a new number nor details that are empty end
    // the sign-in.
    write(owner, phone);
    expect(await driveMethods.driveStatus(context)).toBe(true);
  }
  // The number is one that was accepted a step earlier, so it is the other name alone that ends
  // the connection.
  write("Bashir Ahmed", "+923451112222");
  expect(await driveMethods.driveStatus(context)).toBe(false);
});

// Each row gives the expected code, the page the browser ends on, what is changed before
// connecting, and further fields of the result. The page is null where the attempt fails before a
// browser has shown anything. In the row with the wrong account, Google's capital H comes back as
// a small one, because the address is reported in its plain form.
test.each<[code: string, page: RegExp | null, change: (shop: Shop) => unknown, more?: object]>([
  ["oauth_cancelled", /^Google connection cancelled/, ({ google }) => (google.scope = "")],
  ["drive_scope_missing", /tick the Google Drive box/, ({ google }) => (google.scope = "openid email")],
  [
    "email_mismatch",
    /does not match/,
    ({ google }) => (google.email = "Home@example.com"),
    { googleEmail: "home@example.com" },
  ],
  ["oauth_failed", /^Google Drive connection failed/, ({ google }) => (google.isConnected = false)],
  [
    "oauth_failed",
    /^Google Drive connection failed/,
    ({ context }) => (context.desktop.secrets.available = () => false),
  ],
  ["email_required", null, ({ context }) => context.database.set("pos_admin_email", "")],
  ["missing_credentials", null, () => vi.stubEnv("MERIVO_GOOGLE_CLIENT_SECRET", "")],
  ["browser_open_failed", null, ({ context }) => (context.desktop.opener.openLink = () => Promise.reject(new Error()))],
  [
    "callback_port_busy",
    null,
    async () => {
      // The address that Google sends the browser back to has a fixed port. A server that already
      // listens there makes the attempt's own listening fail.
      const { hostname, port } = new URL(googleAddresses().back);
      const other = createServer().listen(Number(port), hostname);
      await once(other, "listening");
      onTestFinished(() => void other.close());
    },
  ],
])("nobody is connected after %s: %s", async (code, page, change, more) => {
  const shop = await openDriveShop();
  // Awaited, because the other server must hold the port before the attempt asks for it.
  await change(shop);
  expect(await shop.connect()).toEqual({ ok: false, code, ...more });
  if (page) await expect.poll(() => shop.pages).toEqual([expect.stringMatching(page)]);
  else expect(shop.pages).toEqual([]);
  expect(secretFiles(shop)).toEqual([]);
});

test("a newer sign-in ends the one before, whose page then does nothing", async () => {
  const { context, connect } = await openDriveShop();
  const opened: string[] = [];
  // Only records the address, so that the attempt stays open until the test visits it.
  context.desktop.opener.openLink = async (address) => void opened.push(address);
  // No attempt is running yet, so there is no link to copy.
  expect(await driveMethods.copyGoogleDriveLink(context)).toBe(false);
  const first = connect();
  await expect.poll(() => opened).toHaveLength(1);
  const second = connect();
  expect(await first).toEqual({ ok: false, code: "oauth_cancelled" });
  await expect.poll(() => opened).toHaveLength(2);
  // Leads back to the same port, where the second attempt now listens. The state in the old
  // address is not its own, so it answers 400 and goes on waiting.
  const old = await fetch(opened[0] ?? "");
  expect([old.status, await old.text()]).toEqual([400, expect.stringContaining("link has expired")]);
  expect((await fetch(new URL("/favicon.ico", googleAddresses().back))).status).toBe(404);

  // Another browser can go on with the address.
  const written = vi.spyOn(context.desktop.clipboard, "writeText");
  expect(await driveMethods.copyGoogleDriveLink(context)).toBe(true);
  await fetch(String(written.mock.lastCall?.[0]));
  expect(await second).toEqual({ ok: true });
});

test("a sign-in that nobody finishes ends by itself or by a press, and saves nothing afterwards", async () => {
  const shop = await openDriveShop();
  const { context, connect, google } = shop;
  const opened = vi.fn(async () => {});
  context.desktop.opener.openLink = opened;
  // Only these two are replaced, so that the two minutes pass at once while the network goes on as
  // usual.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const waiting = connect();
  // The attempt sets its timer just before it opens the browser. Moving the clock any earlier
  // could miss that timer.
  await expect.poll(() => opened, { interval: 1 }).toHaveBeenCalled();
  vi.advanceTimersByTime(120_000);
  expect(await waiting).toEqual({ ok: false, code: "oauth_timeout" });
  vi.useRealTimers();

  // She cancels while Google still says whose account it is.
  google.instead = ({ url }) => {
    // Returning undefined lets the usual answer follow, so the account's address still arrives
    // after the attempt has been cancelled.
    if (url?.includes("userinfo")) void driveMethods.cancelGoogleDrive(context);
    return undefined;
  };
  // Cancelling cuts the browser's connection without a last page, so this fetch may fail and the
  // failure is swallowed.
  context.desktop.opener.openLink = async (address) => void fetch(address).catch(() => {});
  expect(await connect()).toEqual({ ok: false, code: "oauth_cancelled" });
  // Gives the late answer time to arrive. Without the pause the check could pass before anything
  // had a chance to be saved.
  await new Promise((done) => setTimeout(done, 100));
  expect(secretFiles(shop)).toEqual([]);
});

test("the credentials of this installation come from its environment, else from what was entered", async () => {
  const { context } = await openDriveShop();
  const configured = () => driveMethods.driveConfigured(context);
  vi.stubEnv("MERIVO_GOOGLE_CLIENT_SECRET", "");
  expect(await configured()).toBe(false);
  // Saving answers true even for this ID, yet the shop counts as configured only with the next
  // one, which has the form of a Google client ID.
  expect(await driveMethods.saveDriveConfig(context, "someone", "secret")).toBe(true);
  expect(await configured()).toBe(false);
  expect(await driveMethods.saveDriveConfig(context, "1-a.apps.googleusercontent.com", "secret")).toBe(true);
  expect(await configured()).toBe(true);
  context.desktop.secrets.available = () => false;
  expect(await driveMethods.saveDriveConfig(context, "2-b.apps.googleusercontent.com", "secret")).toBe(false);
});

test("only the administrator gets the shop's data out of Google Drive, and others see as much as their role", async () => {
  const { context } = await openDriveShop();
  await sessionMethods.login(context, asCashier);
  const download = async () => driveMethods.downloadLatestDriveBackup(context, "");
  const asked = [
    "driveConfigured",
    "driveStatus",
    "saveDriveConfig",
    "connectGoogleDrive",
    "copyGoogleDriveLink",
  ] as const;
  for (const name of asked) {
    // The async wrapper turns an error thrown at once into a rejection too, and the name tells
    // which method failed the check.
    await expect(async () => driveMethods[name](context, "", ""), name).rejects.toThrow(
      "Your role cannot open Backup.",
    );
  }
  // With Backup opened to the role the cashier may ask for the status, but the download stays with
  // the administrator.
  context.database.set("pos_cashier_sidebar", '{"Backup":true}');
  expect(await driveMethods.driveStatus(context)).toBe(false);
  await expect(download).rejects.toThrow("Only the administrator can do this.");
});
