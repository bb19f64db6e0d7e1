import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { onTestFinished, vi } from "vitest";
import { hashPassword } from "../../shared/people/passwords";
import type { SetupAdmin, UserAccount } from "../../shared/records/account";
import type { HostContext } from "../context";
import { openShopDatabase } from "../database/open";
import { standInDesktop } from "../desktop/standIn";

const NOW = Date.parse("2026-03-10T09:00:00+05:00");

export const ADMIN: SetupAdmin = {
  id: "setup-admin-1",
  name: "Ayesha Khan",
  role: "admin",
  title: "System Administrator",
  initials: "AK",
  gradient: "from-blue-600 to-indigo-700",
  username: "ayesha",
};
export const CASHIER: UserAccount = {
  id: "u-1",
  name: "Bilal",
  email: "",
  username: "Bilal",
  role: "Cashier",
  status: "Active",
};

/** A shop that is set up, with an administrator (password "owner-1") and a cashier ("till-22"). */
export async function openTestShop() {
  const dataFolder = mkdtempSync(join(tmpdir(), "access-"));
  // The tests' PC leaves no trace of its own on this one.
  for (const name of ["XDG_STATE_HOME", "LOCALAPPDATA"]) vi.stubEnv(name, dataFolder);
  const time = { now: NOW };
  const clock = () => time.now;
  const database = openShopDatabase(dataFolder, { clock });
  onTestFinished(() => {
    database.close();
    rmSync(dataFolder, { recursive: true });
  });
  database.setMany({
    pos_setup_complete: "true",
    pos_setup_admin: JSON.stringify({ ...ADMIN, passwordHash: await hashPassword("owner-1") }),
    users_list: JSON.stringify([{ ...CASHIER, passwordHash: await hashPassword("till-22") }]),
  });
  const context: HostContext = {
    database,
    clock,
    dataFolder,
    session: { user: null, pendingAccountId: null },
    desktop: standInDesktop(),
    mainWindow: { showDocument: async () => false, setTheme() {} },
    log: { info() {}, error() {} },
    push() {},
  };
  return { context, database, time };
}

export const asAdmin = { username: "AYESHA", password: "owner-1", role: "admin" };
export const asCashier = { username: "bilal", password: "till-22", role: "cashier" };
