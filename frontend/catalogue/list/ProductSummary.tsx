/*
 * Draws one card for each status filter, with its number taken from counts. A press hands the
 * filter of the card to onChoose, and the card that equals chosen is marked, so the choice itself
 * lives with the caller.
 */
import { Boxes, CircleCheck, FilePenLine, PackageX, TriangleAlert } from "lucide-react";
import { grouped } from "../../../shared/money/grouped";
import { FilterSummaryCard, StatCardContent, statCardCls } from "../../kit";
import type { StatusFilter } from "./productRows";

/**
 * Each filter is both the key into counts and the value that onChoose reports, so it has to be a
 * StatusFilter. The label is free: "Inactive" reads "Drafts". The five cards fill the five grid
 * columns; a sixth would start a second line.
 */
const CARDS = [
  { filter: "all", label: "All Products", icon: Boxes, tone: "slate" },
  { filter: "Active", label: "Active", icon: CircleCheck, tone: "emerald" },
  { filter: "Inactive", label: "Drafts", icon: FilePenLine, tone: "sky" },
  { filter: "Low Stock", label: "Low Stock", icon: TriangleAlert, tone: "amber" },
  { filter: "Out of Stock", label: "Out of Stock", icon: PackageX, tone: "red" },
] as const;

interface Props {
  counts: Record<StatusFilter, number>;
  chosen: StatusFilter;
  onChoose(filter: StatusFilter): void;
}

/** How many products there are of each kind; a press lists only those. */
export function ProductSummary({ counts, chosen, onChoose }: Props) {
  return (
    <div className="grid grid-cols-5 gap-2.5">
      {CARDS.map(({ filter, label, icon, tone }) => (
        <FilterSummaryCard
          key={filter}
          label={label}
          selected={filter === chosen}
          onClick={() => onChoose(filter)}
          className={statCardCls(tone)}
        >
          <StatCardContent Icon={icon} tone={tone} label={label} value={grouped(counts[filter])} />
        </FilterSummaryCard>
      ))}
    </div>
  );
}
