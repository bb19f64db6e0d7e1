import "reflect-metadata";
import { createPrivateKey, X509Certificate as NodeCertificate, randomBytes, type webcrypto } from "node:crypto";
import { isIP } from "node:net";
import { hostname } from "node:os";
import {
  AuthorityKeyIdentifierExtension,
  BasicConstraintsExtension,
  ExtendedKeyUsage,
  ExtendedKeyUsageExtension,
  KeyUsageFlags,
  KeyUsagesExtension,
  SubjectAlternativeNameExtension,
  SubjectKeyIdentifierExtension,
  X509Certificate,
  X509CertificateGenerator,
} from "@peculiar/x509";
import type { CertificateStatus } from "../../../shared/bridge/serverOperations";
import { Refusal } from "../../../shared/refusal";
import type { SecretFile } from "../../desktop/secretFile";
import { isThisPc, networkAddresses } from "../networkAddresses";
import { comparisonCode } from "./comparisonCode";

const DAY = 24 * 60 * 60_000;
/** Before and after it is made: with a clock that is ahead on that day, no counter would trust it for as long. */
const AUTHORITY_DAYS = 20 * 365;
/** Programs trust no server certificate that is made for longer. */
const SERVER_DAYS = 397;
const RENEWAL_DAYS = 30;
/** A counter's clock can be behind. */
const BEFORE = 2 * DAY;
const ALGORITHM = { name: "ECDSA", namedCurve: "P-256", hash: "SHA-256" };

/** As PEM texts. */
export interface KeptCertificates {
  host: string;
  authority: string;
  /** None when the certificate was imported. */
  authorityKey?: string;
  certificate: string;
  key: string;
  /** The addresses and names that the certificate is for. */
  names: string[];
}

/** By what the counters know their server: the shop's own authority, and the certificate of this PC under it. */
export class ShopCertificates {
  readonly #file: SecretFile<KeptCertificates>;
  readonly #clock: () => number;

  constructor(file: SecretFile<KeptCertificates>, clock: () => number) {
    this.#file = file;
    this.#clock = clock;
  }

  status(): CertificateStatus {
    const kept = this.#file.read();
    if (!kept) return { configured: false };
    const { notBefore, notAfter } = new X509Certificate(kept.certificate);
    const left = notAfter.getTime() - this.#clock();
    const host = toldHost(kept);
    const [present] = networkAddresses();
    return {
      configured: true,
      host,
      ...(present && isLost(host) && !kept.authorityKey && { missingAddress: present }),
      comparisonCode: comparisonCode(new NodeCertificate(kept.authority).raw),
      validUntil: notAfter.toISOString(),
      expired: left <= 0,
      notYetValid: notBefore.getTime() > this.#clock(),
      renewalDue: left < RENEWAL_DAYS * DAY,
    };
  }

  /** What the door needs. A certificate that has run out opens no door. */
  forServer(): { cert: string; key: string; missingAddress?: string; url(port: number): string } {
    const { configured, expired, notYetValid, host = "", missingAddress } = this.status();
    if (!configured) throw new Refusal("Create the shop certificate first.");
    if (expired) throw new Refusal("The shop certificate has expired. Renew it, then start the server.");
    if (notYetValid) throw new Refusal("The shop certificate is not valid yet. Check this PC's date.");
    const { certificate, authority, key } = this.#file.read() as KeptCertificates;
    const address = isIP(host) === 6 ? `[${host}]` : host;
    return { cert: `${certificate}\n${authority}`, key, missingAddress, url: (port) => `https://${address}:${port}` };
  }

  /** Makes the certificate, or renews it under the same authority: counters keep the code that they know. */
  async generate(host: string): Promise<CertificateStatus> {
    const name = checkedHost(host);
    const kept = this.#file.read();
    if (kept && !kept.authorityKey && !this.status().expired) {
      // Another authority would cut off every counter.
      throw new Refusal("This certificate was imported. Import the renewed one with its key instead.");
    }
    const authority = kept?.authorityKey
      ? { certificate: kept.authority, key: kept.authorityKey }
      : await this.#newAuthority();
    this.#file.write(await this.#newCertificate(name, authority));
    return this.status();
  }

  /**
   * A router may have given this PC another address, and no certificate lasts for ever: then there is a new one under the
   * same authority, before any counter is turned away.
   */
  async renewWhenDue(): Promise<void> {
    const kept = this.#file.read();
    if (!kept?.authorityKey) return;
    const { renewalDue, notYetValid } = this.status();
    const host = presentHost(kept.host);
    const isForAll = host === kept.host && namesOf(host).every((name) => kept.names.includes(name));
    if (isForAll && !renewalDue && !notYetValid) return;
    const authority = { certificate: kept.authority, key: kept.authorityKey };
    this.#file.write(await this.#newCertificate(host, authority));
  }

  /** A certificate that somebody else has made, with its key. After it, the file holds who has issued it. */
  import(host: string, certificateFile: string, keyFile: string): CertificateStatus {
    const name = checkedHost(host);
    const texts = certificateFile.match(/-----BEGIN CERTIFICATE-----[^-]+-----END CERTIFICATE-----/g) ?? [];
    const chain = texts.map((text) => new NodeCertificate(text));
    const [read] = chain;
    const authority = texts.at(-1);
    if (!read || !authority) throw new Refusal("This file holds no certificate. Choose a PEM file.");
    // No counter would trust half a chain.
    if (!chain.every((each, place) => each.checkIssued(chain[place + 1] ?? each))) {
      throw new Refusal("This file lacks the certificate's authority. Choose a PEM file with the whole chain.");
    }
    const named = namedHost(read, name);
    if (!named) throw new Refusal(`This certificate is not made for ${name}, nor for another address of this PC.`);
    if (!isKeyOf(read, keyFile)) throw new Refusal("This key does not belong to the certificate.");
    const certificate = texts.slice(0, Math.max(1, texts.length - 1)).join("\n");
    this.#file.write({ host: named, authority, certificate, key: keyFile, names: [named] });
    return this.status();
  }

