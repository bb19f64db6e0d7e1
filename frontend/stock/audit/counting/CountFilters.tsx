/*
 * Renders the bar above the count table: a scan box while scanning is possible, a choice of place
 * where both are counted, and the search. Scans go to the scan hook, while the search text goes to
 * the counting hook, which narrows the rows. The place chosen here is kept in the scan hook, so
 * the scans that follow can be put down to it.
 */
import { type RefObject, useEffect, useRef } from "react";
import type { StockAuditSession } from "../../../../shared/records/stock";
import { ClearFilterButton, FilterBar, SCAN_FIELD, SearchField, Segments } from "../../../kit";
import { ScanBox } from "./ScanBox";
import type { AuditCounting } from "./useAuditCounting";
import type { CountScans } from "./useCountScans";

interface Props {
  audit: StockAuditSession;
  counting: AuditCounting;
  scans: CountScans;
  /**
   * Created by the parent and null while no scan box is rendered, hence the optional call when a
   * place is chosen.
   */
  scanBox: RefObject<HTMLInputElement | null>;
  godown: string;
}

/** Where codes are scanned, and what narrows the list. */
export function CountFilters({ audit: { scope }, counting, scans, scanBox, godown }: Props) {
  const { search, choose, isFiltered, clearFilters } = counting;
  const { isScanning, take, place, setPlace } = scans;
  const searchField = useRef<HTMLInputElement>(null);
  // Nothing else has taken the cursor over from the button that opened the audit.
  useEffect(() => {
    // The scan box asks for the focus itself when it mounts, which comes before this effect. The
    // search field therefore gets the cursor only if the body still has it.
    if (document.activeElement === document.body) searchField.current?.focus();
  }, []);
  // The values are the fixed place keys; only the text of the godown follows its name in the
  // settings.
  const places = [
    { value: "shop", text: "Shop" },
    { value: "godown", text: godown },
  ] as const;
  return (
    <FilterBar>
      {isScanning && <ScanBox ref={scanBox} onScan={take} />}
      {isScanning && scope === "both" && (
        <div className="flex items-center gap-2">
          <span className="text-muted">Scanning in:</span>
          <Segments
            label="Scanning in:"
            choices={places}
            value={place}
            onChange={(chosen) => {
              // Pressing a segment takes the focus away from the scan box. It is given back at
              // once, or the next scan would be typed into nothing.
              setPlace(chosen);
              scanBox.current?.focus();
            }}
          />
        </div>
      )}
      <SearchField
        ref={searchField}
        {...SCAN_FIELD}
        label="Search by name, barcode, brand, category..."
        value={search}
        onChange={(text) => choose({ search: text })}
        onKeyDown={({ key, currentTarget }) => key === "Enter" && scans.sayFound(currentTarget.value)}
      />
      <ClearFilterButton active={isFiltered} onClick={clearFilters} />
    </FilterBar>
  );
}
