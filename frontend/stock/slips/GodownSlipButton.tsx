import { Warehouse } from "lucide-react";
import { givenBackOf } from "../../../shared/returns/returnsOfBills";
import { keptLines } from "../../../shared/sale/keptLines";
import { useOrders } from "../../core/providers/orders";
import { useGodownSettings } from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import { Button } from "../../kit";
import type { PrintableOrder } from "../../printing";
import { godownLines, godownSlipHtml } from "./godownSlip";
import { printSlip } from "./printSlip";

/**
 * Under a sale whose goods are partly fetched from the godown: prints the slip for its keeper. What came back isn't
 * handed out any more.
 */
export function GodownSlipButton({ order }: { order: PrintableOrder }) {
  const { name } = useGodownSettings();
  const { returns } = useOrders();
  const kept = { ...order, items: keptLines(order.items, givenBackOf(returns, order.id).quantities) };
  if (godownLines(kept).length === 0) return null;
  const print = () => {
    printSlip(({ shop, godownName, fontCss }) => godownSlipHtml(kept, shop, godownName, fontCss)).catch((error) =>
      showFailure(error, "The godown slip could not be printed."),
    );
  };
  return (
    <Button icon={Warehouse} onClick={print}>
      {`Print ${name.toLowerCase()} slip · گودام سلپ`}
    </Button>
  );
}
