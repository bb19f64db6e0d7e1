import { existsSync, readFileSync, rmSync } from "node:fs";
import { basename } from "node:path";
import { writeDurableFile } from "../database/media/durableFile";
import type { Log } from "../log";
import { canProtect, protectSecret } from "./protectSecret";
import type { SecretStore } from "./types";

/** So begins what no system could encrypt. */
const OPEN = '{"open":';

/** A file that only this PC can read: the operating system encrypts what it holds. */
export class SecretFile<Content> {
  readonly #file: string;
  readonly #secrets: SecretStore;
  readonly #replaceable?: { log: Log };

  /**
   * What is `replaceable`, since people can enter it again, isn't kept on a PC that can't protect it, and is gone where
   * this PC can't read it. Anything else is kept at any price: where there is no protection, in a file for its owner
   * alone, as PostgreSQL keeps its passwords.
   */
  constructor(file: string, secrets: SecretStore, replaceable?: { log: Log }) {
    this.#file = file;
    this.#secrets = secrets;
    this.#replaceable = replaceable;
  }

  isThere(): boolean {
    return existsSync(this.#file);
  }

  /** Nothing when there is no such file. */
  read(): Content | undefined {
    if (!this.isThere()) return undefined;
    try {
      const bytes = readFileSync(this.#file);
      if (bytes.toString("latin1", 0, OPEN.length) === OPEN) return JSON.parse(bytes.toString()).open;
      return JSON.parse(this.#secrets.decrypt(bytes));
    } catch {
      // Without the error's own text, which can quote what was decrypted.
      const problem = `${basename(this.#file)} can't be read on this PC.`;
      if (!this.#replaceable) throw new Error(problem);
      this.#replaceable.log.error(problem);
      return undefined;
    }
  }

  /** Answers whether it is kept. */
  write(content: Content): boolean {
    const isProtected = canProtect(this.#secrets);
    if (!isProtected && this.#replaceable) return false;
    const bytes = isProtected
      ? protectSecret(this.#secrets, JSON.stringify(content), "This PC can't protect its secrets now. Try again.")
      : Buffer.from(JSON.stringify({ open: content }));
    writeDurableFile(this.#file, bytes);
    return true;
  }

  remove(): void {
    rmSync(this.#file, { force: true });
  }
}
