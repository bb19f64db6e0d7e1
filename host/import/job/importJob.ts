import type {
  ImportCommandOf,
  ImportSummary,
  ProgramQuestion,
  SentMapping,
} from "../../../shared/import/importProtocol";
import { Refusal } from "../../../shared/refusal";
import { openShopDatabase } from "../../database/open";
import { faultReason } from "../../faultReason";
import type { ImportSource, ReadOptions, ReportProgress } from "../sources/importSource";
import type { ImportOptions } from "./importOptions";
import type { ImportProfile } from "./importProfile";
import type { ImportStart, JobCommand, JobMessage } from "./jobMessages";
import { previewSource } from "./previewSource";
import { selectProfile } from "./selectProfile";
import { type Branch, discoverSourceBranches, resolveSourceBranch } from "./sourceBranches";
import { importSource } from "./writing/importSource";
import { UnfinishedImport } from "./writing/unfinishedImport";

export type OpenSource = (path: string, onProgress: ReportProgress, options: ReadOptions) => Promise<ImportSource>;

/** What is known of a source when it has been looked through. */
interface KnownSource {
  source: ImportSource;
  profile: ImportProfile;
  branches: Branch[];
}

/**
 * Opens a source, shows what it holds, and imports from it what is chosen. The host sends each command only when the job
 * is ready for it; a cancellation may come at any time. The last thing that a job says is `done`, `error` or `cancelled`.
 */
export class ImportJob {
  readonly #start: ImportStart;
  readonly #openSource: OpenSource;
  readonly #clock: () => number;
  readonly #say: (message: JobMessage) => void;
  readonly #askHost: () => Promise<void>;
  readonly #abort = new AbortController();
  #source: ImportSource | undefined;
  #known: KnownSource | undefined;
  #isBusy = false;

  /** `askHost` answers when the shop may take the records over. */
  constructor(
    start: ImportStart,
    openSource: OpenSource,
    clock: () => number,
    say: (message: JobMessage) => void,
    askHost = async () => {},
  ) {
    this.#start = start;
    this.#openSource = openSource;
    this.#clock = clock;
    this.#say = say;
    this.#askHost = askHost;
  }

