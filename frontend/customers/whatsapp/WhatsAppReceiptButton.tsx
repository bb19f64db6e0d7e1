import { MessageCircle } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { sameId } from "../../../shared/ids";
import { readList } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { Button, IconInput } from "../../kit";
import type { PrintableOrder } from "../../printing";
import { sendReceiptOnWhatsApp } from "./send";
import { whatsappNumber } from "./whatsappNumber";

/** The number that a sale's receipt goes to: the sale's own, else its customer's; the empty text when there is none. */
function phoneFor({ customerPhone, customerId }: Pick<PrintableOrder, "customerPhone" | "customerId">): string {
  if (customerPhone) return customerPhone;
  const customer = customerId ? readList("pos_customers").find(({ id }) => sameId(id, customerId)) : undefined;
  return customer?.phone ?? "";
}

/** Under a sale: sends its receipt to the customer's WhatsApp. Asks for a mobile number when the sale has none. */
export function WhatsAppReceiptButton({ order }: { order: PrintableOrder }) {
  /** What is typed in the number box; null while the button stands there. */
  const [typed, setTyped] = useState<string | null>(null);

  const send = (phone: string) => {
    const number = whatsappNumber(phone);
    setTyped(number ? null : phone);
    if (number) void sendReceiptOnWhatsApp(order, number);
    else if (phone) showToast.error("Enter a mobile number like 0300 1234567");
  };

  if (typed === null) {
    return (
      <Button variant="whatsapp" icon={MessageCircle} onClick={() => send(phoneFor(order))}>
        WhatsApp
      </Button>
    );
  }
  return <MobileBox value={typed} onChange={setTyped} onSend={() => send(typed)} onClose={() => setTyped(null)} />;
}

interface MobileBoxProps {
  value: string;
  onChange(value: string): void;
  onSend(): void;
  onClose(): void;
}

function MobileBox({ value, onChange, onSend, onClose }: MobileBoxProps) {
  const box = useRef<HTMLDivElement>(null);

  // Ahead of the dialog around it, which Enter and Escape would close.
  const pressKey = useEffectEvent((event: KeyboardEvent) => {
    const act = { Enter: onSend, Escape: onClose }[event.key];
    if (!act || event.isComposing || !box.current?.contains(event.target as Node)) return;
    event.preventDefault();
    event.stopPropagation();
    if (!event.repeat) act();
  });
  useEffect(() => {
    window.addEventListener("keydown", pressKey, { capture: true });
    return () => window.removeEventListener("keydown", pressKey, { capture: true });
  }, []);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: what is typed here is no shortcut of the screen
    <div ref={box} data-escape-surface className="flex gap-2" onKeyDown={(event) => event.stopPropagation()}>
      <IconInput
        autoFocus
        type="tel"
        aria-label="Customer mobile"
        placeholder="Customer mobile (03xx…)"
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
      <Button variant="whatsapp" onClick={onSend}>
        Send
      </Button>
    </div>
  );
}
