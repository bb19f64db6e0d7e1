/*
 * Runs whole imports of small made-up files into a temporary shop and checks whether they are
 * taken for a known program, taken for a new one, or answered with a question. The files number
 * their people from 1, so files of different programs have the same row ids and only the names can
 * tell them apart. Each test builds on the shop that its earlier imports have left behind.
 */
import { expect, test } from "vitest";
import type { ImportEntity, SentMapping } from "../../../../shared/import/importProtocol";
import { openTestShop, readList, temporaryFolder } from "../../../database/testShop";
import { madeUpSource, madeUpTable, runImport } from "../testSource";

const mapped = (sourceTable: string, targetEntity: ImportEntity, columns: Record<string, string>, references = {}) => ({
  id: `manual-${targetEntity}`,
  sourceTable,
  targetEntity,
  idColumn: "Id",
  columns,
  references,
});

const MAPPINGS: SentMapping[] = [
  mapped("People", "customer", { name: "Name" }),
  mapped("Debts", "ledger", { partyId: "Person", amount: "Amount", date: "Day" }, { partyId: "People" }),
];

/** A file of a program whose tables are like those of many others: its customers, and a debt of 100 for each of them. */
const fileOf = (...names: string[]) =>
  madeUpSource([
    madeUpTable(
      "People",
      "Id Name",
      names.map((name, index) => [index + 1, name]),
    ),
    madeUpTable(
      "Debts",
      "Id Person Amount Day",
      names.map((_, index) => [index + 1, index + 1, "100", "2024-02-03"]),
    ),
  ]);

function openShop() {
  const folder = temporaryFolder();
  const shop = openTestShop({}, folder);
  type Chosen = { program?: number; selected?: string[]; mode?: "replace" };
  return {
    shop,
    take: (source: ReturnType<typeof fileOf>, chosen: Chosen = {}) =>
      runImport(source, folder, { mappings: MAPPINGS, selected: MAPPINGS.map(({ id }) => id ?? ""), ...chosen }),
    // A debt lies in the shop as a negative balance; the sign is turned so that a debt of 100
    // reads as 100.
    accounts: () =>
      readList(shop, "pos_customers").map(({ name, balance }: { name: string; balance: number }) => [name, -balance]),
  };
}

test("two programs with equal tables keep their people and debts apart, and so do their newer files", async () => {
  const { shop, take, accounts } = openShop();
  const debtsAlone = { selected: ["manual-ledger"] };
  await take(fileOf("Ali", "Bano"));
  const before = shop.entries();
  const asked = {
    type: "question",
    question: { programs: [{ program: 1, names: ["Ali", "Bano"] }], another: 2, names: ["Chand", "Dawood"] },
  };
  // Rows 1 and 2 are known as Ali and Bano, so both names differ and none agrees: program 1 is
  // ruled out and the import asks.
  expect((await take(fileOf("Chand", "Dawood"))).last).toEqual(asked);
  // The people are only referred to.
  expect((await take(fileOf("Chand", "Dawood"), debtsAlone)).last).toEqual(asked);
  expect(shop.entries()).toEqual(before);

  await take(fileOf("Chand", "Dawood"), { program: 2 });
  // Row 3 has no record yet and isn't compared. Rows 1 and 2 agree with program 2 and differ from
  // program 1, so nobody is asked and only Ehsan is new.
  await take(fileOf("Chand", "Dawood", "Ehsan"));
  await take(fileOf("Ali", "Bano", "Farah"));
  expect(accounts()).toEqual(["Ali", "Bano", "Chand", "Dawood", "Ehsan", "Farah"].map((name) => [name, 100]));

  // Without a name to go by, it could be either.
  const nameless = madeUpSource([madeUpTable("Debts", "Id Person Amount Day", [[9, 1, "50", "2024-02-03"]])]);
  expect((await take(nameless, debtsAlone)).last).toMatchObject({
    question: { programs: [{ program: 1 }, { program: 2, names: ["Chand", "Dawood", "Ehsan"] }], another: 3 },
  });
  // Person 1 of program 2 is Chand, whose 100 becomes 150, while Ali, who is person 1 of program
  // 1, stays at 100.
  await take(nameless, { ...debtsAlone, program: 2 });
  expect(accounts().slice(0, 3)).toEqual([
    ["Ali", 100],
    ["Bano", 100],
    ["Chand", 150],
  ]);
});

test("names that were changed in the shop are no other program, nor is what replaces everything", async () => {
  const { shop, take, accounts } = openShop();
  await take(fileOf("Ali", "Bano", "Chand"));
  const customers = readList(shop, "pos_customers");
  shop.set("pos_customers", JSON.stringify([{ ...customers[0], name: "Ali from the corner" }, ...customers.slice(1)]));
  // One name differs and two agree, which still passes as the same program; only Dawood is added.
  await take(fileOf(" ali", "Bano", "Chand", "Dawood"));
  expect(accounts()).toHaveLength(4);
  // Records in lists that are being replaced don't count as known, so there is nothing to compare
  // and no question.
  await take(fileOf("Ehsan", "Farah", "Gul"), { mode: "replace" });
  expect(accounts()).toEqual(["Ehsan", "Farah", "Gul"].map((name) => [name, 100]));
});
