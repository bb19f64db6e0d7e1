/*
 * Lets the reading task fail with a Refusal about a backup and checks that SheetRun answers with
 * the import's own sentence.
 */
import { expect, test, vi } from "vitest";
import { Refusal } from "../../../shared/refusal";
import type { HostContext } from "../../context";
import { SheetRun } from "./sheetRun";

// Vitest hoists this above the imports, so SheetRun already loads the fake.
vi.mock("../../backup/runTask", () => ({
  startTask: () => ({
    answer: Promise.reject(new Refusal("Backup worker stopped unexpectedly (SIGKILL).")),
    stop: async () => {},
  }),
}));

test("who opens a spreadsheet reads of no backup when its process ends", async () => {
  const run = new SheetRun({ push: () => {} } as unknown as HostContext, "/lists/Stock.csv");
  await expect(run.response).rejects.toThrow("The import broke off.");
});
