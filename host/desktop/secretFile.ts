import { existsSync, readFileSync, rmSync } from "node:fs";
import { basename } from "node:path";
import { keepBeside, writeDurableFile } from "../database/media/durableFile";
import type { Log } from "../log";
import { canProtect, protectSecret } from "../protectSecret";
import type { SecretStore } from "./types";

/** So begins what no system could encrypt. */
const OPEN = '{"open":';

interface Options {
  /** Where this PC can't read the file, it is told, and there is nothing: without it, reading fails. */
  log?: Log;
  /** People can enter it again, so it isn't kept on a PC that can't protect it. */
  isReplaceable?: true;
}

/**
 * A file that only this PC can read: the operating system encrypts what it holds. Anything that isn't replaceable is kept at
 * any price: where there is no protection, in a file for its owner alone, as PostgreSQL keeps its passwords.
 */
export class SecretFile<Content> {
  readonly #file: string;
  readonly #secrets: SecretStore;
  readonly #options: Options;
  #isForeign = false;

  constructor(file: string, secrets: SecretStore, options: Options = {}) {
    this.#file = file;
    this.#secrets = secrets;
    this.#options = options;
  }

  isThere(): boolean {
    return existsSync(this.#file);
  }

  /** Nothing when there is no such file. */
  read(): Content | undefined {
    if (!this.isThere()) return undefined;
    try {
      const bytes = readFileSync(this.#file);
      const isOpen = bytes.toString("latin1", 0, OPEN.length) === OPEN;
      const content = isOpen ? JSON.parse(bytes.toString()).open : JSON.parse(this.#secrets.decrypt(bytes));
      this.#isForeign = false;
      return content;
    } catch {
      // Without the error's own text, which can quote what was decrypted.
      const problem = `${basename(this.#file)} can't be read on this PC.`;
      const { log } = this.#options;
      if (!log) throw new Error(problem);
      if (!this.#isForeign) log.error(problem);
      this.#isForeign = true;
      return undefined;
    }
  }

  /** Answers whether it is kept. */
  write(content: Content): boolean {
    const isProtected = canProtect(this.#secrets);
    const { isReplaceable } = this.#options;
    if (!isProtected && isReplaceable) return false;
    const bytes = isProtected
      ? protectSecret(this.#secrets, JSON.stringify(content), "This PC can't protect its secrets now. Try again.")
      : Buffer.from(JSON.stringify({ open: content }));
    // Somebody may still be able to read it, as on the PC from which it came.
    if (this.#isForeign && !isReplaceable) keepBeside(this.#file);
    writeDurableFile(this.#file, bytes);
    this.#isForeign = false;
    return true;
  }

  remove(): void {
    rmSync(this.#file, { force: true });
  }
}
