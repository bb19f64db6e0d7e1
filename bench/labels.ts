/*
 * Times how long 2,000 labels take to reach the printing program, once for 40 articles and once
 * for 500, with small scripts in place of lp and lpstat.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { openShopDatabase } from "../host/database/open";
import { NOW } from "./madeUpShop";
import { reportLimit } from "./measure";
import { openBenchPage } from "./screens";

const LABELS = 2_000;
/**
 * That makes 50 copies of each of 40 articles, or 4 of each of 500. A number that doesn't divide
 * 2,000 would ask for a fraction of a copy.
 */
const ARTICLES = [40, 500];

/** A label printer that takes everything at once. */
const PROGRAMS = {
  lp: 'cat > /dev/null; echo "request id is Zebra-1 (1 file(s))"',
  lpstat: 'if [ "$1" = "-e" ]; then echo Zebra; fi',
};

/** A delivery's labels, until they are on their way to the printer. */
export async function measureLabels(folder: string): Promise<void> {
  const programs = join(folder, "programs");
  mkdirSync(programs, { recursive: true });
  for (const [name, script] of Object.entries(PROGRAMS)) {
    writeFileSync(join(programs, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  }
  // In front of the others, so that these scripts are found before the system's own. It holds for
  // the rest of this process.
  process.env.PATH = programs + delimiter + process.env.PATH;
  const shop = openShopDatabase(folder, { clock: () => NOW });
  // Must be the name that the lpstat script tells.
  shop.set("printer_label", "Zebra");
  shop.close();

  const { page, close } = await openBenchPage(folder);
  for (const articles of ARTICLES) {
    const times = await page.evaluate(([count, copies]) => window.printLabels(count, copies), [
      articles,
      LABELS / articles,
    ] as const);
    reportLimit(`${LABELS} labels of ${articles} articles`, times.whole / 1_000, 5, "s");
    reportLimit("  longest wait for an answer to a key", times.longestTask, 100, "ms");
  }
  await close();
}
