/*
 * Renders the text boxes of the purchase search, two of them in the bar and the others in a panel
 * that opens from a button. The texts belong to the parent: each change goes out through onSearch
 * as a whole new search and comes back in as a prop. Only whether the panel is open is kept here.
 */
import { ListFilter } from "lucide-react";
import { useRef, useState } from "react";
import { Badge, Button, ClearFilterButton, FloatingPanel, SearchField, TextField, usePressBeside } from "../../kit";
import { NO_SEARCH, type PurchaseSearch, SEARCH_BOXES } from "./purchaseSearch";

interface Props {
  search: PurchaseSearch;
  onSearch(search: PurchaseSearch): void;
}

const HINT = "Filled boxes combine. Use *text to search anywhere; amounts accept =250, >=250 or 200-300.";
/**
 * The split goes by order: the first two entries of SEARCH_BOXES stand in the bar, and any others
 * go into the panel.
 */
const [SUPPLIER, ITEM, ...OTHERS] = SEARCH_BOXES;

/** The search for a supplier or an item, and behind a button those for what stands on the bills. */
export function PurchaseSearchFields({ search, onSearch }: Props) {
  const [isOpen, setOpen] = useState(false);
  const bar = useRef<HTMLDivElement>(null);
  // The ref covers the whole bar with its button, so that a press there is left to the button's
  // own toggle.
  usePressBeside(bar, isOpen, () => setOpen(false));

  // Spaces alone don't count as a filter here, though the clear button still becomes active for
  // them. Supplier and item aren't counted, as they're in sight.
  const active = OTHERS.filter(({ key }) => search[key].trim()).length;
  const field = ({ key, label, placeholder }: (typeof SEARCH_BOXES)[number]) => ({
    label,
    "aria-label": `Search by ${label}`,
    placeholder,
    value: search[key],
    // The other texts are copied along, so filled boxes stay combined.
    onChange: (text: string) => onSearch({ ...search, [key]: text }),
  });
  return (
    <div ref={bar} title={HINT} className="flex min-w-96 flex-1 items-center gap-2">
      <SearchField shortcut="F1" data-shortcut-action="purchases.search" {...field(SUPPLIER)} />
      <SearchField {...field(ITEM)} />
      <div>
        <Button
          icon={ListFilter}
          aria-expanded={isOpen}
          aria-label={active > 0 ? `Filters (${active} active)` : "Filters"}
          className={active > 0 ? "border-primary" : undefined}
          onClick={() => setOpen(!isOpen)}
        >
          Filters
          {active > 0 && <Badge tone="accent">{active}</Badge>}
        </Button>
        {isOpen && (
          <FloatingPanel label="Purchase filters" className="w-72 p-3" onClose={() => setOpen(false)}>
            <div className="grid gap-2.5">
              {OTHERS.map((box) => (
                <TextField key={box.key} {...field(box)} />
              ))}
            </div>
          </FloatingPanel>
        )}
      </div>
      <ClearFilterButton
        active={Object.values(search).some((text) => text !== "")}
        aria-label="Clear purchase search"
        onClick={() => onSearch(NO_SEARCH)}
      />
    </div>
  );
}
