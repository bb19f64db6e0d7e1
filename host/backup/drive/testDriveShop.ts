/*
 * Joins a test shop to an imitation of Google through environment variables and signs its
 * administrator in. Its browser is a plain fetch that follows the redirects, and the text of the
 * page where it ends is added to pages.
 */
import { onTestFinished, vi } from "vitest";
import { asAdmin } from "../../access/testShop";
import { sessionMethods } from "../../signIn/session";
import { openShopWithBackups } from "../testBackups";
import { driveMethods } from "./driveMethods";
import { openGoogle } from "./testGoogle";

/** For tests: a shop whose administrator is signed in, with a browser that Google can be opened in. */
export async function openDriveShop() {
  const google = await openGoogle();
  onTestFinished(google.close);
  for (const [name, value] of Object.entries(google.environment)) vi.stubEnv(name, value);
  const shop = await openShopWithBackups();
  const { context } = shop;
  // Spaces and capitals are there on purpose: connecting with the plain form must still match.
  context.database.set("pos_admin_email", " Shop@Example.com ");
  await sessionMethods.login(context, asAdmin);
  const pages: string[] = [];
  context.desktop.opener.openLink = async (address) =>
    void fetch(address).then(async (page) => pages.push(await page.text()));
  return { ...shop, google, pages, connect: () => driveMethods.connectGoogleDrive(context, "shop@example.com") };
}
