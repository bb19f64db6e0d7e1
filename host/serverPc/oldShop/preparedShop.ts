import { existsSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import type { HostContext } from "../../context";
import { openShopDatabase } from "../../database/open";
import { takeOver } from "../../import/job/writing/takeOver";
import { preparedFolder } from "../../shopServer/program/askProgram";

/** What was prepared, with the name that the shop is to get of it. */
export interface PreparedShop {
  file: string;
  pictures: string;
  profile: Record<string, string>;
}

/** Opens what an import has prepared, and finishes what one has left when this PC was switched off. */
export async function preparedShop(context: HostContext): Promise<PreparedShop | undefined> {
  const folder = preparedFolder(context);
  if (!existsSync(join(folder, "pos.db"))) return undefined;
  const database = openShopDatabase(folder, { clock: context.clock });
  try {
    for (const _ of takeOver(database, context.clock)) await pause(0);
    const named = ["biz_name", "biz_address"].map((key) => [key, database.get(key)] as const);
    const profile = Object.fromEntries(named.filter((entry): entry is [string, string] => entry[1] !== null));
    return { file: database.file, pictures: database.media.folder, profile };
  } finally {
    database.close();
  }
}
