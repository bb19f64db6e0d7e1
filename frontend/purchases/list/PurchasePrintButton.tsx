/*
 * Renders a print button for one purchase, as an icon when isSmall is set and otherwise as the
 * shared FeaturePrintButton. Both run the same function, which builds the HTML when pressed,
 * reading the shop profile at that moment, and hands it to openHtmlWindow.
 */
import { Printer } from "lucide-react";
import { purchaseNumber } from "../../../shared/events/purchaseNumber";
import type { Purchase } from "../../../shared/records/purchase";
import { useProducts } from "../../catalogue";
import { useAuth } from "../../core/auth";
import { getShopProfile } from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import { IconButton } from "../../kit";
import { FeaturePrintButton, openHtmlWindow } from "../../printing";
import { purchasePrintHtml } from "./purchasePrintHtml";
import { withTitles } from "./withTitles";

/** Puts a purchase on a sheet of A4, for who may. */
export function PurchasePrintButton({ purchase, isSmall = false }: { purchase: Purchase; isSmall?: boolean }) {
  // This disables the icon alone. The hooks stand before the early return, as React needs them in
  // the same order each time.
  const mayPrint = useAuth().canFeature("Purchases", "print");
  const { products } = useProducts();
  const print = () => {
    // Nothing awaits the print, so a rejection has to be caught and shown here.
    openHtmlWindow(purchasePrintHtml(withTitles(purchase, products), getShopProfile()), "Purchase").catch((failure) =>
      showFailure(failure, "Purchase could not be printed."),
    );
  };
  if (!isSmall) return <FeaturePrintButton page="Purchases" onPrint={print} />;
  return (
    <IconButton
      icon={Printer}
      title="Print"
      label={`Print purchase ${purchaseNumber(purchase.invoice)}`}
      disabled={!mayPrint}
      onClick={print}
    />
  );
}
