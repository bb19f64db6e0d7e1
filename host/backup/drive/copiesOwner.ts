import { randomUUID } from "node:crypto";
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { machineId } from "../../access/machineId";
import type { HostContext } from "../../context";
import { writeDurableFile } from "../../database/media/durableFile";

const noteOf = ({ dataFolder }: HostContext) => join(dataFolder, "google-drive-owner");

/** Under which name the copies of this PC lie in Google Drive: several shops can share an account. */
export async function copiesOwner(context: HostContext): Promise<string> {
  const note = noteOf(context);
  return existsSync(note) ? readFileSync(note, "utf8") : machineId(context.dataFolder);
}

/** There is another shop on this PC: the copies that lie there already count as another PC's from now on. */
export const beginNewCopies = (context: HostContext): void =>
  writeDurableFile(noteOf(context), Buffer.from(randomUUID()));
