/*
 * Keeps the role of this PC as one bare word in a file of the data folder. A missing file, an
 * empty one and one whose text isn't exactly a known role, even by a trailing line break, all read
 * as undefined.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { PcRole } from "../../shared/bridge/shopPcMethods";
import type { HostContext } from "../context";
import { writeDurableFile } from "../database/media/durableFile";

type Place = Pick<HostContext, "dataFolder">;

export const ROLES: readonly PcRole[] = ["single", "server", "counter"];

const fileOf = ({ dataFolder }: Place) => join(dataFolder, "pc-role");

/** What this PC is in its shop; undefined until somebody has chosen. */
export function pcRole(place: Place): PcRole | undefined {
  const file = fileOf(place);
  const stored = existsSync(file) ? readFileSync(file, "utf8") : "";
  return ROLES.find((role) => role === stored);
}

export function keepPcRole(place: Place, role: PcRole): void {
  writeDurableFile(fileOf(place), Buffer.from(role));
}
