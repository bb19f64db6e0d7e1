import { text } from "../engine/columns";
import { family } from "./family";
import { uniqueIds } from "./uniqueIds";

/** Who works in the shop, and who of them can sign in. */
export const people = family(
  {
    employees: {
      name: "employees",
      columns: (employee) => ({
        name: text(employee.name),
        phone: text(employee.phone),
        role: text(employee.designation),
        status: text(employee.status),
      }),
    },
    users: {
      name: "users",
      columns: (account) => ({
        username: text(account.username || ""),
        name: text(account.name),
        role: text(account.role),
        password_hash: text(account.passwordHash),
        status: text(account.status),
      }),
    },
    attendance: { name: "attendance", columns: () => ({}) },
  },
  {
    pos_employees: { table: "employees", log: {} },
    pos_advance_records: { log: {} },
    // A mark is written with each press: a list of years must not be written with it.
    pos_attendance_records: { table: "attendance", mend: uniqueIds("ATT") },
    // The log takes a change of the accounts for one of the settings.
    users_list: { table: "users" },
  },
);
