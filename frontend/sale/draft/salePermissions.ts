import { PERMISSION_LABELS } from "../../../shared/people/roles";
import type { SalePermissions } from "./SaleScreenContext";

/** The bill's own discount, tax and payment stay as they were saved. */
const NOT_WHILE_EDITING = {
  canApplyOrderDiscount: false,
  canToggleTax: false,
  canSplitPayment: false,
  canHoldOrder: false,
  canPrintReceipt: false,
  canProcessReturn: false,
} satisfies Partial<SalePermissions>;

/** What a role may do on the sale screen now. */
export function salePermissions(
  granted: Readonly<Partial<SalePermissions>>,
  { isEditing, taxEnabled }: { isEditing: boolean; taxEnabled: boolean },
): SalePermissions {
  const ofRole = Object.fromEntries(
    PERMISSION_LABELS.map(({ name }) => [name, granted[name] === true]),
  ) as SalePermissions;
  return { ...ofRole, canToggleTax: ofRole.canToggleTax && taxEnabled, ...(isEditing && NOT_WHILE_EDITING) };
}
