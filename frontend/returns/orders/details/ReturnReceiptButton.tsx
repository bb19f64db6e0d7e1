/*
 * Prints the receipt of one return; the right to print is asked at the click, and a refusal ends
 * there, before printing starts.
 */
import { Printer } from "lucide-react";
import type { TimedReturn } from "../../../core/providers/orders";
import { Button, useFeatureGuard } from "../../../kit";
import { orSayUnprinted, printReturnReceipt } from "../../../printing";

export function ReturnReceiptButton({ record }: { record: TimedReturn }) {
  const may = useFeatureGuard("Orders");
  return (
    <Button icon={Printer} onClick={() => may("print") && orSayUnprinted(printReturnReceipt(record))}>
      Print Return Receipt
    </Button>
  );
}
