import { hasHost } from "../bridge";
import { askStoreAsync } from "../store/storeRequests";
import { PRODUCT_IMAGE_MAX_SIDE, PRODUCT_IMAGE_QUALITY, prepareImage } from "./images";

/** Stores a chosen product photo and answers what the product's record refers to it by. */
export async function saveProductImage(file: Blob): Promise<string> {
  const dataUrl = await prepareImage(file, PRODUCT_IMAGE_MAX_SIDE, PRODUCT_IMAGE_QUALITY);
  return hasHost() ? askStoreAsync("saveImage", { dataUrl }) : dataUrl;
}
