// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { openRealShop } from "../testing/realShop";
import { sharedRows } from "./storeClient";
import { takeRows } from "./takeRows";

test("records from elsewhere join the held lists without another read of them", async () => {
  const customer = (id: number, name: string) => ({ id, name, phone: "" });
  const shop = await openRealShop({ pos_customers: [customer(1, "Aslam"), customer(2, "Bano")] });
  expect(sharedRows("pos_customers")).toHaveLength(2);
  // Watched only once the list is held, so that the first read doesn't count.
  const asked = vi.spyOn(window.posData as NonNullable<typeof window.posData>, "requestAsync");

  const row = (id: number, name?: string) => ({
    ...{ key: "pos_customers" as const, id: String(id), front: true as const },
    data: name === undefined ? null : JSON.stringify(customer(id, name)),
  });
  // One record of each kind: 2 is changed, 3 is new, and 1 has null as its data, which removes it.
  const changed = shop.database.mirror([row(2, "Bano Bibi"), row(3, "Chand"), row(1)], (_key, record) => record);
  const rows = changed.get("pos_customers");
  if (!rows) throw new Error("Nothing has changed.");
  await takeRows({ pos_customers: rows });

  // The new record goes to the front while the changed one keeps its place among those held: 1, 2
  // becomes 3, 2.
  expect(sharedRows("pos_customers").map(({ name }) => name)).toEqual(["Chand", "Bano Bibi"]);
  expect(sharedRows("pos_customers")).toEqual(shop.value("pos_customers"));
  // A list that could not be changed in place would have been read again here.
  expect(asked).not.toHaveBeenCalled();
});
