import { measureAudits } from "./audits";
import { measureBackups } from "./backups";
import { breakCounters } from "./counterFaults";
import { measureCounters } from "./counters";
import { walkCounters } from "./counterWalk";
import { measureHostMemory } from "./hostMemory";
import { measureLabels } from "./labels";
import { measureLists } from "./lists";
import { LARGE, openableCopy, removeCopies, type Size, SMALL } from "./madeUpShop";
import { measureMovements } from "./movements";
import { measureNewCounter } from "./newCounter";
import { measurePhoneList } from "./phoneList";
import { measureHistory, measureStartUpLoad } from "./reading";
import { measureReportScreens } from "./reportScreens";
import { measureReports } from "./reports";
import { measureSaving } from "./saving";
import { measureImport, measureRedraw, measureSaleScreen, measureStart } from "./screens";
import { measureSelling } from "./selling";
import { killServer } from "./serverKills";

process.on("exit", removeCopies);

/** A made-up shop takes a while: it is there once a part asks for it. */
function lazily(size: Size): () => string {
  let copy: string | undefined;
  return () => {
    copy ??= openableCopy(size);
    return copy;
  };
}
const large = lazily(LARGE);
const small = lazily(SMALL);

/** All of it, or the parts that were asked for: `npm run bench -- start load`. */
const asked = process.argv.slice(2);

const parts: Record<string, () => unknown> = {
  load: () => measureStartUpLoad(large()),
  history: () => measureHistory(large()),
  saving: () => measureSaving(large(), small()),
  memory: () => measureHostMemory(large()),
  start: async () => {
    await measureStart("small shop", small(), 1.5);
    await measureSaleScreen(large(), await measureStart("large shop", large(), 2.5), 2.5);
  },
  redraw: () => measureRedraw(large()),
  selling: () => measureSelling(large()),
  lists: () => measureLists(large()),
  movements: () => measureMovements(large()),
  // Audits and the import fill the large shop further.
  backups: () => measureBackups(large()),
  audits: () => measureAudits(large()),
  reports: async () => {
    await measureReports(large());
    await measureReportScreens(large());
  },
  import: () => measureImport(large()),
  phones: measurePhoneList,
  labels: () => measureLabels(large()),
  counters: measureCounters,
  // One new way, or that of a seed that has found something: `npm run bench -- walk 17`.
  walk: () => walkCounters(asked.map(Number).find(Number.isInteger)),
  "new counter": () => measureNewCounter(large()),
};

/** What takes long and measures nothing: only when it is asked for. */
const trials: Record<string, () => unknown> = { kills: () => killServer(), faults: () => breakCounters() };

for (const [name, measure] of Object.entries(parts)) if (asked.length === 0 || asked.includes(name)) await measure();
for (const [name, tryIt] of Object.entries(trials)) if (asked.includes(name)) await tryIt();
