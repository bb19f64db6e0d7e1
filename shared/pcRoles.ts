import type { PcRole } from "./bridge/shopPcMethods";

/** Why a PC can't be used in this way yet; nothing for what it can be. */
export function pcRoleProblem(role: PcRole): string | undefined {
  return role === "single" ? undefined : "Several billing computers can't work together yet.";
}
