/*
 * Turns the lines of a demo receipt for the shop's trade into products for label previews.
 */
import { getBusinessTypeId } from "../../core/settings";
import { receiptBusiness, sampleReceiptData } from "../../printing";
import type { LabelProduct } from "../drawing/labelFields";

const SAMPLES = 3;

/** Goods of the shop's trade, for looking at designs. */
export function sampleLabels(shopName: string): LabelProduct[] {
  const shop = { name: shopName, address: "", phone: "", ntn: "", logo: "" };
  const { lines } = sampleReceiptData(shop, "", "DEMO", SAMPLES, receiptBusiness(getBusinessTypeId()));
  // The details are split at " / ": "M / Red" gives size M and color Red, and a missing part
  // becomes empty.
  return lines.map(({ name, sku = "", price, size: details = "" }) => {
    const [size = "", color = ""] = details.split(" / ");
    return { name, sku, price, size, color, brand: shopName, productBrand: "" };
  });
}
