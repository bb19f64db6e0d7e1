/*
 * Holds the prescription form of the running sale: it shows nothing without a prescription
 * medicine, the form while one is unrecorded, and a summary after that. Typed text goes into the
 * sale's draft together with the customer's id, and is used only while that id is still the
 * customer's. Recording checks the names, writes one prescription to the cart lines that need it,
 * then hands the cursor back to the search.
 */
import { FileText } from "lucide-react";
import type { KeyboardEvent } from "react";
import type { CartLine } from "../../../shared/records/sale";
import type { CustomerAccountDraft } from "../../../shared/sale/saleToBill";
import { showToast } from "../../core/showToast";
import { Button, OTHER_CODES, TextField } from "../../kit";
import { keepTyping } from "../customer/keepTyping";
import { type TypedPrescription, useSaleDraft } from "../draft/saleDraft";
import { focusPrescription, RX_PANEL } from "./focusPrescription";

interface Props {
  cart: readonly CartLine[];
  /**
   * Gets the whole cart, including the lines that need no prescription.
   */
  setCart(cart: readonly CartLine[]): void;
  /** The patient, until another name is typed. */
  customer: CustomerAccountDraft | null;
  focusSearch(): void;
}

/** Asks for the prescription of the medicines that need one. What is typed belongs to one sale and its customer. */
export function RxPanel({ cart, setCart, customer, focusSearch }: Props) {
  const [kept, keep] = useSaleDraft("prescription");
  const customerId = customer?.customerId;
  // Without a customer both ids are undefined, so text typed for an unnamed patient still matches.
  const typed = kept?.customerId === customerId ? kept : null;
  // The customer's name is only a fallback for the whole entry: once something is typed, an
  // emptied patient field stays empty.
  const { patient, doctor, ref } = typed ?? { patient: customer?.name ?? "", doctor: "", ref: "" };
  // Stores all fields with the current customer id, so changing the doctor also fixes the patient
  // shown at that moment.
  const type = (changes: Partial<TypedPrescription>) => keep({ customerId, patient, doctor, ref, ...changes });

  const prescribed = cart.filter((line) => line.rx);
  if (prescribed.length === 0) return null;
  // One unrecorded line is enough to bring the form back, even if others are recorded.
  const waiting = prescribed.filter((line) => !line.rxOk);
  if (waiting.length === 0) return <Recorded info={prescribed.find((line) => line.rxInfo)?.rxInfo} />;

  // The word boundary keeps names that merely begin with the letters: "Dr. Imran" becomes "Imran",
  // while "Drabu" stays whole.
  const record = () => {
    // The title is written before the name wherever it is shown.
    const rxInfo = { patient: patient.trim(), doctor: doctor.replace(/^\s*dr\b\.?/i, "").trim(), ref: ref.trim() };
    // The number may stay blank; a name of spaces alone counts as missing.
    if (!rxInfo.patient || !rxInfo.doctor) {
      focusPrescription();
      return showToast.error("Enter the patient and the doctor from the prescription");
    }
    // Lines recorded earlier get the new details too, so the prescription medicines of one sale
    // carry the same ones.
    setCart(cart.map((line) => (line.rx ? { ...line, rxOk: true, rxInfo } : line)));
    // With the cursor nowhere, a second Enter would complete the sale.
    focusSearch();
  };
  const keepKeys = (event: KeyboardEvent) => {
    keepTyping(event);
    // Enter on the button already clicks it; recording here as well would do it twice.
    if (event.key !== "Enter" || event.target instanceof HTMLButtonElement) return;
    event.preventDefault();
    record();
  };

  const names = waiting.map((line) => line.name).join(", ");
  return (
    <section
      aria-label="Prescription"
      {...RX_PANEL}
      className="grid grid-cols-1 gap-2 rounded-lg bg-bad-soft p-2.5"
      onKeyDown={keepKeys}
    >
      <div className="text-bad">
        <p className="flex items-center gap-1.5 font-strong">
          <FileText size={15} aria-hidden />
          {`Prescription required (${waiting.length})`}
        </p>
        <p title={names} className="truncate text-sm">
          {names}
        </p>
      </div>
      <div className="grid grid-cols-2 gap-2">
        <TextField
          label="Patient name"
          hideLabel
          placeholder="Patient name"
          value={patient}
          onChange={(text) => type({ patient: text })}
          className="control-sm"
        />
        <TextField
          label="Doctor name"
          hideLabel
          placeholder="Doctor name"
          value={doctor}
          onChange={(text) => type({ doctor: text })}
          className="control-sm"
        />
      </div>
      <TextField
        label="Prescription no (optional)"
        hideLabel
        placeholder="Prescription no (optional)"
        {...OTHER_CODES}
        value={ref}
        onChange={(text) => type({ ref: text })}
        className="control-sm"
      />
      <Button size="sm" onClick={record}>
        Prescription seen — record it
      </Button>
    </section>
  );
}

function Recorded({ info }: { info: CartLine["rxInfo"] }) {
  // An empty number adds nothing, not even its separator: "Nadia · Dr. Imran", but "Nadia · Dr.
  // Imran · RX-9" with one. Lines marked as recorded without details give an empty text.
  const text = info ? `${info.patient} · Dr. ${info.doctor}${info.ref && ` · ${info.ref}`}` : "";
  return (
    <div className="rounded-lg bg-good-soft px-2.5 py-1.5 text-good">
      <p className="font-strong">Prescription recorded ✓</p>
      <p title={text} className="truncate text-sm">
        {text}
      </p>
    </div>
  );
}
