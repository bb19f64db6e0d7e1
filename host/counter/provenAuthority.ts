import { X509Certificate } from "node:crypto";
import { proofOf } from "../shopServer/certificates/proof";
import { hashSecret, newSecret } from "../shopServer/people/secrets";
import { ServerConnection, shownAuthority } from "./serverConnection";

/**
 * The authority of a server that shows another one than this counter knows: the shop has a new certificate, or moved to a
 * new PC by a copy. Only the shop's own server can prove that it knows this counter. Nobody who could compare codes signs
 * in on a counter.
 */
export async function provenAuthority(
  url: string,
  { id: registrationId, secret }: { id: string; secret: string },
): Promise<string | undefined> {
  const authority = new X509Certificate(await shownAuthority(url));
  const connection = new ServerConnection({ url, authority: authority.toString() }, () => ({}));
  try {
    const question = newSecret();
    const { proof } = await connection.ask("prove", { registrationId, question });
    return proof === proofOf(hashSecret(secret), question, authority) ? authority.toString() : undefined;
  } finally {
    connection.close();
  }
}
