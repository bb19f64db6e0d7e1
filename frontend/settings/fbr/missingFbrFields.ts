/*
 * Lists the required fields that are still empty, in a fixed order.
 */
import type { FbrConfig } from "../../../shared/sale/fbrSettings";

/** What the registration still needs, by the names of its fields. */
export function missingFbrFields(settings: FbrConfig): string[] {
  const { protocol, token, tokenConfigured } = settings;
  // A field that the integration doesn't need gets `true` and so passes: under "di" the POS number
  // is never missing. Blanks trim to an empty text and count as missing.
  const needed: [name: string, value: string | boolean][] = [
    ["POS Registration Number", protocol !== "pos" || settings.posRegistrationNumber.trim()],
    ["Seller NTN", settings.sellerNTN.trim()],
    ["Bearer Token", token.trim() || tokenConfigured === true],
    ["Seller Business Name", settings.sellerBusinessName.trim()],
    ["Seller Address", settings.sellerAddress.trim()],
    ["Seller Province", protocol !== "di" || settings.sellerProvince.trim()],
  ];
  return needed.filter(([, value]) => !value).map(([name]) => name);
}
