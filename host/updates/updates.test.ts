/*
 * Runs the update methods and the announcements against a local HTTP server in the maker's place,
 * with true signatures, downloads and a started process. The program on offer is a shell script
 * that writes its arguments to a file, so that file shows whether and how it was started. Closing
 * the shop is only a mock, and the pushed states are collected in a list that the tests poll.
 */
import { createHash, generateKeyPairSync, sign } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import type { UpdateState } from "../../shared/bridge/updateMethods";
import { asAdmin, asCashier, openTestShop } from "../access/testShop";
import { sessionMethods } from "../signIn/session";
import { Announcements } from "./announcements";
import { installedReleases } from "./releases";
import { createUpdates } from "./updateMethods";

const maker = generateKeyPairSync("ed25519");
const PUBLIC_KEY = maker.publicKey.export({ type: "spki", format: "pem" }).toString();

/** A server of the maker: what lies under its paths can be changed, and a missing path is an outage. */
async function openMakerServer() {
  // Read at each request, so a test can change what the maker offers while the server runs.
  const files = new Map<string, string>();
  const asked: string[] = [];
  const server = createServer((request, response) => {
    asked.push(request.url ?? "");
    const file = files.get(request.url ?? "");
    if (request.url?.endsWith(".png")) response.setHeader("content-type", "image/png");
    response.writeHead(file === undefined ? 500 : 200).end(file);
  });
  // Port 0 lets the system choose a free one; the address below reads it back.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void server.close());
  return { files, asked, address: `http://127.0.0.1:${(server.address() as AddressInfo).port}` };
}

/** An installed shop whose maker offers a version; its installer notes how it was started. */
async function openInstalledShop({ version = "9.10.0", signer = maker.privateKey } = {}) {
  const { context } = await openTestShop();
  const { files, asked, address } = await openMakerServer();
  const started = join(context.dataFolder, "started");
  const program = `#!/bin/sh\necho "$@" > "${started}"\n`;
  const release = JSON.stringify({
    version,
    address: `${address}/program`,
    sha256: createHash("sha256").update(program).digest("hex"),
    sizeBytes: program.length,
  });
  // The signature covers the exact text of the release. The feed therefore carries that text as a
  // string inside its JSON, and not as an object that might be written out differently.
  const signature = sign(null, Buffer.from(release), signer).toString("base64");
  files.set("/feed", JSON.stringify({ release, signature }));
  files.set("/program", program);

  const states: UpdateState[] = [];
  // Keeps the payload and drops the event's name, so the last entry is what the screens would show
  // now.
  const shop = { ...context, push: (_name: string, state: unknown) => void states.push(state as UpdateState) };
  const closeShop = vi.fn();
  // The key is given on one line, its line breaks written as backslash and n, so the way back to a
  // PEM is tested too.
  const releases = installedReleases({
    KAVRO_UPDATE_ADDRESS: `${address}/feed`,
    KAVRO_UPDATE_PUBLIC_KEY: PUBLIC_KEY.replaceAll("\n", "\\n"),
  });
  const { methods, installAtEnd } = createUpdates(() => releases, new Announcements(undefined), closeShop);
  // Looks and downloads go on after a method has answered, so the last pushed state is polled.
  const reaches = (status: UpdateState["status"]) => expect.poll(() => states.at(-1)?.status).toBe(status);
  return { shop, methods, installAtEnd, files, asked, program, started, states, closeShop, reaches };
}

test("a new version is offered, downloaded, and installed once the shop's data is safe", async () => {
  const { shop, methods, started, states, closeShop, reaches } = await openInstalledShop();
  // This question creates the updater. Its first look has begun but has no answer yet, so the
  // state is still idle.
  expect(await methods.updateStatus(shop)).toMatchObject({ status: "idle", currentVersion: "1.0.0" });
  await reaches("available");
  expect(states.at(-1)).toMatchObject({ version: "9.10.0", canDownload: true, canInstall: false });

  expect(await methods.downloadUpdate(shop)).toMatchObject({ status: "downloading", canDownload: false });
  await reaches("ready");
  expect(await methods.installUpdate(shop)).toMatchObject({ status: "installing" });
  expect(existsSync(join(shop.dataFolder, "updates", "before-update.db"))).toBe(true);
  // The script runs as a process of its own and may write its file a little later than the answer
  // comes.
  await expect.poll(() => readFileSync(started, "utf8")).toBe(`--wait-for ${process.pid}\n`);
  // The shop is closed by a timer 500 ms after the installer has started.
  await expect.poll(() => closeShop).toHaveBeenCalledOnce();
});

test("a downloaded version is installed when the shop closes, which then stays closed", async () => {
  const { shop, methods, installAtEnd, started, reaches } = await openInstalledShop();
  await methods.checkForUpdates(shop);
  // The version is only on offer and not downloaded, so the end of the shop must start nothing.
  await installAtEnd();
  expect(existsSync(started)).toBe(false);

  await methods.downloadUpdate(shop);
  await reaches("ready");
  await installAtEnd();
  await expect.poll(() => readFileSync(started, "utf8")).toBe(`--wait-for ${process.pid} --stay-closed\n`);
});

