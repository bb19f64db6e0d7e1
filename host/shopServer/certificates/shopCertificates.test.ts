import { expect, test } from "vitest";
import { testSecretFile } from "../../desktop/testSecretFile";
import { type KeptCertificates, ShopCertificates } from "./shopCertificates";

function openCertificates(now = () => Date.now()) {
  const file = testSecretFile<KeptCertificates>();
  return { certificates: new ShopCertificates(file, now), kept: () => file.read() as KeptCertificates };
}

test("a certificate from elsewhere is taken with its whole chain, and not replaced by another authority", async () => {
  const elsewhere = openCertificates();
  const made = await elsewhere.certificates.generate("127.0.0.1");
  const { certificate, authority, key } = elsewhere.kept();

  let later = 0;
  const { certificates } = openCertificates(() => Date.now() + later);
  const whole = `${certificate}\n${authority}`;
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
  expect(await certificates.generate("127.0.0.1")).toMatchObject({ expired: false });
});
