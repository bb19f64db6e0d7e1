/*
 * Draws a foldable, draggable row for each header element in its current order, with a fixed row
 * for the invoice number after them. Edits leave through the editor's change, carrying just the
 * options they touch; which row is open is the editor's to know, and only the element being
 * dragged is kept here. Dropping and the Alt+arrow keys both end in move, which hands over a whole
 * new headerOrder.
 */
import { GripVertical } from "lucide-react";
import { type KeyboardEvent, useState } from "react";
import type { HeaderElement } from "../../../../shared/records/receipt";
import { HEADER_ELEMENT_DEFAULT_ORDER } from "../../../core/settings";
import { Checkbox, DesignerSection } from "../../../kit";
import { HEADER_ELEMENT_LABELS, sortByHeaderOrder } from "../../receipt/headerElements";
import { moveHeaderElement } from "../arrangement";
import type { ReceiptEditor } from "../editor";
import { ElementAccordionItem } from "./ElementAccordionItem";
import { LogoPanel } from "./LogoPanel";
import { StylePanel } from "./StylePanel";

/**
 * Lets one row template read and write the right switch: for "phone" it reads options.showPhone
 * and sends { showPhone: checked }.
 */
const SHOWN = { logo: "showLogo", shopName: "showShopName", address: "showAddress", phone: "showPhone" } as const;

/** The elements of the receipt's header: which of them show, in which order and how. */
export function HeaderPanel({ editor }: { editor: ReceiptEditor }) {
  const { options, change, open, toggleOpen } = editor;
  const [dragged, setDragged] = useState<HeaderElement>();
  const order = sortByHeaderOrder(options.headerOrder, HEADER_ELEMENT_DEFAULT_ORDER);
  // Works on the sorted order that is on screen, so the places a user sees are the ones that are
  // rearranged.
  const move = (from: HeaderElement, to: HeaderElement) => change({ headerOrder: moveHeaderElement(order, from, to) });

  const moveByKey = (event: KeyboardEvent, key: HeaderElement) => {
    // False without Alt and undefined for other keys, so plain arrows and typing keep their usual
    // effect.
    const step = event.altKey && { ArrowUp: -1, ArrowDown: 1 }[event.key];
    if (!step) return;
    event.preventDefault();
    // Past either end there is no neighbour: ArrowUp on the first element reads order[-1], which
    // is undefined, and nothing moves.
    const other = order[order.indexOf(key) + step];
    if (!other) return;
    // Both directions are put as a move of the lower element onto the upper one. With shopName at
    // 1 and phone at 2, Alt+ArrowDown on shopName calls move("phone", "shopName").
    if (step < 0) move(key, other);
    else move(other, key);
  };

  return (
    <DesignerSection title="Shop & header">
      <p className="text-sm text-muted">
        Header — drag <GripVertical size={13} className="inline" aria-hidden /> to reorder, click to edit
      </p>
      <div className="grid gap-1.5">
        {order.map((key) => (
          <ElementAccordionItem
            key={key}
            name={HEADER_ELEMENT_LABELS[key]}
            isOpen={open === key}
            onToggle={() => toggleOpen(key)}
            shown={{ checked: options[SHOWN[key]], onChange: (checked) => change({ [SHOWN[key]]: checked }) }}
            onKeyDown={(event) => moveByKey(event, key)}
            dragging={{
              draggable: true,
              onDragStart: () => setDragged(key),
              // Browsers fire this after the drop, so onDrop can still read dragged. It also
              // clears up after a drag that ended elsewhere.
              onDragEnd: () => setDragged(undefined),
              // A browser accepts a drop only where dragover is cancelled. Without a dragged
              // element, as when a file is pulled over the row, the default stays.
              onDragOver: (event) => dragged && event.preventDefault(),
              onDrop: () => dragged && dragged !== key && move(dragged, key),
            }}
          >
            <HeaderElementSettings element={key} editor={editor} />
          </ElementAccordionItem>
        ))}
        <ElementAccordionItem
          name="Invoice Number"
          isOpen={open === "invoiceNumber"}
          onToggle={() => toggleOpen("invoiceNumber")}
          shown={{
            checked: options.showInvoiceNumber,
            onChange: (checked) => change({ showInvoiceNumber: checked }),
          }}
        >
          <StylePanel of="invoiceNumberStyle" editor={editor} />
        </ElementAccordionItem>
      </div>
    </DesignerSection>
  );
}

function HeaderElementSettings({ element, editor }: { element: HeaderElement; editor: ReceiptEditor }) {
  const { options, change } = editor;
  if (element === "logo") return <LogoPanel options={options} change={change} />;
  if (element === "shopName") return <StylePanel of="shopNameStyle" editor={editor} />;
  if (element === "phone") return <StylePanel of="phoneStyle" editor={editor} />;
  // Only the address is left here, and it alone carries a second option besides its style.
  return (
    <>
      <StylePanel of="addressStyle" editor={editor} />
      <Checkbox
        label="Also show NTN under the address"
        checked={options.showNTN}
        onChange={(checked) => change({ showNTN: checked })}
      />
    </>
  );
}
