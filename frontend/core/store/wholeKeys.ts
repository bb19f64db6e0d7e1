import { type WholeValues, WINDOWED_KEYS } from "../../../shared/events/writes";
import type { StoredTexts, StoredValues } from "../../../shared/records/storedValues";

/** Keys that hold a text as JSON, in quotation marks. */
type JsonTextKey = {
  [Key in keyof StoredValues]: Key extends keyof StoredTexts ? never : StoredValues[Key] extends string ? Key : never;
}[keyof StoredValues];

const JSON_TEXTS: Readonly<Record<JsonTextKey, true>> = {
  pos_business_day: true,
  pos_cart_layout: true,
  pos_trade_discount_mode: true,
};

/** A value as the store keeps it: texts as they are, everything else as JSON. */
export function storedText(key: string, value: unknown): string {
  return typeof value === "string" && !(key in JSON_TEXTS) ? value : JSON.stringify(value);
}

/** What is sent to the store. A value that is not given is left out. */
export function wholeTexts(values: WholeValues): Record<string, string> {
  const given = Object.entries(values).filter(([, value]) => value !== undefined);
  const windowed = given.find(([key]) => WINDOWED_KEYS.some((each) => each === key));
  if (windowed) throw new TypeError(`${windowed[0]} can't be written whole: this window holds only its last 90 days.`);
  return Object.fromEntries(given.map(([key, value]) => [key, storedText(key, value)]));
}
