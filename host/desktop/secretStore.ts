import { spawnSync } from "node:child_process";
import { randomUUID } from "node:crypto";
import { Refusal } from "../../shared/refusal";
import { findProgram, runPowerShellNow } from "./programs";
import type { SecretStore } from "./types";

/** The host waits for these answers, so a keyring that asks something back must not hold it for long. */
const ANSWER_LIMIT = 5_000;
/** Windows asks nothing back, but an old PC takes its time to start PowerShell. */
const WINDOWS_LIMIT = 30_000;

/** The operating system's own secret store. */
export function createSecretStore(): SecretStore {
  return process.platform === "win32" ? windowsSecrets : keyringSecrets;
}

const windowsSecrets: SecretStore = {
  available: () => true,
  backend: () => "dpapi",
  encrypt(text) {
    return Buffer.from(dataProtection("Protect", Buffer.from(text)), "base64");
  },
  decrypt(bytes) {
    return Buffer.from(dataProtection("Unprotect", bytes), "base64").toString();
  },
};

function dataProtection(change: "Protect" | "Unprotect", bytes: Uint8Array): string {
  const script = `
Add-Type -AssemblyName System.Security
[Convert]::ToBase64String([Security.Cryptography.ProtectedData]::${change}($given, $null, 'CurrentUser'))`;
  return runPowerShellNow(script, bytes, WINDOWS_LIMIT);
}

/** The text itself lies in the desktop's keyring; what the shop keeps is the name under which it finds it there. */
const keyringSecrets: SecretStore = {
  available() {
    if (!findProgram("secret-tool")) return false;
    // Without a keyring the program complains; with one, a name that nobody stored is answered by silence.
    const answer = secretTool(["lookup", "shop-secret", "none"]);
    return !answer.error && answer.stderr === "";
  },
  backend: () => "keyring",
  encrypt(text) {
    const name = randomUUID();
    const answer = secretTool(["store", "--label=Shop", "shop-secret", name], text);
    if (answer.status !== 0)
      throw new Refusal("The keyring of this PC is locked or missing. Unlock it, then try again.");
    return Buffer.from(name);
  },
  decrypt(bytes) {
    const answer = secretTool(["lookup", "shop-secret", Buffer.from(bytes).toString()]);
    if (answer.status !== 0) throw new Refusal("The keyring of this PC does not have this secret. Enter it again.");
    return answer.stdout;
  },
};

function secretTool(args: string[], input = "") {
  return spawnSync("secret-tool", args, { input, timeout: ANSWER_LIMIT, encoding: "utf8" });
}
