import { readFileSync } from "node:fs";
import { extname } from "node:path";
import type { MediaStore } from "../database/engine/types";

const PICTURE = /(?:pos-media:\/\/image|(?:http:\/\/127\.0\.0\.1:\d+)?\/media)\/([0-9a-f]{64}\.[a-z]+)/g;

/** Documents stand outside the shop and can't fetch its pictures, so the page carries them. */
export function withPictures(html: string, media: MediaStore): string {
  return html.replace(PICTURE, (address, name: string) => {
    const file = media.resolve(`pos-media://image/${name}`);
    return file ? `data:image/${extname(file).slice(1)};base64,${readFileSync(file, "base64")}` : address;
  });
}
