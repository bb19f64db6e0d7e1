import * as z from "zod";

/** A copy with photos wraps the backup's document, as a text beside the list of the photos. */
export const COPY_FORMAT = "kavro-pos-drive-v2";

export const LARGEST_PHOTO = 20 * 1024 * 1024;

const copiedPhoto = z.object({
  /** The file in Google Drive. */
  id: z.string().regex(/^[\w-]+$/),
  name: z.string().regex(/^[0-9a-f]{64}\.(?:png|jpeg|webp|gif|avif)$/),
  /** In bytes, as it was before it was encrypted. */
  size: z.int().min(1).max(LARGEST_PHOTO),
  encrypted: z.boolean(),
});

export const copiedPhotos = z.array(copiedPhoto).max(100_000);

export type CopiedPhoto = z.infer<typeof copiedPhoto>;
