/*
 * Shows one sale in a popup that switches between its invoice and its returns. The chosen view is
 * the component's own state, while the order, its returns and the callbacks come from the caller.
 * Each render builds a set of key actions around the current view and hands them to the keyboard
 * handler, so keys and buttons work on the same state. The footer with the invoice's actions is
 * there in the invoice view alone.
 */
import { ReceiptText } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import type { TimedReturn, TimedSale } from "../../../core/providers/orders";
import { getPosShortcuts, getReceiptTemplateId } from "../../../core/settings";
import { formatDateTime } from "../../../core/text/format";
import { DottedTexts, FormPopup, Segments } from "../../../kit";
import { oldInvoiceNumber, orSayUnprinted, printOrderReceipt } from "../../../printing";
import { PosShortcutHint } from "../../workspace/PosShortcutBadge";
import { usePrintRights } from "../../workspace/usePrintRights";
import { OrderStatus } from "../OrderStatus";
import { ReturnsView } from "../ReturnsView";
import { InvoiceActions } from "./InvoiceActions";
import { InvoiceView } from "./InvoiceView";
import "../orders.css";

type View = "invoice" | "returns";

interface Props {
  order: TimedSale;
  returns: readonly TimedReturn[];
  /** Takes goods back; missing where nothing can come back. */
  onReturn?(): void;
  onClose(): void;
}

export function OrderDetails({ order, returns, onReturn, onClose }: Props) {
  const [view, setView] = useState<View>("invoice");
  // Holds the wrapper around the view buttons, so that the effect below can look for the pressed
  // one without a ref into the buttons themselves.
  const viewSwitch = useRef<HTMLDivElement>(null);
  const { canPrintOrders } = usePrintRights();
  const { id, status, time, businessDate, paymentMethod, customerName } = order;
  const oldNumber = oldInvoiceNumber(order);
  const oldNote = oldNumber && `Old invoice no. ${oldNumber}`;
  const about = [formatDateTime(time, businessDate), paymentMethod, customerName, oldNote];

  // biome-ignore lint/correctness/useExhaustiveDependencies: the keyboard goes on at the button of the view that is shown
  useEffect(() => {
    // Runs after the first render and after each switch, when aria-pressed already stands on the
    // new button. If nothing matches, the focus stays where it was.
    viewSwitch.current?.querySelector<HTMLElement>("[aria-pressed=true]")?.focus();
  }, [view]);

  // Built anew on each render because switchView reads the view of that render.
  const keys: OrderKeys = {
    switchView: () => setView(view === "invoice" ? "returns" : "invoice"),
    print() {
      setView("invoice");
      // Without the right to print, the key still leads to the invoice but sends nothing to the
      // printer.
      if (canPrintOrders) orSayUnprinted(printOrderReceipt(order, getReceiptTemplateId()));
    },
    takeBack: onReturn,
  };

  return (
    <FormPopup
      icon={ReceiptText}
      size="lg"
      dismissOnOverlay
      label="Order details"
      title={
        <span className="flex flex-wrap items-center gap-2">
          <span className="font-mono">{id}</span>
          <OrderStatus status={status} />
          {returns.length > 0 && (
            <span className="text-sm font-normal text-muted">
              {`${returns.length} return${returns.length > 1 ? "s" : ""}`}
            </span>
          )}
        </span>
      }
      note={<DottedTexts texts={about} />}
      onClose={onClose}
      onKeyDown={(event) => handleOrderDetailKeyboard(event, keys)}
      footer={
        view === "invoice" && (
          <InvoiceActions order={order} hasReturns={returns.length > 0} onReturn={onReturn} onClose={onClose} />
        )
      }
    >
      <div className="flex flex-wrap items-center justify-between gap-2">
        <div ref={viewSwitch}>
          <Segments
            label="View"
            value={view}
            onChange={setView}
            choices={[
              { value: "invoice", text: "Invoice" },
              { value: "returns", text: `Returns (${returns.length})` },
            ]}
          />
        </div>
        <p className="text-sm text-muted">
          {"Left / Right: Invoice / Returns "}
          <PosShortcutHint action="orderPrint" label="Print Receipt" />
          {onReturn && <PosShortcutHint action="orderReturn" label="Process Return" />}
        </p>
      </div>
      {view === "invoice" ? <InvoiceView order={order} returns={returns} /> : <ReturnsView returns={returns} />}
    </FormPopup>
  );
}

interface OrderKeys {
  switchView(): void;
  print(): void;
  takeBack?(): void;
}

/**
 * Leaves a key alone unless it belongs to one of the three actions; for those it also stops the
 * browser's default.
 */
function handleOrderDetailKeyboard(event: KeyboardEvent, { switchView, print, takeBack }: OrderKeys): void {
  const { key, target, repeat } = event;
  // Keys of an unfinished IME input and combinations with Ctrl, Alt or Meta are not shortcuts
  // here. Shift is let through.
  if (event.nativeEvent.isComposing || event.ctrlKey || event.altKey || event.metaKey) return;
  // In a field the arrows move the caret and letters are typed, so neither may switch the view or
  // print.
  if (target instanceof Element && target.closest("input, textarea, select")) return;
  const { orderPrint, orderReturn } = getPosShortcuts();
  // With two views, both arrows do the same. A held arrow goes on switching, while a held print or
  // return key acts once: its repeats skip the action but still reach preventDefault.
  if (key === "ArrowLeft" || key === "ArrowRight") switchView();
  else if (key === orderPrint) repeat || print();
  else if (key === orderReturn) repeat || takeBack?.();
  else return;
  event.preventDefault();
}
