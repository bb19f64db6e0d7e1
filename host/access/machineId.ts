import { createHash, randomUUID } from "node:crypto";
import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { runProgram } from "../desktop/programs";

/**
 * A name for this PC that stays the same for good and does not travel with a copy of the shop's data.
 * Where the system has none, the data folder keeps one.
 */
export async function machineId(dataFolder: string): Promise<string> {
  const id = (await systemId().catch(() => "")) || (await ownId(dataFolder));
  return createHash("sha256").update(`kavro-pos:${id}`).digest("hex").slice(0, 24).toUpperCase();
}

async function systemId(): Promise<string> {
  if (process.platform !== "win32") return (await readFile("/etc/machine-id", "utf8")).trim();
  const key = "HKLM\\SOFTWARE\\Microsoft\\Cryptography";
  const { output } = await runProgram("reg.exe", ["query", key, "/v", "MachineGuid", "/reg:64"]);
  return /MachineGuid\s+REG_SZ\s+(\S+)/.exec(output)?.[1] ?? "";
}

async function ownId(dataFolder: string): Promise<string> {
  const file = join(dataFolder, "machine-id");
  // Never replaces the one that is there.
  await writeFile(file, randomUUID(), { flag: "wx" }).catch(() => {});
  return readFile(file, "utf8");
}
