import { X509Certificate } from "node:crypto";
import { Refusal } from "../../shared/refusal";
import { isLater, type ShopOrigin } from "../../shared/shopServer/restoredShop";
import { proofOf } from "../shopServer/certificates/proof";
import { hashSecret, newSecret } from "../shopServer/people/secrets";
import { ServerConnection, shownAuthority } from "./serverConnection";

/** A server that has proved what it was asked for. */
export interface ProvenServer {
  authority: string;
  /** The mark of the shop there. Servers of an older version don't say it. */
  restored?: string;
}

/**
 * The server that shows another authority than this counter knows: the shop has a new certificate, or moved to a new PC by a
 * copy. Only the shop's own server can prove that it knows this counter.
 */
export const provenServer = (
  url: string,
  { id, secret }: { id: string; secret: string },
): Promise<ProvenServer | undefined> => provedBy(url, id, secret);

/**
 * The server at an address, if it has the shop of this id. That is in every backup, so it only tells this shop from another
 * one: whom to trust, a person says who has compared the codes.
 */
export async function serverOfShop(url: string, shop: string | undefined): Promise<ProvenServer | undefined> {
  if (shop === undefined) return undefined;
  try {
    return await provedBy(url, null, shop);
  } catch (error) {
    // Its shop has no id yet.
    if (error instanceof Refusal) return undefined;
    throw error;
  }
}

/** Tells the server at an address when the shop that it has was brought back elsewhere since, as this PC knows it. */
export async function tellLeftBehind(url: string, { shop, restored }: ShopOrigin): Promise<void> {
  const there = await serverOfShop(url, shop);
  if (!there || !shop || !restored || !isLater(restored, there.restored)) return;
  const connection = new ServerConnection({ url, authority: there.authority }, () => ({}));
  await connection.ask("wentOn", { shop, restored }).finally(() => connection.close());
}

/** Asks a server that nobody trusts yet to prove that it knows something, which isn't told to it. */
async function provedBy(url: string, registrationId: string | null, known: string): Promise<ProvenServer | undefined> {
  const authority = new X509Certificate(await shownAuthority(url));
  const connection = new ServerConnection({ url, authority: authority.toString() }, () => ({}));
  const question = newSecret();
  try {
    const { proof, restored } = await connection.ask("prove", { registrationId, question });
    const isProved = proof === proofOf(hashSecret(known), question, authority);
    return isProved ? { authority: authority.toString(), restored } : undefined;
  } finally {
    connection.close();
  }
}
