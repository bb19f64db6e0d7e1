import { SETUP_ADMIN_KEY, USERS_KEY } from "../../shared/people/accounts";
import { hashPassword } from "../../shared/people/passwords";
import type { Role, SetupAdmin, UserAccount } from "../../shared/records/account";

/** Every account of a test's shop has its role as username, and this password. */
export const PASSWORD = "open-sesame";

let passwordHash: Promise<string> | undefined;

/** The owner and one member of staff for each role. */
export async function accountEntries(): Promise<Record<string, unknown>> {
  passwordHash ??= hashPassword(PASSWORD);
  const hash = await passwordHash;
  const admin: SetupAdmin = {
    id: "setup-admin",
    name: "Amina Khan",
    role: "admin",
    title: "System Administrator",
    initials: "AK",
    gradient: "from-blue-600 to-indigo-700",
    username: "admin",
    passwordHash: hash,
  };
  const staff = (["manager", "cashier", "custom"] satisfies Role[]).map(
    (role, index): UserAccount => ({
      id: `staff-${role}`,
      name: ["Bilal Ahmed", "Sana Malik", "Omar Farooq"][index] ?? role,
      email: `${role}@example.com`,
      username: role,
      passwordHash: hash,
      role: role.charAt(0).toUpperCase() + role.slice(1),
      status: "Active",
    }),
  );
  return { [SETUP_ADMIN_KEY]: admin, [USERS_KEY]: staff };
}
