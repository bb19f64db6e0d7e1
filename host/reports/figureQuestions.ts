import type { FigureName } from "../../shared/bridge/figureMethods";

/** A question to a thread for figures. `now` is the host's clock, in milliseconds. */
export interface Question {
  number: number;
  now: number;
  name: FigureName | "file";
  asked: unknown;
}

export type Answer = { number: number } & ({ value: unknown } | { refusal: string } | { fault: unknown });

/** Said to whoever asked for what was then asked for with something else. */
export const OUTDATED = "These figures were asked for anew.";
