import { useMemo } from "react";
import { barcodeSvg } from "../../core/barcodes/drawBarcode";

/** Shows what a label's barcode will hold. */
export function BarcodeBox({ value, name }: { value: string; name: string }) {
  const barcode = useMemo(() => barcodeSvg(value, "code128", { width: "180px", height: "48px" }), [value]);
  return (
    <figure className="barcode-box">
      <figcaption className="text-sm">Barcode Label Preview</figcaption>
      {/* biome-ignore lint/security/noDangerouslySetInnerHtml: bars of a code, or a sentence of ours */}
      <div dangerouslySetInnerHTML={{ __html: barcode }} />
      <b className="max-w-full truncate font-mono">{value}</b>
      <span className="max-w-full truncate text-sm">{name}</span>
    </figure>
  );
}