  /** The public half of the authority, for counters that are set up by a file. */
  authority(): string {
    const kept = this.#file.read();
    if (!kept) throw new Refusal("Create the shop certificate first.");
    return kept.authority;
  }

  async #newAuthority() {
    const keys = await crypto.subtle.generateKey(ALGORITHM, true, ["sign", "verify"]);
    const certificate = await X509CertificateGenerator.createSelfSigned({
      serialNumber: randomBytes(16).toString("hex"),
      // Two shops on one network have two authorities.
      name: `CN=Kavro POS shop ${randomBytes(4).toString("hex")}`,
      notBefore: new Date(this.#clock() - AUTHORITY_DAYS * DAY),
      notAfter: new Date(this.#clock() + AUTHORITY_DAYS * DAY),
      keys,
      signingAlgorithm: ALGORITHM,
      extensions: [
        new BasicConstraintsExtension(true, 0, true),
        new KeyUsagesExtension(KeyUsageFlags.keyCertSign | KeyUsageFlags.cRLSign, true),
        await SubjectKeyIdentifierExtension.create(keys.publicKey),
      ],
    });
    return { certificate: certificate.toString("pem"), key: await pemOf(keys.privateKey) };
  }

  async #newCertificate(host: string, authority: { certificate: string; key: string }): Promise<KeptCertificates> {
    const { notYetValid, validUntil = "" } = this.status();
    // This PC's clock was set back since the last one. That of the counters can be the right one: it holds for both.
    const until = notYetValid ? Date.parse(validUntil) : 0;
    const now = this.#clock();
    const issuer = new X509Certificate(authority.certificate);
    const keys = await crypto.subtle.generateKey(ALGORITHM, true, ["sign", "verify"]);
    const names = namesOf(host);
    const certificate = await X509CertificateGenerator.create({
      serialNumber: randomBytes(16).toString("hex"),
      subject: "CN=Kavro POS shop server",
      issuer: issuer.subject,
      notBefore: new Date(now - BEFORE),
      notAfter: new Date(Math.max(now + SERVER_DAYS * DAY, until)),
      publicKey: keys.publicKey,
      signingKey: await signingKeyOf(authority.key),
      signingAlgorithm: ALGORITHM,
      extensions: [
        new BasicConstraintsExtension(false, undefined, true),
        new KeyUsagesExtension(KeyUsageFlags.digitalSignature, true),
        new ExtendedKeyUsageExtension([ExtendedKeyUsage.serverAuth]),
        new SubjectAlternativeNameExtension(
          names.map((value) => ({ type: isIP(value) ? ("ip" as const) : ("dns" as const), value })),
        ),
        await AuthorityKeyIdentifierExtension.create(issuer.publicKey),
      ],
    });
    return {
      host,
      names,
      authority: authority.certificate,
      authorityKey: authority.key,
      certificate: certificate.toString("pem"),
      key: await pemOf(keys.privateKey),
    };
  }
}

/** A name stays right, whatever address this PC gets. */
const isLost = (host: string) => isIP(host) !== 0 && !isThisPc(host);

/** The address that people are told: the present one, once this PC has lost the one that it had. */
function presentHost(host: string): string {
  const [present] = networkAddresses();
  return present && isLost(host) ? present : host;
}

/** The same for a certificate from a file, which nobody here can make anew: only what it names can be told. */
const toldHost = ({ authorityKey, certificate, host }: KeptCertificates): string =>
  authorityKey ? host : (namedHost(new NodeCertificate(certificate), host) ?? host);

/** Where a certificate lets this PC be found: at the wanted address, or at another one that the PC has. */
function namedHost(certificate: NodeCertificate, wanted: string): string | undefined {
  const named = [wanted, ...networkAddresses()].filter((host) =>
    isIP(host) ? certificate.checkIP(host) : certificate.checkHost(host),
  );
  return named.find((host) => !isLost(host)) ?? named[0];
}

/** Some PCs have a name that no certificate can hold. */
const namesOf = (host: string) =>
  [...new Set([host, ...networkAddresses(), "127.0.0.1", "localhost", hostname()])].filter((name) =>
    /^[\w.:-]+$/.test(name),
  );

function checkedHost(host: string): string {
  const name = host.trim();
  if (isIP(name) || /^[A-Za-z0-9]([A-Za-z0-9.-]{0,43}[A-Za-z0-9])?$/.test(name)) return name;
  throw new Refusal("Enter this PC's network address, such as 192.168.1.10.");
}

function isKeyOf(certificate: NodeCertificate, keyFile: string): boolean {
  try {
    return certificate.checkPrivateKey(createPrivateKey(keyFile));
  } catch {
    return false;
  }
}

async function pemOf(key: webcrypto.CryptoKey): Promise<string> {
  const der = Buffer.from(await crypto.subtle.exportKey("pkcs8", key));
  return createPrivateKey({ key: der, format: "der", type: "pkcs8" })
    .export({ format: "pem", type: "pkcs8" })
    .toString();
}

function signingKeyOf(pem: string): Promise<webcrypto.CryptoKey> {
  const der = createPrivateKey(pem).export({ format: "der", type: "pkcs8" });
  return crypto.subtle.importKey("pkcs8", new Uint8Array(der), ALGORITHM, false, ["sign"]);
}
