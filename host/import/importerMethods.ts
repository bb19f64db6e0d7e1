/*
 * Answers the import screens' requests on the host. A request is parsed first, then either opens a
 * source or goes to the run now held for this database. A path ends up in a `SheetRun` or an
 * `ImportRun`, and `startRun` settles which run is the current one. Commands for a run name its
 * job id, so it has to be opened before it can be steered. A dropped file takes the same way after
 * its content has been written to a scratch folder.
 */
import { createWriteStream } from "node:fs";
import { basename, join } from "node:path";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import type { HostSide } from "../../shared/bridge/channel";
import type { ImporterChannel } from "../../shared/bridge/importerChannel";
import {
  type ImportCommandOf,
  type ImportPreview,
  type ImportResponse,
  importCommandSchema,
} from "../../shared/import/importProtocol";
import { Refusal } from "../../shared/refusal";
import { requireFeature, requireSignedIn } from "../access/rights";
import type { HostContext } from "../context";
import { checkSharedValues } from "../counter/counterWrites";
import { removeFolder } from "../database/media/durableFile";
import { isCounter } from "../database/place";
import { writeStaged } from "../database/writeStaged";
import { pcRole } from "../desktop/pcRole";
import { refuseWhileUpgrading } from "../shopServer/upgradeState";
import { currentRun, startRun } from "./job/currentRun";
import { mappingId } from "./job/importProfile";
import { ImportRun } from "./job/importRun";
import { makeScratchFolder } from "./job/scratchFolders";
import { SheetRun } from "./job/sheetRun";

/** What the screens read themselves. */
const SPREADSHEET = /\.(?:csv|json|xlsx?)$/i;

/** The import from other shop programs. */
export const importerMethods: HostSide<Omit<ImporterChannel, "openFile" | "subscribe">, HostContext> & {
  /** The page sends a dropped file's content; it doesn't know where the file lies. */
  openFile(context: HostContext, name: string, content: AsyncIterable<Uint8Array>): Promise<ImportResponse>;
} = {
  async request(context, input) {
    // In place of the validator's own words; what the schema says itself stays.
    const unknown = "The import does not know this request.";
    const { data: command, error } = importCommandSchema.safeParse(input, { error: () => unknown });
    if (!command) throw new Refusal(error.issues[0]?.message ?? unknown);
    // Whoever has signed out meanwhile still ends what was begun.
    if (command.op !== "cancel") {
      requireFeature(context, "Data Import", "create");
      refuseWhileUpgrading(context, ["pos_products"]);
    }
    switch (command.op) {
      case "choose":
        return open(
          context,
          await context.desktop.dialogs.chooseFile("Choose the backup of another shop program", ["*"]),
        );
      case "openFolder": {
        const title = "Choose the folder with the extracted backup";
        // A path that came with the command spares the dialog; a closed dialog leaves null, which
        // `open` answers as cancelled.
        return open(context, command.filePath ?? (await context.desktop.dialogs.chooseFolder(title)));
      }
      case "open":
        // This way skips the look at the file's ending, so an `ImportRun` reads the path whatever
        // its name, with the password if one came.
        return startImport(context, command.filePath, command.password);
      default: {
        const run = currentRun(context);
        // A page may still show a job that another has replaced, and its commands must not reach
        // the new one. With no run at all the left side is undefined, so this refuses too, and
        // `run` is certain to exist below.
        if (run?.id !== command.jobId) throw new Refusal("Stale import job");
        if (command.op === "cancel") run.cancel();
        else {
          if (command.op === "commit") {
            // Comes before anything is written or sent, so a refusal leaves the run waiting with
            // its preview.
            checkUsers(context, command, run.preview);
            // An import writes past the store, which would refuse this. The server PC only prepares the records.
            if (isCounter(context) && pcRole(context) !== "server") checkSharedValues(context, { pos_products: "" });
            // What a spreadsheet has brought is to be known again.
            await writeStaged(context);
          }
          run.send(command);
        }
        return {};
      }
    }
  },

  async openFile(context, name, content) {
    requireFeature(context, "Data Import", "create");
    const folder = makeScratchFolder();
    // `basename` drops folders from the name: "old/stock.csv" lands as "stock.csv" directly in the
    // scratch folder. The ending stays, because `open` chooses the reader by it.
    const file = join(folder, basename(name));
    // Stays false when writing or opening throws, so the folder goes in those cases as well.
    let isInUse = false;
    try {
      await pipeline(Readable.from(content), createWriteStream(file, { mode: 0o600 }));
      const response = await open(context, file);
      // A job id means that a run goes on reading the file after this method has returned, so the
      // folder must outlive the call.
      isInUse = response.jobId !== undefined;
      return response;
    } finally {
      if (!isInUse) removeFolder(folder);
    }
  },
};

async function open(context: HostContext, filePath: string | null): Promise<ImportResponse> {
  if (!filePath) return { cancelled: true };
  // "stock.XLSX" goes on to the `SheetRun`, "shop.bak" to an `ImportRun`.
  if (!SPREADSHEET.test(filePath)) return startImport(context, filePath);
  // The run is made inside the callback, so none comes into being when `startRun` refuses, and the
  // former one has stopped by then.
  const { response } = await startRun(context, () => new SheetRun(context, filePath));
  return response;
}

async function startImport(context: HostContext, filePath: string, password?: string): Promise<ImportResponse> {
  const { id } = await startRun(context, () => new ImportRun(context, filePath, password));
  return { jobId: id };
}

/** New accounts are the administrator's affair, wherever they come from. */
function checkUsers(
  context: HostContext,
  { selected, mappings }: ImportCommandOf<"commit">,
  preview: ImportPreview | undefined,
): void {
  // Both the mappings that the source was recognised by and those sent along count, since
  // `selected` may name either kind by its id.
  const found = preview?.tables.flatMap((table) => table.mappings ?? []) ?? [];
  const made = mappings?.map((mapping) => ({ id: mappingId(mapping), entity: mapping.targetEntity })) ?? [];
  const hasUsers = [...found, ...made].some(({ id, entity }) => entity === "user" && selected.includes(id));
  // The role is asked for only when a selected mapping brings users; other imports pass without
  // it.
  if (!hasUsers || requireSignedIn(context).role === "admin") return;
  throw new Refusal("Only the administrator can import users. Untick them, then import the rest.");
}
