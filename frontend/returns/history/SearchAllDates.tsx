import { CalendarSearch } from "lucide-react";
import { Button, type DateRange } from "../../kit";

/** Where the chosen days hold nothing that fits: what somebody asks about was often sold long ago. */
export function SearchAllDates({ range, onSearch }: { range: DateRange; onSearch?(): void }) {
  if (!range.from && !range.to) return null;
  return (
    <Button
      icon={CalendarSearch}
      onClick={() => {
        range.setPreset("all");
        onSearch?.();
      }}
    >
      Search all dates
    </Button>
  );
}
