import { X509Certificate } from "node:crypto";
import { Refusal } from "../../shared/refusal";
import { proofOf } from "../shopServer/certificates/proof";
import { hashSecret, newSecret } from "../shopServer/people/secrets";
import { ServerConnection, shownAuthority } from "./serverConnection";

/**
 * The authority of a server that shows another one than this counter knows: the shop has a new certificate, or moved to a
 * new PC by a copy. Only the shop's own server can prove that it knows this counter.
 */
export const provenAuthority = (
  url: string,
  { id, secret }: { id: string; secret: string },
): Promise<string | undefined> => authorityProvedBy(url, id, secret);

/**
 * Whether a server has the shop of this id. That is in every backup, so it only tells this shop from another one: whom to
 * trust, a person says who has compared the codes.
 */
export async function hasShop(url: string, shop: string | undefined): Promise<boolean> {
  if (shop === undefined) return false;
  try {
    return (await authorityProvedBy(url, null, shop)) !== undefined;
  } catch (error) {
    // Its shop has no id yet.
    if (error instanceof Refusal) return false;
    throw error;
  }
}

/** Asks a server that nobody trusts yet to prove that it knows something, which isn't told to it. */
async function authorityProvedBy(
  url: string,
  registrationId: string | null,
  known: string,
): Promise<string | undefined> {
  const authority = new X509Certificate(await shownAuthority(url));
  const connection = new ServerConnection({ url, authority: authority.toString() }, () => ({}));
  const question = newSecret();
  try {
    const { proof } = await connection.ask("prove", { registrationId, question });
    return proof === proofOf(hashSecret(known), question, authority) ? authority.toString() : undefined;
  } finally {
    connection.close();
  }
}
