/** The host's diary. Callers hand in sentences and errors, never passwords, codes or tokens. */
export interface Log {
  info(message: string): void;
  error(message: string, cause?: unknown): void;
}
