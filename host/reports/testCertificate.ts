import { generateKeyPairSync, sign } from "node:crypto";

/** A field of a certificate: what kind it is, how long, and what stands in it. */
function field(kind: number, ...parts: readonly (Buffer | string)[]): Buffer {
  const body = Buffer.concat(parts.map((part) => (typeof part === "string" ? Buffer.from(part, "hex") : part)));
  const { length } = body;
  return Buffer.concat([Buffer.from(length < 128 ? [kind, length] : [kind, 0x82, length >> 8, length & 255]), body]);
}
const list = (...parts: readonly (Buffer | string)[]) => field(0x30, ...parts);
const text = (kind: number, value: string) => field(kind, Buffer.from(value));

/** A new key for `localhost` and the certificate that it has signed itself, valid from that year on. */
export function createTestCertificate(year = 2020) {
  const { privateKey, publicKey } = generateKeyPairSync("ec", { namedCurve: "P-256" });
  const signedWith = list("06082a8648ce3d040302");
  const name = list(field(0x31, list("0603550403", text(0x0c, "localhost"))));
  const lifetime = list(text(0x17, `${year % 100}0101000000Z`), text(0x17, "491231235959Z"));
  const otherNames = list("0603551d11", field(0x04, list(text(0x82, "localhost"))));
  const content = list(
    "a003020102020101",
    signedWith,
    name,
    lifetime,
    name,
    publicKey.export({ type: "spki", format: "der" }),
    field(0xa3, list(otherNames)),
  );
  const certificate = list(content, signedWith, field(0x03, "00", sign("sha256", content, privateKey)));
  const cert = `-----BEGIN CERTIFICATE-----\n${certificate.toString("base64")}\n-----END CERTIFICATE-----`;
  return { key: privateKey.export({ type: "pkcs8", format: "pem" }), cert };
}
