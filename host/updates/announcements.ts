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
      const text = await (await get(this.#address)).text();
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
  const response = await get(banner.image);
  const type = response.headers.get("content-type") ?? "";
  const picture = Buffer.from(await response.arrayBuffer());
  if (!PICTURE_TYPES.includes(type) || picture.length > LARGEST_PICTURE) throw new Error("This is no picture to show");
  return { ...banner, image: `data:${type};base64,${picture.toString("base64")}` };
}

async function get(address: string): Promise<Response> {
  const response = await fetch(address, { signal: AbortSignal.timeout(15_000) });
  if (!response.ok) throw new Error(`${address} answered ${response.status}`);
  return response;
}
