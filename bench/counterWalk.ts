import { walkAtRandom } from "../host/counter/walk/randomWalk";
import { report } from "./measure";

/** Walks by a new seed, or once more by one that has found something. */
export async function walkCounters(seed = Math.floor(Math.random() * 1_000_000)): Promise<void> {
  const start = performance.now();
  const problem = await walkAtRandom(seed).then(
    () => "",
    (error: Error) => error.message,
  );
  const time = `${((performance.now() - start) / 1000).toFixed(0)} s`;
  report(`random walk ${seed}`, problem ? `a fault after ${time}` : `no fault in ${time}`, "none", problem !== "");
  if (!problem) return;
  console.log(problem);
  process.exitCode = 1;
}
