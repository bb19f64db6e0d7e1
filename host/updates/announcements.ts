import * as z from "zod";
import type { PosBanner } from "../../shared/bridge/updateMethods";

const shared = { id: z.string().min(1), title: z.string().optional() };

const announcement = z
  .discriminatedUnion("kind", [
    z.object({
      ...shared,
      kind: z.literal("text"),
      tone: z.string().optional(),
      text: z.string().min(1),
      showInApp: z.boolean().optional(),
    }),
    z.object({
      ...shared,
      kind: z.literal("image"),
      /** The picture's address. */
      image: z.url(),
      orientation: z.enum(["horizontal", "vertical"]),
    }),
  ])
  .nullable();

const PICTURE_TYPES = ["image/png", "image/jpeg", "image/webp", "image/gif"];
/** In bytes: it goes into every open page. */
const LONGEST_ANNOUNCEMENT = 100_000;
const LARGEST_PICTURE = 2_000_000;

/** The maker's one announcement, or none. Where it is asked for belongs to this installation, never to the shop's data. */
export class Announcements {
  readonly #address: string | undefined;
  #text = "null";
  #banner: PosBanner | null = null;
  #isAsking = false;

  constructor(address: string | undefined) {
    this.#address = address;
  }

  get current(): PosBanner | null {
    return this.#banner;
  }

  /** Asks for the present announcement. Without a network the last one stays. */
  async refresh(changed: (banner: PosBanner | null) => void): Promise<void> {
    if (!this.#address || this.#isAsking) return;
    this.#isAsking = true;
    try {
      const { body } = await get(this.#address, LONGEST_ANNOUNCEMENT);
      const text = new TextDecoder().decode(body);
      if (text === this.#text) return;
      this.#banner = await withPicture(announcement.parse(JSON.parse(text)));
      this.#text = text;
      changed(this.#banner);
    } catch {
      // The next time may go better.
    } finally {
      this.#isAsking = false;
    }
  }
}

/** The screens get the picture itself: their page asks no other server for anything. */
async function withPicture(banner: PosBanner | null): Promise<PosBanner | null> {
  if (banner?.kind !== "image") return banner;
  const { type, body } = await get(banner.image, LARGEST_PICTURE);
  if (!PICTURE_TYPES.includes(type)) throw new Error("This is no picture to show");
  return { ...banner, image: `data:${type};base64,${body.toString("base64")}` };
}

/** Reads what lies at an address. Of what is longer than it may be, the rest stays there. */
async function get(address: string, mostBytes: number): Promise<{ type: string; body: Buffer }> {
  const response = await fetch(address, { signal: AbortSignal.timeout(15_000) });
  const isLong = Number(response.headers.get("content-length")) > mostBytes;
  if (!response.ok || !response.body || isLong) {
    await response.body?.cancel();
    throw new Error(`${address} answered ${response.status}${isLong ? ", but too much" : ""}`);
  }
  const chunks: Uint8Array[] = [];
  let bytes = 0;
  // Leaving the loop ends the download.
  for await (const chunk of response.body) {
    bytes += chunk.length;
    if (bytes > mostBytes) throw new Error(`${address} answered too much`);
    chunks.push(chunk);
  }
  return { type: response.headers.get("content-type") ?? "", body: Buffer.concat(chunks) };
}
