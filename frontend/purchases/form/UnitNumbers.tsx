import { useBusinessType } from "../../core/settings";
import { NO_SCANS } from "../../kit";
import { type EntryLine, isModelOpen } from "./purchaseEntry";

interface Props {
  line: EntryLine;
  /** The number of a box of its goods is scanned next. */
  isAsked: boolean;
  onType(numbers: string): void;
}

/** The numbers of phones and the like, one for each that has come. */
export function UnitNumbers({ line, isAsked, onType }: Props) {
  const mayHaveNumbers = useBusinessType().variantAttributes.some(({ key }) => key === "serial_imei");
  const { serials } = line;
  if (isModelOpen(line)) return null;
  if (serials === undefined) {
    return isAsked && mayHaveNumbers && <p className="mt-1 text-sm text-muted">A phone? Scan its IMEI, too.</p>;
  }
  return (
    <>
      <textarea
        name="serials"
        rows={1}
        aria-label="IMEI / serial numbers"
        placeholder="Scan the IMEI or serial number of each"
        className="control purchase-numbers"
        {...NO_SCANS}
        value={serials}
        onChange={(event) => onType(event.currentTarget.value)}
      />
      {isAsked && <p className="mt-1 text-sm text-warn">Scan the IMEI or serial number of this box.</p>}
    </>
  );
}
