import { randomUUID } from "node:crypto";
import { dirname } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import type { ImportEvent, ImportPreview } from "../../../shared/import/importProtocol";
import { Refusal } from "../../../shared/refusal";
import type { HostContext } from "../../context";
import { removeFolder } from "../../database/media/durableFile";
import { pcRole } from "../../desktop/pcRole";
import { preparedFolder } from "../../shopServer/program/askProgram";
import { BROKE_OFF, type Run } from "./currentRun";
import { IMPORT_KEYS } from "./entities";
import { type ImportProcess, startImportProcess } from "./importProcess";
import { isLast, type JobCommand, type JobMessage } from "./jobMessages";
import { isInScratchFolder, makeScratchFolder } from "./scratchFolders";

/** How long a job may take to put away what it has begun. */
const PATIENCE = 5_000;

/** An import from the choice of its source to its end, as the host sees it. */
export class ImportRun implements Run {
  readonly id = randomUUID();
  /** What the source holds, while the job waits for a command. */
  preview: ImportPreview | undefined;
  #shown: ImportPreview | undefined;
  /** It writes into the shop, or has done so. */
  isCommitting = false;
  isOver = false;
  readonly #context: HostContext;
  readonly #filePath: string;
  readonly #scratchFolder = makeScratchFolder();
  /** The server PC keeps no records of its own: they wait to be moved into the shared shop. */
  readonly #isPrepared: boolean;
  readonly #process: ImportProcess;
  readonly #gone: Promise<void>;
  #asksForPassword = false;
  #isCancelled = false;
  /** The shop takes records over: half of them would stand there until the next start. */
  #isTakenOver = false;

  constructor(context: HostContext, filePath: string, password?: string) {
    this.#context = context;
    this.#filePath = filePath;
    this.#isPrepared = pcRole(context) === "server";
    const { dataFolder } = context;
    const shopFolder = this.#isPrepared ? preparedFolder(context) : dataFolder;
    this.#process = startImportProcess(
      { jobId: this.id, filePath, password, dataFolder, shopFolder },
      this.#scratchFolder,
      (message) => this.#hear(message),
    );
    this.#gone = this.#process.ended.then((failure) => this.#cleanUp(failure));
  }

  /** Hands a command on as soon as the job has shown what it found. */
  send(command: JobCommand): void {
    if (!this.preview || this.isOver) throw new Refusal("Import is not ready");
    this.#shown = this.preview;
    this.preview = undefined;
    this.isCommitting = command.op !== "encoding";
    this.#process.send(command);
  }

  /** Calls it off, until the shop takes its records over. */
  cancel(): void {
    if (!this.#isTakenOver) void this.stop();
  }

  /**
   * Ends it, in order if it can; a drive may hold it. What the shop has already accepted goes on with the next start.
   */
  async stop(): Promise<void> {
    if (!this.isOver) {
      this.#isCancelled = true;
      this.#process.send({ op: "cancel", jobId: this.id });
    }
    await Promise.race([this.#gone, pause(PATIENCE, undefined, { ref: false })]);
    await this.#process.stop();
    await this.#gone;
  }

  #hear(message: JobMessage): void {
    const { log, push } = this.#context;
    if (message.type === "fault") {
      log.error(`An import met a fault. ${message.stack}`);
      return;
    }
    if (message.type === "takeOver") {
      // Nobody can call it off after the answer, and nobody gets one who was called off.
      this.#isTakenOver = message.isOn && !this.#isCancelled;
      if (this.#isTakenOver) this.#process.send({ op: "takeOver" });
      return;
    }
    if (message.type === "preview") this.preview = message.preview;
    if (message.type === "question") {
      this.preview = this.#shown;
      this.isCommitting = false;
    }
    this.#asksForPassword = message.type === "error" && message.code !== undefined;
    this.isOver = isLast(message);
    const isStaged = message.type === "done" && this.#isPrepared;
    push("posImporter.subscribe", { ...message, jobId: this.id, ...(isStaged && { shopStaged: true }) } as ImportEvent);
    // The screens' lists are out of date now.
    if (this.isOver && this.isCommitting && !this.#isPrepared)
      push("posData.onExternalChange", [...IMPORT_KEYS, "biz_name", "biz_address"]);
  }

  #cleanUp(failure: Error | undefined): void {
    if (!this.isOver) this.#hear(this.#endOf(failure));
    removeFolder(this.#scratchFolder);
    // A dropped file is opened once more when its password is there.
    if (isInScratchFolder(this.#filePath) && !this.#asksForPassword) removeFolder(dirname(this.#filePath));
  }

  /** What people are told of an import that has ended before it said so. */
  #endOf(failure: Error | undefined): JobMessage {
    if (this.#isCancelled) return { type: "cancelled" };
    if (failure instanceof Refusal) return { type: "error", error: failure.message };
    if (failure) this.#context.log.error("The process of an import broke off.", failure);
    const isTooLarge = (failure as NodeJS.ErrnoException | undefined)?.code === "ERR_WORKER_OUT_OF_MEMORY";
    return {
      type: "error",
      error: isTooLarge ? "This source is too large for the memory of this PC." : BROKE_OFF,
    };
  }
}
