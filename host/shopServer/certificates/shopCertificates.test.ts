/*
 * Checks how the shop's certificates are made, imported and renewed while this PC's addresses and
 * clock change. The network is replaced by a list that the tests set, and the clock by a function.
 * That list is shared and not reset between tests, whereas every openCertificates() has a secret
 * file of its own and hence its own authority.
 */
import { X509Certificate } from "node:crypto";
import { expect, test, vi } from "vitest";
import { testSecretFile } from "../../desktop/testSecretFile";
import { type KeptCertificates, ShopCertificates } from "./shopCertificates";

/**
 * vi.mock is moved above the imports, so what its factory uses must be hoisted too. The list is
 * read at each call, so a new array takes effect at once.
 */
const pc = vi.hoisted(() => ({ addresses: ["192.168.1.10"] }));
vi.mock("../networkAddresses", () => ({
  networkAddresses: () => pc.addresses,
  isThisPc: (address: string) => ["127.0.0.1", ...pc.addresses].includes(address),
}));

function openCertificates(now = () => Date.now()) {
  const file = testSecretFile<KeptCertificates>();
  return { certificates: new ShopCertificates(file, now), kept: () => file.read() as KeptCertificates };
}

test("a certificate from elsewhere is taken with its whole chain, and not replaced by another authority", async () => {
  const elsewhere = openCertificates();
  const made = await elsewhere.certificates.generate("127.0.0.1");
  const { certificate, authority, key } = elsewhere.kept();

  pc.addresses = ["192.168.1.11"];
  let later = 0;
  const { certificates } = openCertificates(() => Date.now() + later);
  const whole = `${certificate}\n${authority}`;
  // Each row passes the checks before its own. The server certificate alone fails as its own
  // issuer, and the authority's key is a real key, but the wrong one.
  for (const [host, file, keyFile, problem] of [
    ["127.0.0.1", "no PEM", key, "holds no certificate"],
    ["127.0.0.1", certificate, key, "lacks the certificate's authority"],
    ["192.0.2.77", whole, key, "not made for 192.0.2.77"],
    ["127.0.0.1", whole, elsewhere.kept().authorityKey ?? "", "does not belong"],
  ] as const) {
    expect(() => certificates.import(host, file, keyFile)).toThrow(problem);
  }
  expect(certificates.import("127.0.0.1", whole, key)).toMatchObject({ comparisonCode: made.comparisonCode });
  await expect(certificates.generate("127.0.0.1")).rejects.toThrow("was imported");

  // Once it has run out, no counter is connected any more.
  later = 400 * 24 * 60 * 60_000;
  expect(() => certificates.forServer()).toThrow("has expired");
  // 400 days are more than the 397 that a server certificate lasts. Once the imported one has
  // expired, a new authority may replace it.
  expect(await certificates.generate("127.0.0.1")).toMatchObject({ expired: false });
});

test("a certificate from elsewhere serves at any address of this PC that it names, and says when there is none", async () => {
  const elsewhere = openCertificates();
  pc.addresses = ["192.168.1.20", "192.168.1.30"];
  await elsewhere.certificates.generate("192.168.1.20");
  const { certificate, authority, key } = elsewhere.kept();

  // The panel still has the address of the certificate before.
  const { certificates } = openCertificates();
  // The certificate names .20 and .30 but not .10, so the first named address that this PC has is
  // taken.
  const first = certificates.import("192.168.1.10", `${certificate}\n${authority}`, key);
  expect(first).toMatchObject({ host: "192.168.1.20" });
  expect(first.missingAddress).toBeUndefined();
  pc.addresses = ["192.168.1.30"];
  expect(certificates.status()).toMatchObject({ host: "192.168.1.30" });
  expect(certificates.forServer().url(8443)).toBe("https://192.168.1.30:8443");

  pc.addresses = ["192.168.1.40"];
  await certificates.renewWhenDue();
  // None of the named addresses is left, and without the authority's key nothing can be renewed:
  // the old host stays, with the present address reported as missing.
  expect(certificates.status()).toMatchObject({ host: "192.168.1.20", missingAddress: "192.168.1.40" });
  expect(certificates.forServer()).toMatchObject({ missingAddress: "192.168.1.40" });
});

test("a certificate that is made while this PC's clock is years ahead holds once that is set right", async () => {
  let now = Date.parse("2035-01-01T12:00:00+05:00");
  const { certificates, kept } = openCertificates(() => now);
  const { comparisonCode } = await certificates.generate("127.0.0.1");
  now = Date.now();
  await certificates.renewWhenDue();
  const { authority, certificate } = kept();
  for (const each of [authority, certificate]) {
    // The authority starts 20 × 365 days before it is made, so about 2015, and holds already. Only
    // the server certificate had to be renewed, which keeps the comparison code.
    expect(Date.parse(new X509Certificate(each).validFrom)).toBeLessThan(now);
  }
  expect(certificates.status()).toMatchObject({ notYetValid: false, comparisonCode });
});

test("a certificate that is made while this PC's clock is in 2020 holds for counters with the right one", async () => {
  let now = Date.now();
  const { certificates, kept } = openCertificates(() => now);
  const { validUntil = "" } = await certificates.generate("127.0.0.1");
  now = Date.parse("2020-01-01T12:00:00+05:00");
  expect(() => certificates.forServer()).toThrow("not valid yet");
  await certificates.renewWhenDue();
  expect(certificates.forServer().cert).toContain(kept().certificate);
  // 397 days from 2020 would end long before today, so the renewal keeps the later end of the
  // certificate before it.
  expect(certificates.status()).toMatchObject({ notYetValid: false, validUntil });
});
