/*
 * Lists the held orders as cards and lets the cashier restore or cancel one with the mouse or the
 * keys. One key handler on the dialog serves all cards: it finds them in the page by
 * `data-held-order`, and the card with the focus is the chosen one, so no other state is kept.
 * Cards are drawn in the order of `orders`, and the handler relies on this when it uses a card's
 * place as an index into that list.
 */
import { Pause } from "lucide-react";
import { type KeyboardEvent, useRef } from "react";
import { itemCount } from "../../../shared/money/quantities";
import type { HeldOrder } from "../../../shared/records/heldOrder";
import type { CartLine } from "../../../shared/records/sale";
import { soldVariant } from "../../../shared/sale/soldVariant";
import { formatDate, formatDateTime, formatTime, howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { Button, Dialog, DialogContent, DialogHeading, EmptyState, Kbd } from "../../kit";

interface Props {
  orders: readonly HeldOrder[];
  onRestore(order: HeldOrder): void;
  onCancel(order: HeldOrder): void;
  onClose(): void;
}

/**
 * Goes with the `[1-9]` in `pressKey`: a tenth card shows no number and is reached by the arrows
 * or the mouse.
 */
const NUMBERED = 9;
/**
 * An order with five lines shows three of them and counts the other two.
 */
const SHOWN_LINES = 3;

/** The held orders, the oldest first. */
export function HeldOrdersDialog({ orders, onRestore, onCancel, onClose }: Props) {
  const frame = useRef<HTMLDivElement>(null);
  // Read anew for each key, since a cancelled order takes its card out of the page.
  const cards = () => [...(frame.current?.querySelectorAll<HTMLElement>("[data-held-order]") ?? [])];

  const pressKey = (event: KeyboardEvent) => {
    // Combinations with Ctrl, Alt or Meta are left to others. Shift isn't tested here because
    // Shift+Tab goes backwards below.
    if (orders.length === 0 || event.ctrlKey || event.altKey || event.metaKey) return;
    const all = cards();
    // This is -1 while the focus is elsewhere, such as on a Cancel button.
    const focused = all.indexOf(document.activeElement as HTMLElement);
    const go = (change: 1 | -1) => {
      // Goes round at both ends. With three cards, one step down from place 2 gives 3 % 3 = 0; one
      // step up from 0 gives -1, which `at` reads as the last. Without a focused card either
      // direction begins at the first.
      const next = all.at(focused < 0 ? 0 : (focused + change) % all.length);
      // The focus itself must not scroll, so that the next line can move the list by no more than
      // is needed.
      next?.focus({ preventScroll: true });
      next?.scrollIntoView({ block: "nearest" });
    };

    // Tab walks over the cards like the arrows and so passes by the Cancel buttons, whose work
    // Delete does.
    if (event.key === "ArrowDown" || (event.key === "Tab" && !event.shiftKey)) go(1);
    else if (event.key === "ArrowUp" || event.key === "Tab") go(-1);
    else if (event.key === "Delete") {
      // With no card focused this looks up `orders[-1]`, which is undefined, and nothing is
      // cancelled.
      const order = orders[focused];
      if (order) onCancel(order);
    } else if (/^[1-9]$/.test(event.key)) all[Number(event.key) - 1]?.click();
    else return;
    // Only the keys handled above get here. Enter and Escape have left through the `else`, so the
    // focused button and the dialog still act on them.
    event.preventDefault();
    event.stopPropagation();
  };

  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        aria-label="Held orders"
        aria-labelledby={undefined}
        className="flex max-w-xl flex-col overflow-hidden"
        onKeyDown={pressKey}
        onPointerDownOutside={(event) => event.preventDefault()}
        onOpenAutoFocus={(event) => {
          // The first card takes the focus, so Enter restores it at once. With no orders the
          // dialog places the focus itself.
          const [first] = cards();
          if (!first) return;
          event.preventDefault();
          first.focus();
        }}
      >
        <DialogHeading
          title={`Held Orders · ${orders.length}`}
          description={orders.length > 0 && "↑ ↓ choose · Enter or 1–9 restore · Del cancel · Esc close"}
        />
        <div ref={frame} className="grid gap-2 overflow-y-auto p-0.5">
          {orders.length === 0 && <EmptyState icon={Pause} title="No held orders" />}
          {orders.map((order, place) => (
            <article key={order.id} className="relative">
              <button type="button" data-held-order className="held-card" onClick={() => onRestore(order)}>
                <HeldCard order={order} number={place < NUMBERED ? place + 1 : undefined} />
              </button>
              <Button
                size="sm"
                variant="quiet"
                aria-label={`Cancel ${order.label}`}
                title="Cancel this held order (Del)"
                className="absolute top-1.5 right-1.5"
                onClick={() => onCancel(order)}
              >
                Cancel
              </Button>
            </article>
          ))}
        </div>
      </DialogContent>
    </Dialog>
  );
}

/** The batch is of no use here. */
function packOf({ colors, displayVariant: size }: CartLine): string {
  // `displayVariant` is handed over in place of the line's own `size`, which can name the batch. A
  // pack ends in a space to part it from the “×”; without one the text stays empty.
  const pack = soldVariant({ size, colors });
  return pack && `${pack} `;
}

/** Orders can wait for days. */
function heldAt({ time }: HeldOrder): string {
  // Compares calendar days and not hours: an order held at 23:50 shows its date again from
  // midnight on.
  const isToday = formatDate(time) === formatDate(new Date());
  return isToday ? formatTime(new Date(time)) : formatDateTime(time);
}

function HeldCard({ order, number }: { order: HeldOrder; number: number | undefined }) {
  const { items, label, leftBy, account } = order;
  // Parts that are missing drop out before the join, so no dot is left without a text beside it.
  const title = [label, account?.name, leftBy && `left by ${leftBy.name}`].filter(Boolean).join(" · ");
  const count = itemCount(items);
  const more = items.length - SHOWN_LINES;
  // The goods at their line prices; the order's discount and tax aren't counted in.
  const amount = items.reduce((sum, line) => sum + line.price * line.quantity, 0);
  return (
    <>
      <span className="flex items-center gap-2 pr-16">
        {number && <Kbd>{String(number)}</Kbd>}
        <span className="flex-1 truncate font-strong">{title}</span>
        <span className="text-muted">{heldAt(order)}</span>
      </span>
      {items.slice(0, SHOWN_LINES).map((line) => (
        <span key={line.cartId} className="flex justify-between gap-3 text-muted">
          <span className="flex min-w-0 gap-1">
            <bdi className="truncate">{line.name}</bdi>
            <span className="flex-none">{`${packOf(line)}× ${line.quantity}`}</span>
          </span>
          <span className="flex-none">{rupees(line.price * line.quantity)}</span>
        </span>
      ))}
      {more > 0 && <span className="text-sm text-muted">{`+${howMany(more, "more item")}`}</span>}
      <span className="flex justify-between border-t border-line pt-1.5 font-strong">
        <span>{howMany(count, "item")}</span>
        <span>{rupees(amount)}</span>
      </span>
      <span className="text-sm text-accent">
        {`Click or press Enter${number ? ` / ${number}` : ""} to restore to cart →`}
      </span>
    </>
  );
}
