import { X509Certificate } from "node:crypto";
import { Refusal } from "../../shared/refusal";
import { proofOf } from "../shopServer/certificates/proof";
import { hashSecret, newSecret } from "../shopServer/people/secrets";
import { ServerConnection, shownAuthority } from "./serverConnection";

/**
 * The authority of a server that shows another one than this counter knows: the shop has a new certificate, or moved to a
 * new PC by a copy. Only the shop's own server can prove that it knows this counter; from a copy that is older than the
 * counter, that it has the shop's id, which nobody but its counters is told. Nobody who could compare codes signs in on a
 * counter.
 */
export async function provenAuthority(
  url: string,
  { id: registrationId, secret }: { id: string; secret: string },
  shop?: string,
): Promise<string | undefined> {
  const authority = new X509Certificate(await shownAuthority(url));
  const connection = new ServerConnection({ url, authority: authority.toString() }, () => ({}));
  const knows = async (asked: string | null, known: string) => {
    const question = newSecret();
    const { proof } = await connection.ask("prove", { registrationId: asked, question });
    return proof === proofOf(hashSecret(known), question, authority);
  };
  try {
    const isProven = await knows(registrationId, secret).catch((error: unknown) => {
      if (shop && error instanceof Refusal && error.code === "UNKNOWN_COUNTER") return knows(null, shop);
      throw error;
    });
    return isProven ? authority.toString() : undefined;
  } finally {
    connection.close();
  }
}
