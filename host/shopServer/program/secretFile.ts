import { existsSync, readFileSync } from "node:fs";
import { writeDurableFile } from "../../database/media/durableFile";
import type { SecretStore } from "../../desktop/types";

/**
 * Keeps what nobody else may read, by the system's secret store. Where a PC has none, the file itself is for its owner
 * alone, as PostgreSQL keeps its passwords.
 */
export class SecretFile<Content> {
  readonly #file: string;
  readonly #secrets: SecretStore;

  constructor(file: string, secrets: SecretStore) {
    this.#file = file;
    this.#secrets = secrets;
  }

  read(): Content | undefined {
    if (!existsSync(this.#file)) return undefined;
    const kept = JSON.parse(readFileSync(this.#file, "utf8")) as { secret: string } | { open: Content };
    if ("open" in kept) return kept.open;
    return JSON.parse(this.#secrets.decrypt(Buffer.from(kept.secret, "base64"))) as Content;
  }

  write(content: Content): void {
    const isProtected = this.#secrets.available() && this.#secrets.backend() !== "basic_text";
    const kept = isProtected
      ? { secret: Buffer.from(this.#secrets.encrypt(JSON.stringify(content))).toString("base64") }
      : { open: content };
    writeDurableFile(this.#file, Buffer.from(JSON.stringify(kept)));
  }
}
