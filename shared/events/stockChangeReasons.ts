// The reports pick the movements that they are about by these texts.

export const DAMAGE = "Damage";
export const EXPIRED = "Expired";
export const RETURNED_TO_SUPPLIER = "Returned to supplier";

/** Why stock is taken out by hand, in every shop. */
export const STOCK_REMOVAL_REASONS = [
  "Stock count correction",
  "Damaged goods",
  "Expired / Obsolete",
  "Theft / Loss",
  RETURNED_TO_SUPPLIER,
  "Tester / Sample",
  "Internal use",
] as const;