  /** Reads the source and shows what it holds, with another code page than its own where one is given. */
  open(encoding?: string): Promise<void> {
    return this.#work(async () => {
      const { jobId, filePath, password } = this.#start;
      const checkCancelled = this.#checkCancelled;
      await this.#source?.close();
      const options = { signal: this.#abort.signal, password, encoding };
      const source = await this.#openSource(filePath, this.#tellProgress, options);
      this.#source = source;
      const profile = await selectProfile(source, { clock: this.#clock, checkCancelled });
      const branches = await discoverSourceBranches(source, profile, checkCancelled);
      this.#known = { source, profile, branches };
      const preview = await previewSource(source, { jobId, filePath, profile, branches, checkCancelled });
      checkCancelled();
      this.#say({ type: "preview", preview });
    });
  }

  async obey(command: Exclude<JobCommand, { op: "takeOver" }>): Promise<void> {
    if (command.op === "encoding") return this.open(command.encoding);
    if (command.op !== "cancel") return this.#work(() => this.#import(command));
    this.#abort.abort();
    // Work that is under way ends at its next check.
    if (!this.#isBusy) await this.#end({ type: "cancelled" });
  }

  async #import(command: ImportCommandOf<"archive" | "commit">): Promise<void> {
    const { source, profile, branches } = this.#known as KnownSource;
    const isArchive = command.op === "archive";
    if (isArchive && source.format !== "dbf") {
      throw new Refusal("Raw source archiving is available for DBF tables");
    }
    const chosen = isArchive ? profile : withMappings(profile, command.mappings);
    if (!isArchive && chosen.mappings.length === 0) throw new Refusal("Map a source table before importing");
    const options: ImportOptions = {
      selected: isArchive ? [] : command.selected,
      mode: isArchive ? "merge" : command.mode,
      shopId: isArchive ? "default" : resolveSourceBranch(branches, command.shopId),
      applyShopProfile: !isArchive && command.applyShopProfile,
      program: isArchive ? 1 : command.program,
      clock: this.#clock,
      onProgress: this.#tellProgress,
      checkCancelled: this.#checkCancelled,
      beginTakeOver: this.#beginTakeOver,
      endTakeOver: () => this.#say({ type: "takeOver", isOn: false }),
    };
    const { dataFolder, shopFolder = dataFolder } = this.#start;
    const database = openShopDatabase(shopFolder, { clock: this.#clock });
    let outcome: ImportSummary | ProgramQuestion;
    try {
      outcome = await importSource(source, chosen, database, dataFolder, options);
    } finally {
      database.close();
    }
    if ("imported" in outcome) await this.#end({ type: "done", summary: outcome });
    else this.#say({ type: "question", question: outcome });
  }

  #tellProgress: ReportProgress = (percent, message) => this.#say({ type: "progress", percent, message });

  /** Whoever has called the import off meanwhile gets no answer. */
  #beginTakeOver = async (): Promise<void> => {
    this.#checkCancelled();
    const { signal } = this.#abort;
    await new Promise<void>((resolve, reject) => {
      signal.addEventListener("abort", () => reject(signal.reason), { once: true });
      this.#askHost().then(resolve, reject);
    });
  };

  #checkCancelled = (): void => {
    if (Atomics.load(this.#start.cancelFlag, 0) !== 0) this.#abort.abort();
    this.#abort.signal.throwIfAborted();
  };

  async #work(task: () => Promise<void>): Promise<void> {
    this.#isBusy = true;
    try {
      await task();
    } catch (error) {
      await this.#fail(error);
    }
    this.#isBusy = false;
  }

  async #fail(error: unknown): Promise<void> {
    if (this.#abort.signal.aborted && !(error instanceof UnfinishedImport)) return this.#end({ type: "cancelled" });
    const isForeseen = error instanceof Refusal;
    if (!isForeseen || error.cause) this.#say({ type: "fault", stack: (error as Error).stack ?? String(error) });
    const reason = sourceReason(error, this.#start.filePath) ?? faultReason(error);
    const message = reason ? `Nothing was imported, because ${reason}` : "The import could not be finished.";
    await this.#end({
      type: "error",
      error: isForeseen ? error.message : message,
      ...(isForeseen && isPasswordCode(error.code) && { code: error.code, filePath: this.#start.filePath }),
    });
  }

  /** Lets the source go first: whoever hears the end finds nothing left of the job. */
  async #end(event: JobMessage): Promise<void> {
    await this.#source?.close();
    this.#say(event);
  }
}

/** Why a chosen file, or one in a chosen folder, can't be read or unpacked. */
function sourceReason(error: unknown, filePath: string): string | undefined {
  const { code, path } = error as NodeJS.ErrnoException;
  if (code === "ENAMETOOLONG") {
    return "a name in it is too long for this PC. Extract it yourself, with shorter names, then choose the folder.";
  }
  if (!path?.startsWith(filePath)) return undefined;
  if (code === "ENOENT") return "the file is no longer there. Check that its disk is connected, then choose it again.";
  const isRefused = code === "EBUSY" || code === "EACCES" || code === "EPERM";
  return isRefused
    ? "this PC doesn't let the file be read. Close the program that uses it, then try again."
    : undefined;
}

/** Mappings that people have made take the place of those that the source was recognised by. */
function withMappings(profile: ImportProfile, mappings: readonly SentMapping[] = []): ImportProfile {
  return mappings.length > 0 ? { id: "generic", label: profile.label, mappings } : profile;
}

const isPasswordCode = (code: string | undefined): code is "password_required" | "password_wrong" =>
  code === "password_required" || code === "password_wrong";
