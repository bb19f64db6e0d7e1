import { createHash, createPublicKey, verify } from "node:crypto";
import { createReadStream, createWriteStream } from "node:fs";
import { pipeline } from "node:stream/promises";
import * as z from "zod";

/** The maker signs the text of the release, so that nobody can offer another program or an older version as new. */
const signedRelease = z.object({ release: z.string(), signature: z.base64() });

const release = z.object({
  version: z.string().regex(/^\d+(\.\d+)*$/),
  /** Where the program lies that installs this version. */
  address: z.url(),
  sha256: z.string().regex(/^[0-9a-f]{64}$/),
  sizeBytes: z.int().positive(),
});

export type Release = z.infer<typeof release>;

/** Where new versions come from. */
export interface Releases {
  latest(): Promise<Release>;
}

/**
 * The feed that this installation was set up with: its address and the maker's public key (PEM, Ed25519). They never
 * come from the shop's data, which a restored backup could replace. Without them there is none.
 */
export function installedReleases(environment: NodeJS.ProcessEnv = process.env): Releases | null {
  const { KAVRO_UPDATE_ADDRESS: address, KAVRO_UPDATE_PUBLIC_KEY: publicKey } = environment;
  if (!address || !publicKey) return null;
  const key = createPublicKey(publicKey.replaceAll("\\n", "\n"));
  return {
    async latest() {
      const response = await fetch(address, { signal: AbortSignal.timeout(15_000) });
      if (!response.ok) throw new Error(`The update feed answered ${response.status}`);
      const signed = signedRelease.parse(await response.json());
      const isGenuine = verify(null, Buffer.from(signed.release), key, Buffer.from(signed.signature, "base64"));
      if (!isGenuine) throw new Error("The release on offer is not signed by the maker");
      return release.parse(JSON.parse(signed.release));
    },
  };
}

/** Saves the program of a release. Whether it arrived whole is for `isProgramOf` to say. */
export async function downloadProgram(
  { address, sizeBytes }: Release,
  file: string,
  progress: (bytes: number) => void,
): Promise<void> {
  const response = await fetch(address);
  if (!response.ok || !response.body) throw new Error(`The download answered ${response.status}`);
  let bytes = 0;
  await pipeline(
    response.body,
    async function* (chunks: AsyncIterable<Uint8Array>) {
      for await (const chunk of chunks) {
        bytes += chunk.length;
        if (bytes > sizeBytes) throw new Error("The download is larger than the release");
        progress(bytes);
        yield chunk;
      }
    },
    createWriteStream(file, { mode: 0o700 }),
  );
}

/** Whether a file is exactly the program that the maker signed. */
export async function isProgramOf({ sha256 }: Release, file: string): Promise<boolean> {
  const hash = createHash("sha256");
  try {
    await pipeline(createReadStream(file), hash);
  } catch {
    return false;
  }
  return hash.digest("hex") === sha256;
}
