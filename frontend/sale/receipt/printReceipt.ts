import { showFailure } from "../../core/showFailure";
import { type PrintableOrder, printOrderReceipt } from "../../printing";

/** Prints the receipt of a sale while the cashier goes on. An automatic one asks nothing. */
export async function printReceipt(order: PrintableOrder, auto = false): Promise<void> {
  try {
    await printOrderReceipt(order, undefined, auto);
  } catch (error) {
    showFailure(error, "Receipt could not be printed.");
  }
}
