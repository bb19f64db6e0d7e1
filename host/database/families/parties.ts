import { text } from "../engine/columns";
import { family, type RecordTable } from "./family";

const party: Omit<RecordTable, "name"> = {
  columns: (record) => ({
    name: text(record.name),
    phone: text(record.phone),
    address: text(record.address),
    email: text(record.email),
  }),
  /** The balance is summed from the ledger; what a screen sends of it is its own last reading. */
  kept({ balance: _, ...own }) {
    return own;
  },
};

/** Whom the shop sells to and buys from. */
export const parties = family(
  { customers: { name: "customers", ...party }, suppliers: { name: "suppliers", ...party } },
  {
    pos_customers: { table: "customers", log: {} },
    pos_suppliers: { table: "suppliers", log: {} },
  },
);
