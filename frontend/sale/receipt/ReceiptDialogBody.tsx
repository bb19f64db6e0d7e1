import { Printer } from "lucide-react";
import { useEffect, useState } from "react";
import { getInvoiceSettings, getReceiptPresets } from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import { Button } from "../../kit";
import {
  bodyMark,
  orderReceiptHtml,
  orSayUnprinted,
  type PrintableOrder,
  printOrderReceipt,
  ReceiptFrame,
  receiptTemplate,
} from "../../printing";

interface Shown {
  order: PrintableOrder;
  html: string;
  design: string;
  paper: string;
}

/** The receipt of a sale as it will print, and the button that prints it. */
export function ReceiptDialogBody({ order }: { order: PrintableOrder }) {
  const [built, setBuilt] = useState<Shown | null>(null);
  const shown = built?.order === order ? built : null;

  useEffect(() => {
    let isWanted = true;
    const build = () =>
      orderReceiptHtml(order)
        .then((html) => isWanted && setBuilt({ order, html, ...namesOf(html) }))
        .catch((error) => isWanted && showFailure(error, "The receipt could not be shown."));
    // The dialog is there at once, and its page a moment later.
    const timer = setTimeout(build);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [order]);

  return (
    <>
      {shown && (
        <section aria-label="Invoice design and paper size" className="flex justify-between gap-2 text-sm text-muted">
          <span>{`Design: ${shown.design}`}</span>
          <span>{`Paper: ${shown.paper}`}</span>
        </section>
      )}
      <div className="receipt-view">{shown && <ReceiptFrame html={shown.html} title={`Receipt ${order.id}`} />}</div>
      <Button icon={Printer} onClick={() => orSayUnprinted(printOrderReceipt(order))}>
        Print
      </Button>
    </>
  );
}

/** What the page itself says of its design and paper. The shop's own saved design goes by its own name. */
function namesOf(html: string): Pick<Shown, "design" | "paper"> {
  const template = receiptTemplate(bodyMark(html, "template") ?? "");
  const { activePresetId } = getInvoiceSettings();
  const preset = getReceiptPresets().find(({ id, templateId }) => id === activePresetId && templateId === template.id);
  return { design: preset ? `${preset.name} (${template.name})` : template.name, paper: bodyMark(html, "paper") ?? "" };
}
