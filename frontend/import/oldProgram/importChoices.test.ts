/*
 * Checks how choices are ticked, preselected and grouped, on small made-up sources. The two
 * builders fill in only a few fields and source casts the rest away, so a function that starts to
 * read another field needs it added there.
 */
import { expect, test } from "vitest";
import type { ImportChoice, ImportPreview } from "../../../shared/import/importProtocol";
import { changeImportSelection, choicesIn, groupsOf, MANUAL_PROFILE, namesOf, usualSelection } from "./importChoices";

const choice = (id: string, entity: ImportChoice["entity"], more: Partial<ImportChoice> = {}) => ({
  id,
  entity,
  ...more,
});
/**
 * Tables are named by place, T0, T1 and so on, with 5 rows unless a test says otherwise.
 */
const source = (...tables: Partial<ImportPreview["tables"][number]>[]) =>
  ({
    profile: "Candela",
    tables: tables.map((table, index) => ({ name: `T${index}`, rowCount: 5, columns: [], ...table })),
  }) as unknown as ImportPreview;

test("ticking brings what is needed, unticking takes what needs it", () => {
  const choices = choicesIn(
    source({
      mappings: [
        choice("lines", "saleLine", { needs: ["sales", "gone"] }),
        choice("sales", "sale", { needs: ["people"] }),
        choice("people", "customer"),
      ],
    }),
    [],
  );
  // lines leads to sales and gone, then sales to people. gone is ticked although no choice has
  // that id.
  const ticked = changeImportSelection(choices, ["other"], ["lines"], true);
  expect(ticked).toEqual({
    selected: ["other", "lines", "sales", "gone", "people"],
    also: ["sales", "gone", "people"],
  });
  expect(namesOf(ticked.also, choices)).toBe("Sales receipts, gone, Customers");
  // people takes sales, and sales takes lines; gone stays because it needs none of them.
  expect(changeImportSelection(choices, ticked.selected, ["people"], false)).toEqual({
    selected: ["other", "gone"],
    also: ["sales", "lines"],
  });
  expect(changeImportSelection(choices, ticked.selected, ["lines"], true).also).toEqual([]);
});

test("everything usable is ticked at first", () => {
  const preview = source(
    {
      mappings: [
        choice("a", "sale"),
        choice("b", "user", { blockedReason: "No names" }),
        choice("c", "price", { rows: 0 }),
      ],
    },
    { entity: "customer" },
    { entity: "supplier", rowCount: 0 },
    {},
  );
  // b is blocked. c stays despite its 0 rows, since the table's 5 count here. T2 is empty and T3
  // has no entity.
  expect(usualSelection(preview)).toEqual(["a", "c", "T1"]);
});

test("kinds stand together, goods before sales, and all history in one place", () => {
  const preview = source(
    { mappings: [choice("1", "activity", { label: "Edits" }), choice("2", "sale")] },
    { mappings: [choice("3", "activity", { label: "Returns" }), choice("4", "sale"), choice("5", "product")] },
  );
  const shown = (profile: string) =>
    groupsOf(choicesIn(preview, []), profile).map(({ title, choices }) => [
      title,
      choices.map(({ id }) => id).join(""),
    ]);
  // Activities merge despite different labels, and ORDER puts the product first though it was
  // found last.
  expect(shown("Candela")).toEqual([
    ["Products", "5"],
    ["Sales receipts", "24"],
    ["Old POS history", "13"],
  ]);
  // Here each choice is keyed by its id, so five choices make five groups.
  expect(shown(MANUAL_PROFILE)).toHaveLength(5);
});
