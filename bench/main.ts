import { measureHostMemory } from "./hostMemory";
import { measureLists } from "./lists";
import { LARGE, openableCopy, removeCopies, SMALL } from "./madeUpShop";
import { measureHistory, measureStartUpLoad } from "./reading";
import { measureSaving } from "./saving";
import { measureImport, measureRedraw, measureSaleScreen, measureStart } from "./screens";
import { measureSelling } from "./selling";

process.on("exit", removeCopies);

const large = openableCopy(LARGE);
const small = openableCopy(SMALL);

const parts: Record<string, () => unknown> = {
  load: () => measureStartUpLoad(large),
  history: () => measureHistory(large),
  saving: () => measureSaving(large, small),
  memory: () => measureHostMemory(large),
  start: async () => {
    await measureStart("small shop", small, 1.5);
    await measureSaleScreen(large, await measureStart("large shop", large, 2.5), 2.5);
  },
  redraw: () => measureRedraw(large),
  selling: () => measureSelling(large),
  lists: () => measureLists(large),
  import: () => measureImport(large),
};

/** All of it, or the parts that were asked for: `npm run bench -- start load`. */
const asked = process.argv.slice(2);
for (const [name, measure] of Object.entries(parts)) if (asked.length === 0 || asked.includes(name)) await measure();
