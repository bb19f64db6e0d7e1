import { createRequire } from "node:module";
import type { SecretStore } from "../types";

/** Nothing may ask the person at the PC: the host waits for the answer. */
const SILENT = 1;
const WHOLE_PC = 4;

let windows: ReturnType<typeof load> | undefined;

/** Windows' own protection of secrets, for whoever is signed in to it. It answers within a moment. */
export const dataProtection = protectionFor(0);

/** The same for every user of this PC, so that it protects only what lies where nobody else can read it. */
export const dataProtectionOfPc = protectionFor(WHOLE_PC);

function protectionFor(scope: number): SecretStore {
  return {
    available: () => true,
    backend: () => "dpapi",
    encrypt(text) {
      windows ??= load();
      return windows.protect(Buffer.from(text), scope);
    },
    decrypt(bytes) {
      windows ??= load();
      return windows.unprotect(bytes).toString();
    },
  };
}

function load() {
  // Of use on Windows alone, so that only a shop with secrets there waits for it.
  const koffi = createRequire(import.meta.url)("koffi") as typeof import("koffi");
  const crypt = koffi.load("crypt32.dll");
  const free = koffi.load("kernel32.dll").func("void *LocalFree(void *memory)");
  const BYTES = koffi.pointer(koffi.struct({ length: "uint32_t", start: "void *" }));
  const change = (name: string) => {
    const call = crypt.func(name, "bool", [
      BYTES,
      "void *",
      "void *",
      "void *",
      "void *",
      "uint32_t",
      koffi.out(BYTES),
    ]);
    return (bytes: Uint8Array, scope = 0): Buffer => {
      const answer = { length: 0, start: null };
      if (!call({ length: bytes.length, start: bytes }, null, null, null, null, SILENT | scope, answer)) {
        throw new Error(`${name} has failed.`);
      }
      const changed = Buffer.from(koffi.decode(answer.start, koffi.array("uint8_t", answer.length)));
      free(answer.start);
      return changed;
    };
  };
  return { protect: change("CryptProtectData"), unprotect: change("CryptUnprotectData") };
}
