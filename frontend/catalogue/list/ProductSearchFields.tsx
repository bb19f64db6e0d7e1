/*
 * Shows one field for the name or barcode and, in a panel behind a button, one field for each box,
 * all of them writing into the same search. The texts are not kept here: they come in through
 * search, and each change hands a complete new search to onSearch. The only state of its own is
 * whether the panel is open.
 */
import { ListFilter } from "lucide-react";
import { useRef, useState } from "react";
import { Badge, Button, FloatingPanel, SearchField, TextField, usePressBeside } from "../../kit";
import type { ProductSearch, SearchBox } from "./productSearch";

interface Props {
  boxes: readonly SearchBox[];
  search: ProductSearch;
  onSearch(search: ProductSearch): void;
}

const HINT =
  "Search starts with the typed text. Filled boxes combine. " +
  "Use *text for anywhere, =250 for exact price, >=250 or 200-300 for a price range.";

/** The search for a name or a code, and behind a button those for everything else that products differ in. */
export function ProductSearchFields({ boxes, search, onSearch }: Props) {
  const [isOpen, setOpen] = useState(false);
  const bar = useRef<HTMLDivElement>(null);
  // The ref spans the whole bar, with the Filters button in it, so that a press on the button is
  // left to the button's own toggle.
  usePressBeside(bar, isOpen, () => setOpen(false));

  // Boxes holding only spaces don't count. With "Polo" as brand and ">=250" as price the badge
  // shows 2.
  const active = boxes.filter(({ key }) => search[key]?.trim()).length;
  // Makes the props that tie a text field to one key. A key without a text gives "", which keeps
  // the input controlled from the start.
  const field = (key: string) => ({
    value: search[key] ?? "",
    // The other keys are copied along; without them, typing in one box would empty the rest.
    onChange: (text: string) => onSearch({ ...search, [key]: text }),
  });
  return (
    <div ref={bar} title={HINT} className="flex min-w-80 flex-1 items-center gap-2">
      <SearchField
        label="Search by Name / Barcode"
        placeholder="Product name or scan barcode"
        shortcut="F1"
        data-shortcut-action="products.search"
        {...field("query")}
      />
      <div>
        <Button
          icon={ListFilter}
          aria-expanded={isOpen}
          aria-label={active > 0 ? `Filters (${active} active)` : "Filters"}
          onClick={() => setOpen(!isOpen)}
        >
          Filters
          {active > 0 && <Badge tone="accent">{active}</Badge>}
        </Button>
        {isOpen && (
          <FloatingPanel label="Product filters" className="w-96 p-3" onClose={() => setOpen(false)}>
            <div className="grid grid-cols-2 gap-2.5 [&>:last-child:nth-child(odd)]:col-span-2">
              {boxes.map(({ key, label, placeholder }) => (
                <TextField
                  key={key}
                  label={label}
                  aria-label={`Search by ${label}`}
                  placeholder={placeholder}
                  inputMode={key === "price" ? "decimal" : undefined}
                  {...field(key)}
                />
              ))}
            </div>
          </FloatingPanel>
        )}
      </div>
    </div>
  );
}
