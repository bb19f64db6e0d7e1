/*
 * Shows four cards with the count for each stock status and for everything together. The chosen
 * status comes in from outside and a press only reports the new one, so the cards change their
 * look once the caller passes it back.
 */
import { Boxes, CircleCheck, PackageX, TriangleAlert } from "lucide-react";
import { grouped } from "../../../shared/money/grouped";
import type { StockStatus } from "../../catalogue";
import { FilterSummaryCard, StatCardContent, statCardCls } from "../../kit";
import type { InventoryFilters } from "./inventoryFilters";

/**
 * The status does three jobs: it picks the number out of counts, marks the chosen card and is what
 * a press reports. Its spelling must therefore match the keys of counts. The cards stand in this
 * order.
 */
const CARDS = [
  { status: "all", label: "All Products", icon: Boxes, tone: "slate" },
  { status: "In Stock", label: "In Stock", icon: CircleCheck, tone: "emerald" },
  { status: "Low Stock", label: "Low Stock", icon: TriangleAlert, tone: "amber" },
  { status: "Out of Stock", label: "Out of Stock", icon: PackageX, tone: "red" },
] as const;

interface Props {
  counts: Record<StockStatus | "all", number>;
  chosen: InventoryFilters["status"];
  onChoose(status: InventoryFilters["status"]): void;
}

/** How much of the stock stands how; a press lists only that. */
export function InventorySummary({ counts, chosen, onChoose }: Props) {
  return (
    <div className="grid grid-cols-4 gap-2.5">
      {CARDS.map(({ status, label, icon, tone }) => (
        <FilterSummaryCard
          key={status}
          label={label}
          selected={status === chosen}
          onClick={() => onChoose(status)}
          className={statCardCls(tone)}
        >
          <StatCardContent Icon={icon} tone={tone} label={label} value={grouped(counts[status])} />
        </FilterSummaryCard>
      ))}
    </div>
  );
}
