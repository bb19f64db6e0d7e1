/*
 * Shows the chosen goods with a quantity box for each and starts the print jobs. The rows come
 * straight from the selection hook of the parent and edits go back to it, so there is no second
 * copy to keep in step. Before a job starts, the card is checked for entries that hold it up. The
 * keyboard is handled on the frame around the table, which looks up its boxes in the page each
 * time because a long list draws only some of its rows.
 */
import { FileText, Printer, Tags, X } from "lucide-react";
import { type KeyboardEvent, type MouseEvent, useEffect, useRef } from "react";
import { Link } from "react-router";
import { type CatalogueItem, ProductImage } from "../../catalogue";
import { useAuth } from "../../core/auth";
import { howMany } from "../../core/text/format";
import { tightRupees } from "../../core/text/rupees";
import {
  Badge,
  Button,
  Card,
  type Column,
  DataTable,
  DesignerNumberInput,
  EmptyState,
  goToUnread,
  IconButton,
  TwoLines,
} from "../../kit";
import { countLabels, type LabelSelectionItem } from "./labelSelection";
import type { LabelPrinting } from "./useLabelPrinting";
import type { LabelSelection } from "./useLabelSelection";
import { variantDetails } from "./variantDetails";

interface Props {
  selection: LabelSelection;
  printing: LabelPrinting;
}

/** The goods that get labels, how many of each, and the buttons that print them. */
export function SelectedLabels({ selection: edits, printing: { design, isPrinting, print } }: Props) {
  const { selection } = edits;
  // Switches off the three buttons that change the whole list, both when there is nothing to
  // change and while a job is running.
  const isIdle = selection.length === 0 || isPrinting;
  // The check covers the card around the pressed button, and a true answer from goToUnread stops
  // the job. What follows the event is passed on to print: "a4-dialog" from the PDF button,
  // nothing from the main one.
  const printUnlessWrong = ({ currentTarget }: MouseEvent<HTMLElement>, ...how: Parameters<typeof print>) => {
    if (!goToUnread(currentTarget.closest(".card"))) void print(...how);
  };
  return (
    <Card
      title="Selected Items"
      className="flex min-h-0 flex-col"
      actions={
        <>
          {selection.length > 0 && <Badge tone="accent">{selection.length}</Badge>}
          <DesignName name={design.name} />
        </>
      }
    >
      <div className="flex gap-2 pb-2.5">
        <Button size="sm" disabled={isIdle} onClick={edits.oneEach}>
          1 each
        </Button>
        <Button size="sm" disabled={isIdle} onClick={edits.takeStock}>
          Use stock qty
        </Button>
        <Button size="sm" disabled={isIdle} onClick={edits.clear} className="ml-auto">
          Clear All
        </Button>
      </div>
      <SelectionTable edits={edits} />
      <footer className="flex flex-wrap items-center gap-2 pt-2.5">
        {selection.length === 0 ? (
          <Button variant="main" icon={Printer} disabled className="flex-1">
            Print All Labels
          </Button>
        ) : (
          <>
            <div className="min-w-24 flex-1">
              <TwoLines main={`${countLabels(selection)} total labels`} sub={howMany(selection.length, "product")} />
            </div>
            <Button icon={FileText} disabled={isPrinting} onClick={(event) => printUnlessWrong(event, "a4-dialog")}>
              A4 / Save PDF
            </Button>
            <Button
              variant="main"
              icon={Printer}
              shortcut="F9"
              data-shortcut-action="labels.print"
              data-shortcut-print
              busy={isPrinting}
              onClick={printUnlessWrong}
            >
              {isPrinting ? "Printing..." : "Print Labels"}
            </Button>
          </>
        )}
      </footer>
    </Card>
  );
}

/** Leads to where another design is chosen. */
function DesignName({ name }: { name: string }) {
  // Only those who may open the barcode settings get a link; the others see the same name as plain
  // text.
  const { canAccessPage } = useAuth();
  const title = "The design of the labels. Settings → Barcode changes it.";
  const look = "max-w-72 truncate text-sm text-muted";
  return canAccessPage("Settings: Barcode") ? (
    <Link to="/settings?tab=barcode" title={title} className={`${look} underline`}>
      {name}
    </Link>
  ) : (
    <span title={title} className={look}>
      {name}
    </span>
  );
}

