/*
 * Runs real hosts on temporary folders and looks at them from outside, through browser contexts,
 * plain requests and the state of their processes. The first group checks who is let in, the
 * second how a host starts or refuses to, and the third how a page keeps, loses and regains its
 * connection to the host. A context carries the cookies of its browser, so pages of one context
 * count as the same visitor and a new context as a stranger. The tests within a group run side by
 * side and therefore share no folder and no host.
 */
import { once } from "node:events";
import { writeFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { describe, expect, test } from "vitest";
import { startHost, stopHost, temporaryFolder } from "./helper/host";
import { press } from "./helper/screens";
import { openBrowserContext, openShop } from "./helper/shop";

describe.concurrent("the door", () => {
  test("opens once for each key, and only to the browser that brought it", async () => {
    const address = await startHost(await temporaryFolder()).ready;
    const { origin } = new URL(address);
    const owner = await openBrowserContext();
    const page = await owner.newPage();

    await page.goto(address);
    // The key is gone from the address once the page is open, so a reload or a copied address
    // doesn't carry it. From here on the browser is known without it.
    expect(page.url()).toBe(`${origin}/`);
    expect(await page.evaluate(() => window.posData?.request({ op: "keys" }).ok)).toBe(true);

    const stranger = await openBrowserContext();
    // Paths that exist and paths that don't get the same answer, so a stranger can't tell them
    // apart. The path is compared along with the answer only to name the failing one.
    for (const path of ["/", "/?key=made-up", "/bridge.js", "/assets/none", "/media/none", "/sales"]) {
      const answer = await stranger.request.get(origin + path);
      expect([path, answer.status(), await answer.text()]).toEqual([path, 403, "Open the shop with its own program."]);
    }
    // This is the genuine address, but its key was used up by the owner's visit above. Somebody
    // who asks for a page is told so, instead of getting the general refusal.
    const again = await stranger.request.get(address, { headers: { accept: "text/html" } });
    expect([again.status(), await again.text()]).toEqual([403, expect.stringMatching("has opened the shop once")]);
  });

  test("stays shut to other names and other pages, also for the browser that may enter", async () => {
    const { context, page, origin } = await openShop();
    // Requests made through the context send its cookies too, so a refusal here is due to the
    // headers and not to an unknown browser.
    const call = async (headers: Record<string, string>) =>
      (await context.request.post(`${origin}/bridge/posData/request`, { headers, data: [{ op: "keys" }] })).status();
    expect(await call({ origin: "http://127.0.0.1:1" })).toBe(403);
    expect(await call({ host: "shop.example" })).toBe(403);
    // Without any header that names the calling page the request is refused as well; a missing
    // origin doesn't count as the shop's own.
    expect(await call({})).toBe(403);

    // A page of another server on this PC: the browser sends the cookie, since only the port differs.
    const other = createServer((_request, response) => response.end("<!doctype html>")).listen(0, "127.0.0.1");
    // Port 0 lets the system choose a free port, which can be read only once the server listens.
    await once(other, "listening");
    const foreign = await context.newPage();
    await foreign.goto(`http://127.0.0.1:${(other.address() as AddressInfo).port}`);
    // Tries both ways in from the foreign page: a socket to the bridge, and the bridge's script as
    // a plain script element.
    const reached = await foreign.evaluate(async (shop) => {
      const socket = new WebSocket(`${shop.replace("http", "ws")}/bridge`);
      // Settles with false on failure instead of rejecting, so that the result shows both attempts
      // even when one of them fails.
      const byEvent = (target: EventTarget, good: string, bad: string) =>
        new Promise((resolve) => {
          target.addEventListener(good, () => resolve(true));
          target.addEventListener(bad, () => resolve(false));
        });
      const script = document.createElement("script");
      script.src = `${shop}/bridge.js`;
      document.head.append(script);
      return Promise.all([byEvent(socket, "open", "error"), byEvent(script, "load", "error")]);
    }, origin);
    other.close();
    expect(reached).toEqual([false, false]);
    // The refusals must not have cost the shop's own page its connection.
    expect(await page.evaluate(() => window.posData?.request({ op: "keys" }).ok)).toBe(true);
  });
});

describe.concurrent("the start", () => {
  test("says in one sentence what keeps it from opening", async () => {
    const folder = await temporaryFolder();
    const file = join(folder, "a-file");
    await writeFile(file, "");
    // A folder can't be made below a plain file, which makes the path unwritable for every user,
    // whatever his rights are.
    const blocked = startHost(join(file, "shop"));
    // The dot matches no line break and the pattern is tied to both ends, so the whole message has
    // to fit on one line.
    await expect(blocked.ready).rejects.toThrow(/^The data folder \S+ can't be written\. .+\.$/);
    // The exit code is null while a process runs. That it is set here shows that the promise is
    // rejected only after the process has ended.
    expect(blocked.process.exitCode).toBe(1);

    const { port } = new URL(await startHost(join(folder, "first")).ready);
    // The second host gets a folder of its own, so that the port is all the two can quarrel about.
    const second = startHost(join(folder, "second"), { options: ["--port", port] });
    await expect(second.ready).rejects.toThrow(/^Port \d+ is used by another program\. .+\.$/);
    expect(second.process.exitCode).toBe(1);

    // Writes 22,000 characters of plain text where the database belongs: a file that is there and
    // has some size, but can't be read as one.
    await writeFile(join(folder, "pos.db"), "Half a disk was lost. ".repeat(1000));
    const damaged = startHost(folder);
    await expect(damaged.ready).rejects.toThrow(
      /pos\.db is damaged\..+\n.+ another folder first, together with pos\.db-wal/,
    );
  });

  test("on a folder whose shop is open asks that one for another address", async () => {
    const folder = await temporaryFolder();
    const host = startHost(folder);
    const second = startHost(folder);
    // Both were started without waiting, so either of them may become the host. Nothing below may
    // depend on which one it is.
    const [first, again] = await Promise.all([host.ready, second.ready]);
    // The same origin means that one host serves both. The addresses still differ, because each
    // opens the shop only once.
    expect(new URL(again).origin).toBe(new URL(first).origin);
    expect(again).not.toBe(first);

    // Whichever came first is the host; the other one ends at once, and the folder is free when the host ends.
    await Promise.race([once(host.process, "exit"), once(second.process, "exit")]);
    // It isn't known which of the two is still running, so both are stopped before the folder is
    // opened once more.
    await Promise.all([stopHost(host.process), stopHost(second.process)]);
    await startHost(folder).ready;
  });

  test("on a folder whose shop is just ending waits for that end", async () => {
    const folder = await temporaryFolder();
    const ending = startHost(folder);
    await ending.ready;
    // A stopped process still holds the folder but answers nothing, like one that hangs while it
    // ends.
    ending.process.kill("SIGSTOP");
    const next = startHost(folder);
    // Gives the new host time to run into the silent one, so that it really has to wait.
    await pause(1000);
    // This signal also ends a stopped process, which couldn't react to a milder one.
    ending.process.kill("SIGKILL");
    await next.ready;
  });
});

describe.concurrent("the window", () => {
  test("keeps its address and who is signed in when it is loaded anew", async () => {
    const { page, origin } = await openShop({ as: "cashier" });
    await page.goto(`${origin}/sales/today`);
    await page.reload();
    expect(page.url()).toBe(`${origin}/sales/today`);
    expect(await page.evaluate(() => window.posDesktop?.currentSession?.())).toMatchObject({ role: "cashier" });
    await page.locator("#root > *").first().waitFor();
  });

  test("gives way to a newer one and can take the shop back", async ({ expect }) => {
    const { page, context, origin } = await openShop();
    const newer = await context.newPage();
    // Tells whether a page holds the shop: its requests are answered with ok only as long as no
    // other page has taken over.
    const keys = (shown: typeof page) => shown.evaluate(() => window.posData?.request({ op: "keys" }).ok);

    await page.getByRole("button", { name: /^Sign in as Cashier/ }).click();
    // Left unfinished on purpose, to be completed after the shop has gone away and come back.
    await page.getByLabel("Username", { exact: true }).fill("half typ");
    await newer.goto(origin);
    await page.getByText("The shop is open elsewhere").waitFor();
    expect([await keys(page), await keys(newer)]).toEqual([false, true]);

    await page.getByRole("button", { name: "Use it here" }).click();
    await newer.getByText("The shop is open elsewhere").waitFor();
    // The change reaches the two pages at different moments, so the pair is asked for until it
    // fits. The test's own expect is used because polling must know its test, and several run at
    // once.
    await expect.poll(async () => [await keys(page), await keys(newer)]).toEqual([true, false]);
    // What stood on its screens is there still, and the cursor in it.
    await page.keyboard.type("ed");
    // The last two letters were typed without a click, so they arrive here only if the focus came
    // back too, at the end of the text.
    expect(await page.getByLabel("Username", { exact: true }).inputValue()).toBe("half typed");
  });

  test("can be taken back with the mouse while a question is open in it", async () => {
    const { page, context, origin } = await openShop({ as: "cashier" });
    await press(page, /^Account menu/);
    await page.getByRole("menuitem", { name: "Logout" }).click();
    await page.getByText(/^Are you sure you want to logout/).waitFor();
    await (await context.newPage()).goto(origin);
    await press(page, "Use it here");
    await page.getByText("The shop is open elsewhere").waitFor({ state: "detached" });
    // Can be pressed only if the question outlived the interruption.
    await press(page, "Cancel");
  });

  test("takes everything as changed after it has lost the host for a moment", async () => {
    const { page } = await openShop();
    // Replaced whenever the page opens a socket, so it cuts the latest connection.
    let cutOff = () => {};
    await page.routeWebSocket(/bridge/, (socket) => {
      socket.connectToServer();
      cutOff = () => void socket.close();
    });
    // Only sockets opened after the route was set pass through it, so the page has to connect
    // anew.
    await page.reload();
    // Not awaited yet: the promise stays open in the page until the change is heard, and the
    // listener has to be there before the cut.
    const heard = page.evaluate(() => new Promise((resolve) => window.posData?.onExternalChange(resolve)));
    // The host speaks to a page that has its connection.
    await page.evaluate(() => window.posDesktop?.setWindowTheme?.(true));
    await page.locator("meta[name=theme-color]").waitFor({ state: "attached" });
    cutOff();
    // An empty list names no single entry. After a gap the page can't know what it has missed, so
    // it must take everything as changed.
    expect(await heard).toEqual([]);
  });

  test("hears what the host has said before an answer, however late it comes", async ({ expect }) => {
    const { page } = await openShop();
    await page.routeWebSocket(/bridge/, (socket) => {
      // Later than the page waits for.
      socket.connectToServer().onMessage((message) => setTimeout(() => socket.send(message), 1_200));
    });
    // Puts the page's timers under the test's control. The delay of 1,200 ms above runs in the
    // test's own process and stays real.
    await page.clock.install();
    await page.reload();
    // Reads the colour right after the answer. The host's message arrives late, so the colour is
    // right only if the answer has waited for it.
    const colourAfter = (isDark: boolean) =>
      page.evaluate(async (dark) => {
        await window.posDesktop?.setWindowTheme?.(dark);
        return document.querySelector<HTMLMetaElement>("meta[name=theme-color]")?.content;
      }, isDark);
    // Until then the page may not listen yet.
    await expect.poll(() => colourAfter(false)).toBe("#ffffff");
    // That hasn't put it out of step. From here on its patience lasts, however busy the PC is that runs the tests.
    await page.clock.pauseAt(Date.now() + 60_000);
    // Both colours are asked for, since a page that lags one message behind would show the colour
    // before.
    expect([await colourAfter(true), await colourAfter(false)]).toEqual(["#0b0f14", "#ffffff"]);
  });

  test("shows documents in a window of their own, whose scripts run outside the shop", async () => {
    const { page, context } = await openShop({ as: "admin" });
    const picture = "data:image/png;base64,iVBORw0KGgo=";
    // Begins to listen before the window is asked for, or its opening could be missed.
    const opened = context.waitForEvent("page");
    const answer = page.evaluate(async (dataUrl) => {
      const saved = window.posData?.request({ op: "saveImage", dataUrl });
      const reference = saved?.ok ? String(saved.value) : "";
      return window.posDesktop?.openPrintWindow?.(`<img src="${reference}"><script>var ran = true</script>`, "Ledger");
    }, picture);
    const document = await opened;
    await document.waitForLoadState();
    expect(await answer).toBe(true);
    expect(await document.title()).toBe("Ledger");
    // The document was given only the reference of the saved picture, and its window must show the
    // full data again.
    expect(await document.getAttribute("img", "src")).toBe(picture);
    // Its script has run, but under an origin of its own, which reads as "null", and without a
    // link back to the window that opened it.
    expect(await document.evaluate(() => [Reflect.get(window, "ran"), window.origin, window.opener])).toEqual([
      true,
      "null",
      null,
    ]);
    // The document is handed out once, so a reload finds nothing.
    expect((await document.reload())?.status()).toBe(404);
  });
});
