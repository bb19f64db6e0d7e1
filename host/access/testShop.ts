import { vi } from "vitest";
import { hashPassword } from "../../shared/people/passwords";
import type { SetupAdmin, UserAccount } from "../../shared/records/account";
import type { HostContext } from "../context";
import { openTestShop as openTestDatabase, temporaryFolder } from "../database/testShop";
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

/** Hashing is slow by design, so that all tests of a file share these. */
const passwordHashes = Promise.all([hashPassword("owner-1"), hashPassword("till-22")]);

/** A shop that is set up, with an administrator (password "owner-1") and a cashier ("till-22"). */
export async function openTestShop() {
  const dataFolder = temporaryFolder();
  // The tests' PC leaves no trace of its own on this one.
  for (const name of ["XDG_STATE_HOME", "LOCALAPPDATA"]) vi.stubEnv(name, dataFolder);
  const time = { now: NOW };
  const clock = () => time.now;
  const database = openTestDatabase({ clock }, dataFolder);
  const [ownersHash, cashiersHash] = await passwordHashes;
  database.setMany({
    pos_setup_complete: "true",
    pos_setup_admin: JSON.stringify({ ...ADMIN, passwordHash: ownersHash }),
    users_list: JSON.stringify([{ ...CASHIER, passwordHash: cashiersHash }]),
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
