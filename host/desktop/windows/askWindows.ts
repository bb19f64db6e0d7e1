import { join } from "node:path";
import { createHelperProcess } from "./helperProcess";
import type { WindowsTasks } from "./windowsWorker";

/** Asks the process in which printer drivers run. */
export const askWindows = createHelperProcess<WindowsTasks>(join(import.meta.dirname, "windowsWorker.js"));

export type AskWindows = typeof askWindows;
