import { Warehouse } from "lucide-react";
import { useGodownSettings } from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import { Button } from "../../kit";
import type { PrintableOrder } from "../../printing";
import { godownLines, godownSlipHtml } from "./godownSlip";
import { printSlip } from "./printSlip";

/** Under a sale whose goods are partly fetched from the godown: prints the slip for its keeper. */
export function GodownSlipButton({ order }: { order: PrintableOrder }) {
  const { name } = useGodownSettings();
  if (godownLines(order).length === 0) return null;
  const print = () => {
    printSlip(({ shop, godownName, fontCss }) => godownSlipHtml(order, shop, godownName, fontCss)).catch((error) =>
      showFailure(error, "The godown slip could not be printed."),
    );
  };
  return (
    <Button icon={Warehouse} onClick={print}>
      {`Print ${name.toLowerCase()} slip · گودام سلپ`}
    </Button>
  );
}
