import { createHash, randomUUID } from "node:crypto";
import { mkdirSync, readFileSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { writeDurableFile } from "../database/media/durableFile";
import { folderOfThisPc } from "../dataFolder";
import { runProgram } from "../desktop/programs";

const FORM = /^[0-9A-F]{24}$/;

const known = new Map<string, Promise<string>>();

/**
 * A name for this PC that stays the same for good and does not travel with a copy of the shop's data. The first one is
 * kept, for recovery codes belong to it: the system may name itself anew, or not answer one day.
 */
export function machineId(dataFolder: string, pcFolder = folderOfThisPc()): Promise<string> {
  const id = known.get(pcFolder) ?? firstId([pcFolder, dataFolder]);
  known.set(pcFolder, id);
  return id;
}

/** Kept in the first folder that can be written. */
async function firstId(folders: string[]): Promise<string> {
  const kept = folders.map(keptId).find((id) => FORM.test(id));
  if (kept) return kept;
  const name = (await systemId().catch(() => "")) || randomUUID();
  const id = createHash("sha256").update(`kavro-pos:${name}`).digest("hex").slice(0, 24).toUpperCase();
  folders.some((folder) => keepId(folder, id));
  return id;
}

const fileIn = (folder: string) => join(folder, "machine-id");

function keptId(folder: string): string {
  try {
    return readFileSync(fileIn(folder), "utf8");
  } catch {
    return "";
  }
}

function keepId(folder: string, id: string): boolean {
  try {
    mkdirSync(folder, { recursive: true });
    writeDurableFile(fileIn(folder), Buffer.from(id));
    return true;
  } catch {
    return false;
  }
}

async function systemId(): Promise<string> {
  if (process.platform !== "win32") return (await readFile("/etc/machine-id", "utf8")).trim();
  const key = "HKLM\\SOFTWARE\\Microsoft\\Cryptography";
  const { output } = await runProgram("reg.exe", ["query", key, "/v", "MachineGuid", "/reg:64"]);
  return /MachineGuid\s+REG_SZ\s+(\S+)/.exec(output)?.[1] ?? "";
}
