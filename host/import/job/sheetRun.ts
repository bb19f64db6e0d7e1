import { randomUUID } from "node:crypto";
import { basename } from "node:path";
import type { ImportEvent, ImportResponse } from "../../../shared/import/importProtocol";
import { SILENT_SOURCE } from "../../../shared/import/silentSource";
import { Refusal } from "../../../shared/refusal";
import { startTask } from "../../backup/runTask";
import { isSilentFolder } from "../../backup/silentFolder";
import type { HostContext } from "../../context";
import { BROKE_OFF, type Run } from "./currentRun";

/** Brings a spreadsheet to the screens, which read it themselves. */
export class SheetRun implements Run {
  readonly id = randomUUID();
  readonly isCommitting = false;
  isOver = false;
  readonly response: Promise<ImportResponse>;
  readonly #reading: ReturnType<typeof startTask<"readWhole">>;
  #callOff = () => {};

  constructor({ push }: HostContext, filePath: string) {
    // Whoever waits for a drive can give it up.
    const begun: ImportEvent = { type: "progress", jobId: this.id, percent: 0, message: "Reading the file" };
    push("posImporter.subscribe", begun);
    this.#reading = startTask("readWhole", { path: filePath });
    const calledOff = new Promise<ImportResponse>((resolve) => {
      this.#callOff = () => resolve({ cancelled: true });
    });
    this.response = Promise.race([calledOff, this.#answer(basename(filePath))]);
  }

  send(): never {
    throw new Refusal("Import is not ready");
  }

  /** A process that waits for a drive can outlive its end for a while: nobody waits for that. */
  cancel(): void {
    this.isOver = true;
    this.#callOff();
    void this.#reading.stop();
  }

  async stop(): Promise<void> {
    if (!this.isOver) this.cancel();
  }

  async #answer(name: string): Promise<ImportResponse> {
    try {
      return { manualFile: { name, dataBase64: await this.#reading.answer } };
    } catch (error) {
      if (isSilentFolder(error)) throw new Refusal(SILENT_SOURCE);
      // Its process has ended. The sentence for that speaks of a backup.
      throw error instanceof Refusal ? new Refusal(BROKE_OFF) : error;
    } finally {
      this.isOver = true;
    }
  }
}
