import type { StoredRecord } from "../../shared/records/common";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import type { ServerLink } from "./serverLink";

const LISTS = ["pos_products", "pos_customers", "pos_suppliers"] as const;
const PAGE = 20_000;

/**
 * Before the shared shop is copied over this PC's own: whatever would be lost has to be there already. An upgrade brings
 * everything over at once, sales included, so that goods and people speak for all of it.
 */
export async function checkOwnRecords({ database }: HostContext, link: ServerLink): Promise<void> {
  // What an earlier pairing has copied is no loss, and neither is what an upgrade has brought over.
  if (database.queries.counterWork.note("mirrored")) return;
  const own = new Set(
    LISTS.flatMap((key) => {
      const records = JSON.parse(database.get(key) ?? "[]") as StoredRecord[];
      return records.map((record) => nameOf(key, record));
    }),
  );
  for (let after = 0, more = own.size > 0; more; ) {
    const page = await link.ask("feed", { part: "shop", after, limit: PAGE });
    for (const { key, data } of page.rows) if (data && isIn(LISTS, key)) own.delete(nameOf(key, JSON.parse(data)));
    ({ more, revision: after } = page);
  }
  if (own.size === 0) return;
  throw new Refusal(
    `${own.size} products, customers or suppliers of this PC are not in the shop database. Bring them in first: here they would be lost.`,
  );
}

const isIn = <Name extends string>(names: readonly Name[], name: string): name is Name =>
  names.some((each) => each === name);

/** Two shops number their records alike. */
const nameOf = (key: string, { id, name }: StoredRecord) => `${key} ${id} ${name}`;
