import { measureHostMemory } from "./hostMemory";
import { LARGE, openableCopy, removeCopies, SMALL } from "./madeUpShop";
import { measureHistory, measureStartUpLoad } from "./reading";
import { measureSaving } from "./saving";
import { measureRedraw, measureStart } from "./screens";

process.on("exit", removeCopies);

const large = openableCopy(LARGE);
const small = openableCopy(SMALL);
measureStartUpLoad(large);
measureHistory(large);
measureSaving(large, small);
await measureHostMemory(large);
await measureStart("small shop", small, 1.5);
await measureStart("large shop", large, 4);
await measureRedraw(large);
