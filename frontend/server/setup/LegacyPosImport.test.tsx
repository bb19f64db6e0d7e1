// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import { IN_THE_WAY } from "../../../shared/bridge/serverOperations";
import { openScreen } from "../../core/testing/openScreen";
import { LegacyPosImport } from "./LegacyPosImport";

test("what stands in a backup's way is put aside only by somebody who has read of it", async () => {
  const why = "The shop database of this PC is damaged.";
  // Plays both sides of the rule: an import without `confirmed` is refused with the `IN_THE_WAY`
  // code, and the same import with it succeeds and reports that something was put aside.
  const server = vi.fn(async ({ op, confirmed }: { op: string; confirmed?: true }) => {
    if (op === "legacyPreview")
      return { ok: true, data: { fileName: "shop.json", inTheWay: why, imported: { sales: 2 } } };
    return confirmed
      ? { ok: true, data: { imported: { sales: 2 }, isPutAside: true } }
      : { ok: false, error: why, code: IN_THE_WAY };
  });
  vi.stubGlobal("posCounter", { server, status: async () => ({ ok: true, data: {} }) });
  onTestFinished(() => void vi.unstubAllGlobals());
  const { press, texts, page } = await openScreen(<LegacyPosImport available />);
  await press("Choose backup and preview");
  expect(page.textContent).toContain(why);

  // No recovery password is typed, because a preview with `inTheWay` lifts that condition.
  // Cancelling must leave no confirmed request behind; only then is the import tried again and
  // confirmed.
  await press("Import listed data");
  await press("Cancel");
  expect(texts('[role="status"]')).toContain("Action cancelled.");
  expect(server).not.toHaveBeenCalledWith(expect.objectContaining({ confirmed: true }));
  await press("Import listed data");
  await press("Put aside and go on");
  expect(texts('[role="status"]').join()).toMatch(/^Import completed: 2 sales\..*was put aside\.$/);
});
