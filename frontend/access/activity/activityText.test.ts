/*
 * Checks the text, export, paging and filter rules of the activity log without rendering anything.
 * Most cases start from one edited variant entry and change only the values or fields they are
 * about. The expected strings fix exact labels, separators and order, so a change to the label
 * table or to the summary rules shows up here first.
 */
import { describe, expect, it } from "vitest";
import type { ShownActivity } from "../../../shared/bridge/activityMethods";
import { activityCsv } from "./activityCsv";
import { activityDetails, entityLabel, flatten, humanLabel, summaryLine } from "./activityText";
import { collectActivity } from "./collectActivity";
import { filterOf } from "./useActivityLog";

/**
 * `more` is spread last, so it can replace any default, including `metadata` built from the first
 * two arguments.
 */
function entry(oldValue: unknown, newValue: unknown, more: Partial<ShownActivity> = {}): ShownActivity {
  return {
    id: "a1",
    userId: "u1",
    userName: "Sana",
    userRole: "cashier",
    action: "edited",
    entity: "pos_variants",
    entityId: "7",
    context: {},
    metadata: { oldValue, newValue },
    createdAt: "2026-03-10T05:00:00.000Z",
    read: false,
    ...more,
  };
}

describe("the activity log", () => {
  it("names the counters in the export of a shop that has some", () => {
    // One counter is enough to add the column for all rows. The entry without one gets an empty
    // cell, which keeps the columns aligned.
    const [own, other] = [
      entry({ price: 1 }, { price: 2 }),
      entry({ price: 2 }, { price: 3 }, { counter: "Counter 2" }),
    ];
    const lines = (entries: ShownActivity[]) => activityCsv(entries).trim().split("\r\n");
    expect(lines([own])[0]).toMatch(/"Changes"$/);
    expect(lines([own, other]).map((line) => line.split(",").at(-1))).toEqual(['"Counter"', '""', '"Counter 2"']);
  });

  // "constructor" guards the label lookup: on a plain object that name would find an inherited
  // function instead of nothing.
  it.each([
    ["pos_completed_orders", "Completed orders"],
    ["lowStockLimit", "Low Stock Limit"],
    ["price-changed", "Price changed"],
    ["qty", "Quantity"],
    ["constructor", "Constructor"],
  ])("names %s %s", (name, label) => expect(humanLabel(name)).toBe(label));

  it("lists nested values by where they stand, and never a secret", () => {
    // The items cover each way to be identified: by id with the name in brackets, by SKU, by name
    // alone, and by position, where the text at index 3 becomes "Item 4". The third item is absent
    // from the result because its label contains "hash", which the secret pattern matches in any
    // case.
    const value = {
      total: 1234.5,
      paid: true,
      note: "",
      pin: "1234",
      apiToken: "t",
      private_key: "k",
      items: [
        { id: 5, name: "Tea", qty: 2 },
        { sku: "S-1", login: { passwordHash: "h" } },
        { name: "Hashmi rice", qty: 1 },
        "loose",
      ],
    };
    expect(Object.fromEntries(flatten(value))).toEqual({
      Total: "1,234.5",
      Paid: "Yes",
      Note: "—",
      "Items / Item 5 (Tea) / Reference": "5",
      "Items / Item 5 (Tea) / Name": "Tea",
      "Items / Item 5 (Tea) / Quantity": "2",
      "Items / Item S-1 / SKU": "S-1",
      "Items / Item 4": "loose",
    });
  });

  // The last case has only a reference, a time and an empty note. The first two are filtered as
  // saying little, and the note equals the mark for a missing value, so no field is left and the
  // action stands in.
  it.each([
    ["both values of what changed", { price: 900 }, { price: 950 }, "Price: 900 → 950"],
    ["new values alone", null, { id: 1, name: "Tea", unit: "kg", size: "L", brand: "B" }, "Unit: kg · Size: L"],
    ["old values alone", { unit: "kg" }, null, "Unit: kg"],
    ["stock and money first", { unit: "kg", stock: 4 }, { unit: "g", stock: 5 }, "Stock quantity: 4 → 5"],
    ["the action when nothing else is worth saying", null, { id: 1, createdAt: "x", note: "" }, "Edited"],
  ])("sums up with %s", (_what, before, after, line) => expect(summaryLine(entry(before, after))).toBe(line));

  it("names the record of an entry, also of one that an old backup brought", () => {
    // The product name from the context wins over the record's own name, hence "Tea" and not
    // "Red".
    const product = { context: { productName: "Tea", sku: "T-1" } };
    expect(entityLabel(entry(null, { name: "Red" }, product))).toBe("Variants · Tea · T-1");
    expect(entityLabel(entry({ name: "Ali" }, null, { entity: "pos_customers" }))).toBe("Customers · Ali");
    // The cast gets past the type, which demands both fields, to imitate stored entries that lack
    // them.
    const bare = { ...entry(null, null), context: undefined, metadata: undefined } as unknown as ShownActivity;
    expect([entityLabel(bare), activityDetails(bare), summaryLine(bare)]).toEqual(["Variants", [], "Edited"]);
  });

  it("exports cells that no spreadsheet runs", () => {
    // Without trimming, two lines also prove that the export ends without a line break. The name
    // that begins with a minus gets an apostrophe in front, and quotes inside a cell are doubled.
    const lines = activityCsv([entry({ note: "a" }, { note: 'say "b"' }, { userName: "-Ali" })]).split("\r\n");
    expect(lines).toHaveLength(2);
    expect(lines[0]).toBe('"Time","User","Role","Action","Record","Changes"');
    expect(lines[1]).toMatch(/,"'-Ali","cashier","Edited","Variants","Note: a -> say ""b"""$/);
  });

  it("exports every page", async () => {
    const asked: number[] = [];
    // Answers like a log of 250 entries: 100, 100, then 50. The loop stops after offset 200
    // because 200 + 100 reaches the total, so no fourth, empty page is asked for.
    const query = async ({ offset, limit }: { offset: number; limit: number }) => {
      asked.push(offset);
      return { rows: Array(Math.min(limit, 250 - offset)).fill(entry(null, null)), total: 250, users: [] };
    };
    expect(await collectActivity(query, {})).toHaveLength(250);
    expect(asked).toEqual([0, 100, 200]);
  });

  it("takes in the whole last day", () => {
    const choice = { role: "", userId: "", action: "", from: "2026-03-10", to: "2026-03-10", unreadOnly: false };
    // The same day at both ends gives a span of 24 hours, with midnight taken at +05:00. The blank
    // choices must leave no keys behind.
    const [from, to] = ["2026-03-10T00:00:00+05:00", "2026-03-11T00:00:00+05:00"].map(Date.parse);
    expect(filterOf(choice)).toEqual({ from, to, unreadOnly: false });
  });
});
