import type { SaleOrder } from "../../../shared/records/sale";
import { getPrinterSettings } from "../../core/settings";
import { showToast } from "../../core/showToast";

type PaidOrder = Pick<SaleOrder, "payments" | "paymentMethod" | "total">;

/** Whether cash changed hands. */
function takesCash({ payments, paymentMethod, total }: PaidOrder): boolean {
  return payments ? payments.cash > 0 : (paymentMethod || "Cash") === "Cash" && total > 0;
}

/** Opens the drawer at the receipt printer for a sale that took cash, where the shop wants that. */
export async function openCashDrawerAfterSale(order: PaidOrder): Promise<void> {
  const { cashDrawer, receiptPrinter } = getPrinterSettings();
  if (cashDrawer && takesCash(order) && window.posDesktop?.openCashDrawer) await openDrawer(receiptPrinter);
}

/** Opens the drawer for whoever sets it up, and says how that went. */
export async function testCashDrawer(printer: string): Promise<void> {
  if (!window.posDesktop?.openCashDrawer) return showToast.error("The cash drawer works in the desktop app only.");
  if (await openDrawer(printer)) showToast.success("Drawer command sent to the receipt printer.");
}

async function openDrawer(printer: string): Promise<boolean> {
  const answer = await window.posDesktop?.openCashDrawer?.(printer).catch(() => undefined);
  if (!answer?.ok) showToast.error(`Cash drawer did not open${answer?.reason ? `: ${answer.reason}` : ""}`);
  return answer?.ok === true;
}
