import { useAuth } from "../../core/auth";

/** Who may print bills: the sale screen asks one right, and the Orders screen its own besides. */
export function usePrintRights(): { canPrint: boolean; canPrintOrders: boolean } {
  const { canFeature, posPermissions } = useAuth();
  const canPrint = posPermissions.canPrintReceipt === true;
  return { canPrint, canPrintOrders: canPrint && canFeature("Orders", "print") };
}
