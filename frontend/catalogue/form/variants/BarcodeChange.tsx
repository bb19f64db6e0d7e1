/*
 * Shows which saved barcodes are about to change, once as a notice and once as a card that has to
 * be confirmed. Both get the finished list of changes, tell them apart by variant, and alter none
 * of them. The card keeps the typed words to itself and answers through its two callbacks, so that
 * saving stays with whoever draws it.
 */
import { ArrowRight, ScanBarcode, TriangleAlert } from "lucide-react";
import { useRef, useState } from "react";
import { Button, ConfirmationCard } from "../../../kit";
import type { BarcodeChange } from "./rowCodes";

/** Tells everybody who changes a saved barcode what follows from it. */
export function BarcodeChangeNotice({ changes }: { changes: readonly BarcodeChange[] }) {
  // With nothing changed the whole section is left out, heading and advice included, so that a
  // caller may draw it unconditionally.
  if (changes.length === 0) return null;
  return (
    <section aria-label="Barcode correction" className="card px-3.5 py-2.5">
      <h2 className="flex items-center gap-2 font-strong">
        <ScanBarcode size={16} className="text-accent" aria-hidden />
        Barcode correction
      </h2>
      <ul className="my-1.5 max-h-32 overflow-y-auto">
        {changes.map(({ variantId, before, after }) => (
          <li key={variantId} className="flex flex-wrap items-center gap-1.5">
            <span className="text-muted">{before || "No barcode"}</span>
            <ArrowRight size={14} aria-label="becomes" />
            <span className="font-strong">{after || "Generate on save"}</span>
          </li>
        ))}
      </ul>
      <p className="text-sm text-muted">
        After saving, use the new barcode and replace the old labels. Stock and past bills keep their existing product
        link. Changes are recorded in Activity Log.
      </p>
    </section>
  );
}

/**
 * Both the label and the comparison read this, so that the words asked for are the words accepted.
 */
const PHRASE = "CHANGE BARCODE";

interface ConfirmationProps {
  changes: readonly BarcodeChange[];
  onCancel(): void;
  onConfirm(): void;
}

/** A changed barcode makes printed labels worthless, so that it takes more than one press. */
export function BarcodeChangeConfirmation({ changes, onCancel, onConfirm }: ConfirmationProps) {
  // Lives and dies with the card: one that is opened anew starts empty, and the phrase has to be
  // typed again.
  const [typed, setTyped] = useState("");
  const field = useRef<HTMLInputElement>(null);
  // Spaces around the phrase don't matter, but capitals do: " CHANGE BARCODE " passes and "change
  // barcode" doesn't. The button and the Enter key both depend on this, so neither gets past it
  // alone.
  const isConfirmed = typed.trim() === PHRASE;
  return (
    <ConfirmationCard
      title="Confirm barcode change"
      description="The old barcode will stop scanning. Replace its printed labels after saving."
      icon={TriangleAlert}
      focusRef={field}
      scrollBody
      onCancel={onCancel}
      actions={
        <>
          <Button onClick={onCancel}>Keep editing</Button>
          <Button variant="main" disabled={!isConfirmed} onClick={onConfirm}>
            Confirm and save
          </Button>
        </>
      }
    >
      {changes.map(({ variantId, before, after }) => (
        <div key={variantId} className="rounded-lg border border-border px-3 py-2 wrap-anywhere">
          <p className="text-muted">{`Old: ${before}`}</p>
          <p className="font-strong">{`New: ${after}`}</p>
        </div>
      ))}
      <label>
        <span className="mb-1 block">
          Type <b>{PHRASE}</b> to save this change
        </span>
        <input
          ref={field}
          className="control"
          autoComplete="off"
          spellCheck={false}
          value={typed}
          onChange={(event) => setTyped(event.currentTarget.value)}
          onKeyDown={(event) => event.key === "Enter" && isConfirmed && onConfirm()}
        />
      </label>
    </ConfirmationCard>
  );
}
