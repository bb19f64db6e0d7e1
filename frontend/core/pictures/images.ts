import { Refusal } from "../../../shared/refusal";

/** Longest sides in pixels, and how well the picture is kept, between 0 and 1. */
export const PRODUCT_IMAGE_MAX_SIDE = 600;
export const PRODUCT_IMAGE_QUALITY = 0.75;
export const LOGO_IMAGE_MAX_SIDE = 512;
const SHARED_IMAGE_MAX_SIDE = 384;
const SHARED_IMAGE_QUALITY = 0.65;

const KEEP_AS_IS_BYTES = 100 * 1024;
const KEPT_TYPES = ["image/png", "image/jpeg", "image/webp"];
/** Characters of the data address. */
const LARGEST_SHARED_IMAGE = 140_000;
const SHARED_AS_IS = /^data:image\/(png|jpeg|webp);base64,/;

const STORED_PICTURE = "pos-media://image/";

/** Where the window finds a picture that a record refers to; other addresses stay as they are. */
export function pictureAddress(reference: string): string {
  return reference.startsWith(STORED_PICTURE) ? `/media/${reference.slice(STORED_PICTURE.length)}` : reference;
}

/** The size of a picture whose longer side is no longer than `maxSide`. Never enlarges. */
export function fitWithin(width: number, height: number, maxSide: number): { width: number; height: number } {
  const longer = Math.max(width, height);
  if (longer <= maxSide) return { width, height };
  const scaled = (side: number) => Math.max(1, Math.round((side * maxSide) / longer));
  return { width: scaled(width), height: scaled(height) };
}

/** Shrinks a chosen picture and answers it as a data address. Small ones that already fit stay as they are. */
export async function prepareImage(file: Blob, maxSide = PRODUCT_IMAGE_MAX_SIDE, quality = 0.82): Promise<string> {
  const picture = await createImageBitmap(file).catch(() => {
    throw new Refusal("This file is not an image the app can read. Use a PNG, JPEG or WebP picture.");
  });
  try {
    const size = fitWithin(picture.width, picture.height, maxSide);
    const fits = size.width === picture.width && size.height === picture.height;
    if (fits && file.size <= KEEP_AS_IS_BYTES && KEPT_TYPES.includes(file.type)) return await dataAddress(file);
    const smaller = await drawAsWebp(picture, size, quality);
    return await dataAddress(smaller && smaller.size < file.size ? smaller : file);
  } finally {
    picture.close();
  }
}

async function drawAsWebp(
  picture: ImageBitmap,
  { width, height }: { width: number; height: number },
  quality: number,
): Promise<Blob | null> {
  const canvas = new OffscreenCanvas(width, height);
  const surface = canvas.getContext("2d");
  if (!surface) return null;
  surface.imageSmoothingQuality = "high";
  surface.drawImage(picture, 0, 0, width, height);
  return canvas.convertToBlob({ type: "image/webp", quality });
}

function dataAddress(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error ?? new Refusal("The image could not be read."));
    reader.readAsDataURL(file);
  });
}

/** A product's picture as it travels to the shop server; the empty text when there is none. */
export async function shopImage(reference: string | null | undefined): Promise<string> {
  if (!reference) return "";
  if (SHARED_AS_IS.test(reference) && reference.length <= LARGEST_SHARED_IMAGE) return reference;
  if (!reference.startsWith(STORED_PICTURE) && !reference.startsWith("data:image/")) {
    throw new Refusal("Select the product image again to share it with the counters.");
  }
  const answer = await fetch(pictureAddress(reference));
  if (!answer.ok) throw new Refusal("The image could not be read.");
  const shared = await prepareImage(await answer.blob(), SHARED_IMAGE_MAX_SIDE, SHARED_IMAGE_QUALITY);
  if (shared.length > LARGEST_SHARED_IMAGE) {
    throw new Refusal("Choose a smaller product picture (under 100 KB after resizing).");
  }
  return shared;
}
