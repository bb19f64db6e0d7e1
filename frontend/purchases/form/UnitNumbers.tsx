import { useBusinessType } from "../../core/settings";
import { NO_SCANS } from "../../kit";
import { type EntryLine, isModelOpen } from "./purchaseEntry";

/** Whose number is scanned next: that of the box whose barcode was seen, or, if there is one, of another box. */
export type Asked = "number" | "another" | undefined;

const QUESTIONS = {
  number: "Scan one IMEI or serial number of this box.",
  another: "This one's number is in. Is it another box? Scan its number.",
} as const;

interface Props {
  line: EntryLine;
  asks: Asked;
  onType(numbers: string): void;
}

/** The numbers of phones and the like, one for each that has come. */
export function UnitNumbers({ line, asks, onType }: Props) {
  const mayHaveNumbers = useBusinessType().variantAttributes.some(({ key }) => key === "serial_imei");
  const { serials } = line;
  if (isModelOpen(line)) return null;
  if (serials === undefined) {
    return asks && mayHaveNumbers && <p className="mt-1 text-sm text-muted">A phone? Scan one IMEI of it, too.</p>;
  }
  return (
    <>
      <textarea
        name="serials"
        rows={1}
        aria-label="IMEI / serial numbers"
        // Nobody can know that two IMEIs in a row are those of one phone.
        placeholder="One IMEI / serial number of each, also with two SIMs"
        className="control purchase-numbers"
        {...NO_SCANS}
        value={serials}
        onChange={(event) => onType(event.currentTarget.value)}
      />
      {asks && <p className="mt-1 text-sm text-warn">{QUESTIONS[asks]}</p>}
    </>
  );
}
