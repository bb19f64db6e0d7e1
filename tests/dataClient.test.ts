/*
 * Checks that the screens show what is really stored: after changes made behind them, after writes
 * that fail, and without any host. The first test routes the page's socket through itself, so it
 * can push a message to the page and cut the connection. The second makes the same switch fail
 * twice, once by a lock on the database and once by a missing session. The third serves the built
 * screens alone, goes through the setup and expects a changed switch to outlive a reload.
 */
import { join } from "node:path";
import Database from "better-sqlite3";
import type { Page, WebSocketRoute } from "playwright-core";
import { preview } from "vite";
import { describe, expect, test } from "vitest";
import type { HostMessage } from "../shared/bridge/greeting";
import { atEnd } from "./helper/host";
import { openBrowserContext, openShop, store } from "./helper/shop";

/**
 * The exact name keeps the locator from also matching switches whose longer names contain this
 * word.
 */
const right = (page: Page) => page.getByRole("switch", { name: "Customers", exact: true });

describe.concurrent("the screens", () => {
  test("show at once what has changed behind them, and never an old value again", async ({ expect }) => {
    // The inner quotes belong to the value, which is stored as JSON text. With the clock on 14
    // March this day lies one behind, so a sale on it leaves a close pending.
    const entries = { pos_business_day: '"2026-03-13"' };
    const { page } = await openShop({ as: "admin", now: "2026-03-14T10:30:00+05:00", entries });
    const sockets: WebSocketRoute[] = [];
    // A route catches just the sockets opened after it is set, hence the reload below. Connecting
    // to the server keeps the normal traffic flowing.
    await page.routeWebSocket(/bridge/, (opened) => {
      opened.connectToServer();
      sockets.push(opened);
    });
    await page.reload();
    await expect.poll(() => sockets.length).toBe(1);
    // The handle points to the live array in the page, which the observer goes on filling until it
    // is read at the end. An old name that came back even briefly would stand there as an extra
    // entry, which a look at the final screen would miss.
    const shown = await page.getByTitle("Karachi Corner Store").evaluateHandle((name) => {
      const texts = [name.textContent];
      const note = () => texts.push(name.textContent);
      new MutationObserver(note).observe(name, { subtree: true, childList: true, characterData: true });
      return texts;
    });

    // Past the client's cache, as the host itself writes; then the host's message.
    const sale = { id: "INV-1", total: 50, businessDate: "2026-03-13", time: "2026-03-13T09:00:00.000Z" };
    const changed = { biz_name: "Lahore Corner Store", pos_completed_orders: [sale] };
    await store(page, changed);
    // The message carries the names of the changed keys and not their values, so the new name can
    // reach the screen only if the page reads the store again.
    const message: HostMessage = { say: "push", name: "posData.onExternalChange", value: Object.keys(changed) };
    sockets[0]?.send(JSON.stringify(message));
    await page.getByText("Lahore Corner Store").waitFor();
    await page.getByText("Day Close of 13 Mar 2026 is pending.").waitFor();

    // This time the test pushes no message. The value is stored before the socket closes, so that
    // the page finds it when it recovers from the lost connection.
    await store(page, { biz_name: "Multan Corner Store" });
    await sockets[0]?.close();
    await page.getByText("Multan Corner Store").waitFor();
    expect(await shown.jsonValue()).toEqual(["Karachi Corner Store", "Lahore Corner Store", "Multan Corner Store"]);
  });

  test("show what is stored when a write has failed or was refused, and say why", async ({ expect }) => {
    const { page, origin, folder } = await openShop({ as: "admin" });
    await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
    await page.goto(`${origin}/settings?tab=roles`);
    const before = await right(page).isChecked();

    const otherTask = new Database(join(folder, "pos.db"));
    // Takes SQLite's write lock at once, without writing anything, so the click below meets a busy
    // database.
    otherTask.exec("BEGIN IMMEDIATE");
    await right(page).click();
    await page.getByText("Nothing was saved, because another task of the shop is writing.").waitFor();
    // Polled, because the switch may show the new state for a moment before the failure takes it
    // back.
    await expect.poll(() => right(page).isChecked()).toBe(before);
    // Closing ends the open transaction and frees the lock. Otherwise the next click would fail
    // for the same reason as the first.
    otherTask.close();

    // Ends the session without a reload, so the switch stays on the screen and can still be
    // clicked.
    await page.evaluate(() => window.posDesktop?.setSession?.(null));
    await right(page).click();
    await page.getByText("Only the administrator can change accounts and permissions.").waitFor();
    await expect.poll(() => right(page).isChecked()).toBe(before);
  });

  test("run on the browser's own store where there is no host, from the setup on", async () => {
    // Serves the finished build in dist/screens, which must exist already. Port 0 lets the system
    // choose a free one, so the address is read from resolvedUrls.
    const server = await preview({ configFile: false, build: { outDir: "dist/screens" }, preview: { port: 0 } });
    atEnd(() => server.close());
    const page = await (await openBrowserContext()).newPage();
    // An uncaught error in the page breaks no step by itself, so it is handed to atEnd as a
    // rejection.
    page.on("pageerror", (error) => atEnd(() => Promise.reject(error)));
    await page.goto(server.resolvedUrls?.local[0] ?? "");
    const press = (name: string) => page.getByRole("button", { name }).click();

    await press("Get Started");
    await page.getByText("Grocery").click();
    await page.getByRole("checkbox").check();
    await page.getByLabel("Shop / Business Name").fill("Preview Store");
    await page.getByLabel("Owner Name").fill("Amina Khan");
    await page.getByPlaceholder("Phone number").fill("3001234567");
    await press("Continue");
    await page.getByLabel("Email Address").fill("amina@example.com");
    await press("Continue");
    await page.getByLabel("Username").fill("amina");
    for (const field of await page.locator("input[type=password]").all()) await field.fill("Long-Secret-77!");
    await press("Continue");
    await press("Begin Installation");

    await page.getByPlaceholder("Enter your username").fill("amina");
    await page.getByPlaceholder("Enter your password").fill("Long-Secret-77!");
    await press("Sign In");
    await page.getByTitle("Preview Store").waitFor();

    await press("Settings");
    await page.getByRole("tab", { name: "Roles & Permissions" }).click();
    const before = await right(page).isChecked();
    await right(page).click();
    await page.reload();
    expect(await right(page).isChecked()).toBe(!before);
  });
});
