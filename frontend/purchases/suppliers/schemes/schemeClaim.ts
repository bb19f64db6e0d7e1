/*
 * Words a scheme's season for display and builds the claim event's input from a table row.
 */
import { seasonFromKey } from "../../../../shared/agri/seasons";
import { localDay } from "../../../../shared/day/businessDay";
import { schemeRule } from "../../../agri";
import { getAgriSettings } from "../../../core/settings";
import type { SchemeRow } from "./useSchemeProgress";

/**
 * The cut takes the end of the description, so the user's name goes first.
 */
const DESCRIPTION_LENGTH = 500;

/**
 * "rabi-2025" becomes "Rabi 2025-26"; a key that cannot be read is shown as it is.
 */
export function seasonLabel(season: string): string {
  return seasonFromKey(season, getAgriSettings())?.label ?? season;
}

/** What `claimSupplierScheme` asks for, to claim today what a scheme has earned. */
export function claimOf({ scheme, progress }: Pick<SchemeRow, "scheme" | "progress">, userName: string) {
  const what = `${schemeRule(scheme)}, ${seasonLabel(scheme.season)}`;
  return {
    scheme,
    earned: progress.earned,
    amount: progress.claimable,
    date: localDay(new Date()),
    description: `Scheme claim: ${scheme.name} (${what}) by ${userName}`.slice(0, DESCRIPTION_LENGTH),
  };
}
