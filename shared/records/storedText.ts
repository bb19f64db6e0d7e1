import type { StoredTexts, StoredValues } from "./storedValues";

/** Keys that hold a text as JSON, in quotation marks. */
type JsonTextKey = {
  [Key in keyof StoredValues]: Key extends keyof StoredTexts ? never : StoredValues[Key] extends string ? Key : never;
}[keyof StoredValues];

const JSON_TEXTS: Readonly<Record<JsonTextKey, true>> = {
  pos_business_day: true,
  mc_goods_of: true,
  pos_cart_layout: true,
  pos_trade_discount_mode: true,
};

/** A value as the store keeps it: texts as they are, everything else as JSON. */
export function storedText(key: string, value: unknown): string {
  return typeof value === "string" && !(key in JSON_TEXTS) ? value : JSON.stringify(value);
}
