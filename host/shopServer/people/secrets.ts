import { createHash, randomBytes } from "node:crypto";

/** For tokens and ids that nobody can guess. */
export const newSecret = (): string => randomBytes(32).toString("hex");

/** What is kept of a secret: enough to know it again. */
export const hashSecret = (secret: string): string => createHash("sha256").update(secret).digest("hex");
