import { Printer } from "lucide-react";
import { useLocation } from "react-router";
import { getReceiptTemplateId } from "../../core/settings";
import { Button } from "../../kit";
import { usePrintRights } from "./usePrintRights";

interface Props {
  /** Gets the receipt design that the shop has chosen. */
  onPrint(templateId: string): void;
  label?: string;
  /** The main button of its place, as wide as that. */
  prominent?: boolean;
  disabled?: boolean;
  /** The key that does the same. */
  shortcut?: string;
}

export function ReceiptPrintButton({ onPrint, label = "Print Receipt", prominent, disabled, shortcut }: Props) {
  const isOnOrders = useLocation().pathname.startsWith("/pos/orders");
  const { canPrint, canPrintOrders } = usePrintRights();
  return (
    <Button
      variant={prominent ? "main" : "secondary"}
      icon={Printer}
      shortcut={shortcut}
      className={prominent ? "w-full" : undefined}
      disabled={disabled || !(isOnOrders ? canPrintOrders : canPrint)}
      onClick={() => onPrint(getReceiptTemplateId())}
    >
      {label}
    </Button>
  );
}
