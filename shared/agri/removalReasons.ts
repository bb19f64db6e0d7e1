// The registers pick the movements that they are about by these texts.

/** Taken by an agriculture inspector, whose slip number is noted. */
export const INSPECTOR_SAMPLE = "Inspector sample";

/** Why a dealer in farm supplies takes stock out, besides the reasons of every shop. */
export const AGRI_REMOVAL_REASONS = [
  INSPECTOR_SAMPLE,
  "Leaked / damaged pack",
  "Expired / returned to company",
] as const;

/** For what is taken out, its company is asked for the money. */
export const CLAIM_REASONS: readonly string[] = [
  "Leaked / damaged pack",
  "Expired / returned to company",
  "Expired",
  "Damage",
  "Damaged goods",
  "Expired / Obsolete",
];