function SelectionTable({ edits }: { edits: LabelSelection }) {
  const { selection } = edits;
  const room = useRef<HTMLDivElement>(null);
  // Read anew at each use, as scrolling and removing change which boxes exist. They come in the
  // order of the page, which moveOn relies on.
  const boxes = () => [...(room.current?.querySelectorAll("input") ?? [])];
  const scrollTo = (end: "top" | "bottom") => {
    const list = room.current?.querySelector(".list-frame");
    if (list) list.scrollTop = end === "top" ? 0 : list.scrollHeight;
  };

  // Holds the number of rows at the last drawing. It starts with the present number, so goods that
  // are there from the beginning cause no scrolling.
  const shown = useRef(selection.length);
  useEffect(() => {
    // What was just added is to be seen.
    if (selection.length > shown.current) scrollTo("bottom");
    // Comes after the comparison, or no growth would ever be noticed. The effect has no
    // dependencies and runs after each drawing: going from 3 rows to 4 scrolls down, while a new
    // quantity or a removal leaves the list where it is.
    shown.current = selection.length;
  });

  /** Enter leads from box to box and round again. Tab leaves the boxes at their ends, or no button could be reached. */
  const moveOn = (event: KeyboardEvent) => {
    const { key, shiftKey, ctrlKey, target } = event;
    // Other keys, anything with Ctrl, and keys pressed on the remove buttons keep their usual
    // effect.
    if (!(target instanceof HTMLInputElement) || ctrlKey || (key !== "Tab" && key !== "Enter")) return;
    const all = boxes();
    // Beyond either end this is undefined: with three boxes, index 3 going forward and index -1
    // going back.
    const next = all[all.indexOf(target) + (shiftKey ? -1 : 1)];
    // Has to stand before preventDefault, so that the browser still carries the focus out of the
    // table.
    if (!next && key === "Tab") return;
    event.preventDefault();
    if (next) return next.focus();
    // Only Enter gets here, at an end of the drawn boxes. The list is scrolled to its other end
    // first, because the row to be focused may not be drawn yet.
    scrollTo(shiftKey ? "bottom" : "top");
    focusRow(shiftKey ? selection.length - 1 : 0);
  };
  /** Of a long list, the rows at its other end are drawn once it has moved there. */
  const focusRow = (row: number) => {
    // Rows are found by their position in the selection. If the row is missing, the search is
    // repeated in the next frame until its box is found or the table is gone, so the number must
    // be that of an existing row.
    const box = room.current?.querySelector<HTMLInputElement>(`[data-row="${row}"] input`);
    if (box) box.focus();
    else if (room.current) requestAnimationFrame(() => focusRow(row));
  };

  const columns: Column<LabelSelectionItem>[] = [
    { key: "product", title: "Product", cell: ({ product }) => <SelectedProduct product={product} /> },
    {
      key: "stock",
      title: "Price / stock",
      width: "8rem",
      right: true,
      cell: ({ product }) => <PriceAndStock product={product} />,
    },
    {
      key: "qty",
      title: "Labels",
      width: "7.5rem",
      right: true,
      // An undefined value counts as one label, so an emptied box leaves the product in the list
      // with a quantity of 1.
      cell: ({ product, qty }) => (
        <DesignerNumberInput
          aria-label={`Labels for ${product.name}`}
          title="Tab / Enter: next quantity. Shift+Tab: previous. F1: search."
          min={1}
          max={Number.MAX_SAFE_INTEGER}
          allowEmpty
          value={qty}
          onValueChange={(typed = 1) => edits.setQty(product.id, typed)}
        />
      ),
    },
    {
      key: "remove",
      title: "Remove",
      hideTitle: true,
      width: "3rem",
      cell: ({ product }) => (
        <IconButton icon={X} label={`Remove ${product.name} from labels`} onClick={() => edits.remove([product])} />
      ),
    },
  ];
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only leads from one box to the next
    <div ref={room} onKeyDown={moveOn} className="list-room min-h-0! flex-1">
      <DataTable
        label="Selected Items"
        columns={columns}
        rows={selection}
        rowKey={({ product }) => product.id}
        empty={<EmptyState icon={Tags} title="No products selected" note="Click products on the left to add them" />}
      />
    </div>
  );
}

function SelectedProduct({ product }: { product: CatalogueItem }) {
  return (
    <div title={product.name} className="flex items-center gap-2">
      <ProductImage src={product.image} loading="lazy" className="label-picture" />
      <TwoLines main={product.name} sub={variantDetails(product)} />
    </div>
  );
}

function PriceAndStock({ product }: { product: CatalogueItem }) {
  const { text, tone } = stockBadge(product);
  return (
    <>
      <span className="block font-semibold">{tightRupees(product.price)}</span>
      <Badge tone={tone}>{text}</Badge>
    </>
  );
}

/** How much there is of something, beside the number of its labels. */
function stockBadge({ stock, lowStockLimit }: CatalogueItem): { text: string; tone: "good" | "warn" | "bad" } {
  // Zero is asked first, as it would otherwise pass for low stock. With a limit of 5, a stock of 0
  // gives "Out of Stock", 5 gives "Low · 5" and 6 gives "In Stock · 6": the limit itself still
  // counts as low.
  if (stock === 0) return { text: "Out of Stock", tone: "bad" };
  return stock <= lowStockLimit
    ? { text: `Low · ${stock}`, tone: "warn" }
    : { text: `In Stock · ${stock}`, tone: "good" };
}
