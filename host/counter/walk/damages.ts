import { rmSync, truncateSync } from "node:fs";
import type { Dice } from "../../../shared/testing/dice";
import type { TestServer } from "../../shopServer/testServer";

/** An article gets a photo, whose file is damaged on the server PC before any counter has copied it. */
export async function damagePhoto({ shop, store, fill }: TestServer, article: string, dice: Dice): Promise<string> {
  const bytes = Buffer.from(`photo ${dice.below(1e9)} of article ${article}`);
  const image = shop.pictures.save(`data:image/png;base64,${bytes.toString("base64")}`);
  const file = shop.pictures.resolve(image) ?? "";
  const harms = { lost: () => rmSync(file), empty: () => truncateSync(file), half: () => truncateSync(file, 9) };
  const [kind, harm] = dice.pick(Object.entries(harms));
  harm();
  await fill({ pos_products: [{ ...store.list("pos_products").get(article)?.record, image }] });
  return kind;
}

/** The server fails at every new bill of a counter, and at nothing else, until the answered function is called. */
export async function failAtBills({ store }: TestServer, counter: string): Promise<() => Promise<unknown>> {
  await store.query(
    `ALTER TABLE records ADD CONSTRAINT damaged
     CHECK (list <> 'pos_completed_orders' OR counter <> '${counter}') NOT VALID`,
  );
  return () => store.query("ALTER TABLE records DROP CONSTRAINT damaged");
}
