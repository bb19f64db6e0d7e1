import { createHmac, X509Certificate } from "node:crypto";

/**
 * By this a server shows a counter that it is the shop's, whatever certificate it has now: nobody else knows the hash of
 * the counter's secret, and whoever stands between them can't have it made for an authority of their own.
 */
export const proofOf = (secretHash: string, question: string, authority: X509Certificate): string =>
  createHmac("sha256", secretHash).update(question).update(authority.raw).digest("hex");

/** A server shows its own certificate first, and the authority last. */
export const lastCertificate = (certificates: string): X509Certificate =>
  new X509Certificate(certificates.slice(certificates.lastIndexOf("-----BEGIN CERTIFICATE-----")));
