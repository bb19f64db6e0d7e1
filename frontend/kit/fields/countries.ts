/*
 * Builds the list of countries once, as the module loads, sorted by English name. `findCountries`
 * then looks for a query, as one piece, in the lower-case text that joins name, code, calling code
 * and aliases.
 */
import { getCountries, getCountryCallingCode } from "libphonenumber-js";
import type { CountryCode } from "../../core/text/businessPhone";

export interface Country {
  code: CountryCode;
  name: string;
  /** The calling code, without its plus sign. */
  dial: string;
  searchText: string;
}

/** What people also call them. */
const ALIASES: Partial<Record<CountryCode, string>> = { GB: "UK Britain", US: "USA America", AE: "UAE" };

const names = new Intl.DisplayNames("en", { type: "region" });

export const COUNTRIES: readonly Country[] = getCountries()
  .map((code) => {
    const name = names.of(code) ?? code;
    const dial = getCountryCallingCode(code);
    return { code, name, dial, searchText: `${name} ${code} +${dial} ${ALIASES[code] ?? ""}`.toLowerCase() };
  })
  .sort((a, b) => a.name.localeCompare(b.name));

export function findCountries(query: string): readonly Country[] {
  // An empty query is part of every text and finds the whole list; "+92" finds Pakistan.
  const wanted = query.trim().toLowerCase();
  return COUNTRIES.filter(({ searchText }) => searchText.includes(wanted));
}