test("nothing runs that the maker did not sign", async () => {
  // The feed is complete and well formed, but signed with another key. The look fails before a
  // release is kept, so there is nothing to download.
  const forged = await openInstalledShop({ signer: generateKeyPairSync("ed25519").privateKey });
  expect(await forged.methods.checkForUpdates(forged.shop)).toMatchObject({ status: "error", canDownload: false });

  const { shop, methods, files, program, started, closeShop, reaches } = await openInstalledShop();
  await methods.checkForUpdates(shop);
  // "evil" is as long as "echo", so the size limit lets the file pass and only the hash tells them
  // apart.
  files.set("/program", program.replace("echo", "evil"));
  await methods.downloadUpdate(shop);
  await reaches("error");
  files.set("/program", program);
  // The failed download left canDownload set, so the right program can be fetched without a new
  // check.
  await methods.downloadUpdate(shop);
  await reaches("ready");
  // Changed on the disk, after the download.
  writeFileSync(join(shop.dataFolder, "updates", "update"), program.replace("echo", "evil"));
  // The hash is compared again at the start. The damaged file can't be installed any more, only
  // downloaded anew.
  expect(await methods.installUpdate(shop)).toMatchObject({ status: "error", canInstall: false, canDownload: true });
  expect(existsSync(started)).toBe(false);
  expect(closeShop).not.toHaveBeenCalled();
});

test("an older version is no news, and an installation without an address asks nobody", async () => {
  // The running version is 1.0.0: the first number decides, however large the 99 after it.
  const { shop, methods } = await openInstalledShop({ version: "0.99.0" });
  expect(await methods.checkForUpdates(shop)).toMatchObject({ status: "idle", canDownload: false });

  // Spied on only now, after the first shop has asked its feed, so a call counted here could come
  // only from the installation without an address.
  const fetched = vi.spyOn(globalThis, "fetch");
  onTestFinished(() => fetched.mockRestore());
  const { methods: plain } = createUpdates(() => installedReleases({}), new Announcements(undefined), vi.fn());
  expect(await plain.checkForUpdates(shop)).toMatchObject({ status: "unconfigured", canDownload: false });
  expect(await plain.getPosBanner(shop)).toBeNull();
  expect(fetched).not.toHaveBeenCalled();
});

test("an administrator may update, and whoever stands at the sign-in page, but no cashier at work", async () => {
  const { shop, methods } = await openInstalledShop();
  // No one has logged in yet in this test, so the check is permitted and leaves a version on
  // offer.
  await methods.checkForUpdates(shop);
  await sessionMethods.login(shop, asCashier);
  for (const refused of [methods.checkForUpdates, methods.downloadUpdate, methods.installUpdate]) {
    // The rights check throws before there is a promise; the async wrapper turns that into a
    // rejection that can be expected.
    await expect(async () => refused(shop)).rejects.toThrow("Only the administrator can do this.");
  }
  // Reading the state is open to the cashier, and the refused calls have left it as it was.
  expect(await methods.updateStatus(shop)).toMatchObject({ status: "available" });
  await sessionMethods.login(shop, asAdmin);
  expect(await methods.downloadUpdate(shop)).toMatchObject({ status: "downloading" });
});

test("an announcement is brought with its picture, and stays while the maker cannot be reached", async () => {
  const { files, asked, address } = await openMakerServer();
  const announcements = new Announcements(`${address}/announcement`);
  const changed = vi.fn();
  const picture = { id: "eid", kind: "image", orientation: "vertical", image: `${address}/eid.png` };
  files.set("/announcement", JSON.stringify(picture));
  files.set("/eid.png", "PNG");
  await announcements.refresh(changed);
  // The second refresh finds the same announcement: it asks for the announcement again, but not
  // for the picture, and reports no change.
  await announcements.refresh(changed);
  // The picture travels inside the banner as a data URL, so the screens don't have to load it from
  // the maker.
  const shown = { ...picture, image: `data:image/png;base64,${Buffer.from("PNG").toString("base64")}` };
  expect(changed.mock.calls).toEqual([[shown]]);
  expect(asked).toEqual(["/announcement", "/eid.png", "/announcement"]);

  // The path now answers 500, which counts as an outage and not as the end of the announcement.
  files.delete("/announcement");
  await announcements.refresh(changed);
  const text = { id: "long", kind: "text", text: "a".repeat(100_000) };
  const large = { ...picture, id: "large", image: `${address}/large.png` };
  files.set("/large.png", "P".repeat(2_000_001));
  // The server delivers all three, but none is taken over: an unknown kind, a text of 100,000
  // characters and a picture of 2,000,001 bytes. The last good banner stays.
  for (const unfit of [{ id: "odd", kind: "page", html: "<b>" }, text, large]) {
    files.set("/announcement", JSON.stringify(unfit));
    await announcements.refresh(changed);
    expect(announcements.current).toEqual(shown);
  }
  // A feed that answers null says that there is no announcement, and only then the banner goes
  // away.
  files.set("/announcement", "null");
  await announcements.refresh(changed);
  expect(announcements.current).toBeNull();
});
