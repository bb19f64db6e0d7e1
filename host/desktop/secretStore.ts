import { spawnSync } from "node:child_process";
import { randomUUID } from "node:crypto";
import { Refusal } from "../../shared/refusal";
import { findProgram } from "./programs";
import type { SecretStore } from "./types";
import { dataProtection } from "./windows/dataProtection";

/** The host waits for these answers, so a keyring that asks something back must not hold it for long. */
const ANSWER_LIMIT = 5_000;

/** The operating system's own secret store. */
export function createSecretStore(): SecretStore {
  return process.platform === "win32" ? dataProtection : keyringSecrets;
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
