/*
 * Checks FBR settings and splits the token from them. The token goes encrypted into a table of its
 * own, under a random id and with the registration it belongs to; the settings that come back have
 * just that id. On a later save, the stored settings and the row in the table together decide
 * whether the token still applies.
 */
import { randomUUID } from "node:crypto";
import type { Database } from "better-sqlite3";
import { Refusal } from "../../../shared/refusal";
import { FBR_DEFAULTS, type FbrConfig } from "../../../shared/sale/fbrSettings";
import { protectSecret, type SecretProtection } from "../../protectSecret";
import { fbrSettingsSchema } from "./fbrSchema";

const UNPROTECTED = "Windows credential protection is unavailable. Retry on the shop PC; the FBR token was not saved.";

/** A token is good for one registration in one environment. */
const bindingOf = ({ protocol, environment, sellerNTN, posRegistrationNumber }: FbrConfig) =>
  JSON.stringify([protocol, environment, sellerNTN, posRegistrationNumber]);

/** What the screens call the fields that somebody types. */
const FIELD_NAMES = new Map([
  ["posRegistrationNumber", "POS registration number"],
  ["sellerNTN", "NTN"],
  ["sellerBusinessName", "business name"],
  ["sellerAddress", "address"],
  ["sellerProvince", "province"],
  ["token", "token"],
]);

/**
 * Throws a refusal for the first problem found. A text that is too long is reported with its field
 * and limit if the field has a name above; any other problem gets the general message.
 */
function checkedSettings(settings: object): FbrConfig {
  const checked = fbrSettingsSchema.safeParse({ ...FBR_DEFAULTS, ...settings });
  if (checked.success) return checked.data;
  const [issue] = checked.error.issues;
  const field = FIELD_NAMES.get(String(issue?.path[0]));
  if (field && issue?.code === "too_big") {
    throw new Refusal(`The FBR ${field} can have ${issue.maximum} characters at most.`);
  }
  throw new Refusal("The FBR settings are not complete. Check each field.");
}

/** Keeps FBR tokens apart from the settings, encrypted by the operating system. */
export function createFbrCredentials(connection: Database, protection: SecretProtection | undefined) {
  const find = connection.prepare<[string], { binding: string }>("SELECT binding FROM fbr_credentials WHERE id = ?");
  const insert = connection.prepare("INSERT INTO fbr_credentials (id, binding, encrypted) VALUES (?, ?, ?)");

  // Each token gets a new row. If the protection refuses, nothing is inserted.
  function keepToken(token: string, binding: string): string {
    const id = randomUUID();
    insert.run(id, binding, protectSecret(protection, token, UNPROTECTED));
    return id;
  }

  return {
    /** The settings as they may be stored: without the token, which is kept here. */
    protect(settings: object, stored: FbrConfig): FbrConfig {
      // What the sender says about `tokenConfigured` and `credentialId` is thrown away; both are
      // worked out again below.
      const { token, tokenConfigured: _, credentialId: __, ...checked } = checkedSettings(settings);
      const binding = bindingOf({ ...checked, token: "" });
      const keptId = bindingOf(stored) === binding ? stored.credentialId : undefined;
      const credentialId = token ? keepToken(token, binding) : keptId;
      // The id must also have a row here with the same binding, or the settings say that no token
      // is configured.
      const tokenConfigured = !!credentialId && find.get(credentialId)?.binding === binding;
      return { ...checked, token: "", tokenConfigured, ...(tokenConfigured ? { credentialId } : {}) };
    },
  };
}
