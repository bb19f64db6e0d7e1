import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { HostContext } from "../../context";
import { enteredSecret } from "../enteredSecret";

/** Google knows a program that signs people in by such a pair. */
export interface GoogleClient {
  clientId: string;
  clientSecret: string;
}

const CLIENT_ID = /\.apps\.googleusercontent\.com$/;
const savedClient = enteredSecret<GoogleClient>("google-drive-config.bin");
/** What the maker ships beside the program, or whoever works on it keeps in the folder of the sources. */
const SHIPPED = ["google-drive-client.json", "../../.google-local/desktop-client.json"];

/** The pair of this installation; without one nobody can sign in to Google. */
export function googleClient(context: HostContext, environment = process.env): GoogleClient | undefined {
  const { MERIVO_GOOGLE_CLIENT_ID: clientId, MERIVO_GOOGLE_CLIENT_SECRET: clientSecret } = environment;
  return (
    readClient({ clientId, clientSecret }) ??
    readClient(savedClient(context).read()) ??
    SHIPPED.map((file) => readClient(readJson(join(import.meta.dirname, file)))).find(Boolean)
  );
}

/** False on a PC that can't protect it. */
export function saveGoogleClient(context: HostContext, clientId: string, clientSecret: string): boolean {
  const client: GoogleClient = { clientId: clientId.trim(), clientSecret: clientSecret.trim() };
  return savedClient(context).write(client);
}

/** Also in the form in which Google's console hands it out. */
function readClient(source: unknown): GoogleClient | undefined {
  const { installed, ...own } = Object(source);
  const { clientId, client_id, clientSecret, client_secret } = installed ?? own;
  const [id, secret] = [clientId || client_id, clientSecret || client_secret].map((text) => String(text ?? "").trim());
  return id && secret && CLIENT_ID.test(id) ? { clientId: id, clientSecret: secret } : undefined;
}

function readJson(file: string): unknown {
  try {
    return JSON.parse(readFileSync(file, "utf8"));
  } catch {
    return undefined;
  }
}
