import * as z from "zod";
import { googleAddresses } from "./googleAddresses";
import type { GoogleClient } from "./googleClient";

/** Gives access to the files that this program has made, and to no others. */
const DRIVE_SCOPE = "https://www.googleapis.com/auth/drive.file";
const ANSWER_LIMIT = 30_000;

/** Kept as Google has sent them. */
const googleTokens = z.looseObject({
  access_token: z.string(),
  refresh_token: z.string(),
  scope: z.string().optional(),
});

export type GoogleTokens = z.infer<typeof googleTokens>;

/** The page on which a person lets the shop use its Google Drive. */
export function signInAddress({ clientId }: GoogleClient, email: string, state: string, redirect: string): string {
  const question = new URLSearchParams({
    client_id: clientId,
    redirect_uri: redirect,
    response_type: "code",
    scope: `openid email ${DRIVE_SCOPE}`,
    access_type: "offline",
    prompt: "consent",
    login_hint: email,
    state,
  });
  return `${googleAddresses().signIn}?${question}`;
}

export async function exchangeCode(client: GoogleClient, code: string, redirect: string): Promise<GoogleTokens> {
  const answer = await askForTokens(client, { grant_type: "authorization_code", code, redirect_uri: redirect });
  if (!answer.ok) throw new Error(`Google has refused the sign-in with ${answer.status}.`);
  return googleTokens.parse(await answer.json());
}

export function askForTokens({ clientId, clientSecret }: GoogleClient, grant: Record<string, string>) {
  return fetch(googleAddresses().tokens, {
    method: "POST",
    body: new URLSearchParams({ client_id: clientId, client_secret: clientSecret, ...grant }),
    signal: AbortSignal.timeout(ANSWER_LIMIT),
  });
}

/** An answer that names no scopes has granted all that were asked for. */
export const mayUseDrive = ({ scope }: GoogleTokens): boolean => !scope || scope.split(" ").includes(DRIVE_SCOPE);

export async function emailOf({ access_token }: GoogleTokens): Promise<unknown> {
  const answer = await fetch(googleAddresses().account, {
    headers: { authorization: `Bearer ${access_token}` },
    signal: AbortSignal.timeout(ANSWER_LIMIT),
  });
  if (!answer.ok) throw new Error(`Google does not say whose account it is: ${answer.status}.`);
  return z.object({ email: z.string().optional() }).parse(await answer.json()).email;
}
