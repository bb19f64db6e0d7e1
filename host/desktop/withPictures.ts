import type { MediaStore } from "../database/engine/plainTypes";

const PICTURE = /(?:pos-media:\/\/image|(?:http:\/\/127\.0\.0\.1:\d+)?\/media)\/([0-9a-f]{64}\.[a-z]+)/g;

/** Documents stand outside the shop and can't fetch its pictures, so the page carries them. */
export function withPictures(html: string, media: MediaStore): string {
  return html.replace(PICTURE, (address, name: string) => media.read(`pos-media://image/${name}`) ?? address);
}
