import type { SalePermissions } from "./SaleScreenContext";

const GRANTS: readonly (keyof SalePermissions)[] = [
  "canEditCart",
  "canCompleteSale",
  "canHoldOrder",
  "canDeleteCartItem",
  "canClearCart",
  "canSplitPayment",
  "canApplyOrderDiscount",
  "canApplyTradeDiscount",
  "canToggleTax",
  "canWholesale",
  "canProcessReturn",
  "canViewOrderHistory",
  "canPrintReceipt",
];

/** The bill's own discount, tax and payment stay as they were saved. */
const NOT_WHILE_EDITING = {
  canApplyOrderDiscount: false,
  canToggleTax: false,
  canSplitPayment: false,
  canHoldOrder: false,
  canPrintReceipt: false,
  canProcessReturn: false,
};

/** What a role may do on the sale screen now. */
export function salePermissions(
  granted: Readonly<Record<string, boolean>>,
  { isEditing, taxEnabled }: { isEditing: boolean; taxEnabled: boolean },
): SalePermissions {
  const ofRole = Object.fromEntries(GRANTS.map((name) => [name, granted[name] === true])) as unknown as SalePermissions;
  return { ...ofRole, canToggleTax: ofRole.canToggleTax && taxEnabled, ...(isEditing && NOT_WHILE_EDITING) };
}
