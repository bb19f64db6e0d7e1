/*
 * Starts a script that exits at once, so startProgram gives up early instead of waiting out its
 * minute, and compares the advice in the two refusals.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../../database/testShop";
import { startProgram } from "./askProgram";

test("a shop server that could not start points to its diary only where it has written one", async () => {
  const dataFolder = temporaryFolder();
  const program = join(dataFolder, "broken.js");
  writeFileSync(program, "process.exit(1)");
  await expect(startProgram({ dataFolder, program })).rejects.toThrow("could not start. Restart this PC");
  mkdirSync(join(dataFolder, "shop-server"), { recursive: true });
  writeFileSync(join(dataFolder, "shop-server/host.log"), "The database is damaged.");
  // The failed child was forgotten, so this call starts another. The log's age decides, not its
  // text: just written, it is well within the two minutes that notStarted allows.
  await expect(startProgram({ dataFolder, program })).rejects.toThrow("stands in its host.log");
});
