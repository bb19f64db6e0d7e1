/*
 * Follows changes that are laid aside, accepted and then written piece by piece, with a shop that
 * closes, sells or refuses in between. A batch has to be kept, then accepted with its exact number
 * of records, before `writeNext` touches the list.
 */
import { expect, test } from "vitest";
import { openTestShop, temporaryFolder } from "../testShop";

/**
 * The SKU and barcode follow from the id, so two soaps clash only where a test gives one the SKU
 * of another.
 */
const soap = (id: number, more: object = {}) =>
  JSON.stringify({ id, productId: 1001, sku: `S-${id}`, barcode: `S-${id}`, price: 120, cost: 90, stock: 5, ...more });
const soaps = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, place) => soap(from + place));

function shopIn(folder = temporaryFolder()) {
  const shop = openTestShop({}, folder);
  return {
    ...shop,
    folder,
    stocks: () =>
      new Map(
        (JSON.parse(shop.get("pos_variants") ?? "[]") as { id: number; stock: number }[]).map((v) => [v.id, v.stock]),
      ),
  };
}

test("what was taken over arrives whole, though the shop is closed halfway, and nothing else does", () => {
  const shop = shopIn();
  shop.set("pos_variants", `[${soap(1)}]`);
  shop.staged.keep("file", { pos_variants: { upsert: [soap(1, { stock: 7 }), ...soaps(2, 600)] } });
  shop.staged.keep("given up", { pos_variants: { upsert: soaps(700, 710) } });
  expect(shop.staged.writeNext()).toBe(false);
  // The size must equal the number of records kept, 600 here, so a batch of which a part was lost
  // is refused whole.
  expect(() => shop.staged.accept({ batch: "file", size: 900 })).toThrow("Nothing was saved. Try again.");
  shop.staged.accept({ batch: "file", size: 600 });
  expect(shop.staged.unwrittenKeys()).toEqual(["pos_variants"]);
  expect(shop.staged.writeNext()).toBe(true);
  // One call writes a single piece of at most 250 records, so the shop closes with the rest still
  // waiting in its file.
  expect(shop.stocks().size).toBeLessThan(600);
  shop.close();

  const again = shopIn(shop.folder);
  while (again.staged.writeNext());
  again.staged.forget();
  expect([again.stocks().size, again.stocks().get(1), again.staged.unwrittenKeys()]).toEqual([600, 7, []]);
  // `forget` has removed these 11 records, as their batch was never accepted, so the sizes no
  // longer agree.
  expect(() => again.staged.accept({ batch: "given up", size: 11 })).toThrow("Nothing was saved.");
});

test("what is sold before it is written stays sold", () => {
  const shop = shopIn();
  shop.set("pos_variants", `[${soap(1)}]`);
  shop.staged.keep("file", { pos_variants: { upsert: [soap(1, { stock: 7 }), soap(2), soap(3)] } });
  shop.staged.accept({ batch: "file", size: 3 });
  // Soap 1 no longer has the text noted by `keep`, and soap 2 was noted as new but now exists.
  // Both are skipped, and only soap 3 is written.
  shop.patch({ pos_variants: { upsert: [soap(1, { stock: 6 }), soap(2, { stock: 4 })] } });
  while (shop.staged.writeNext());
  expect([...shop.stocks()].sort()).toEqual([
    [1, 6],
    [2, 4],
    [3, 5],
  ]);
});

// Each refusal comes from `keep` itself, before anything is accepted: a SKU already in use, a
// required column left empty, and a list that cannot be staged.
test("what the shop's rules forbid is refused while nothing has changed", () => {
  const shop = shopIn();
  shop.set("pos_variants", `[${soap(1)}]`);
  expect(() => shop.staged.keep("file", { pos_variants: { upsert: [soap(2, { sku: "S-1" })] } })).toThrow("S-1");
  expect(() => shop.staged.keep("file", { pos_customers: { upsert: ['{"id":1}'] } })).toThrow("needs a name");
  const entry = JSON.stringify({ id: "log-1", action: "created" });
  expect(() => shop.staged.keep("file", { pos_activity_log: { upsert: [entry] } })).toThrow("row by row");
});
