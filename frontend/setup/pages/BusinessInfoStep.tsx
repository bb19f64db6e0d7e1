/*
 * Asks for the type of business, the names of shop and owner, and the phone number. Values and
 * messages come from the wizard, and each change goes back through `onAnswer`.
 */
import { BusinessPhoneInput, Field, TextField } from "../../kit";
import { NavButtons } from "../NavButtons";
import type { StepProps } from "../wizardState";
import { BusinessTypeSelection } from "./BusinessTypeSelection";

/**
 * Only the first character changes: "rahat store" becomes "Rahat store", and "ABC mart" stays as
 * it is. Empty text stays empty.
 */
const capitalized = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** What kind of shop it is, and whose. */
export function BusinessInfoStep({ answers, errors, onAnswer, onNext, onBack }: StepProps) {
  // The business type arrives as an empty id while it is not confirmed. Its message is cleared
  // with null only when a real id comes; an empty one leaves the messages alone.
  return (
    <>
      <Field label="Business Type" required error={errors.businessType}>
        {(wiring) => (
          <BusinessTypeSelection
            {...wiring}
            value={answers.businessTypeId}
            onChange={(businessTypeId) => onAnswer({ businessTypeId }, businessTypeId ? { businessType: null } : {})}
          />
        )}
      </Field>
      <div className="grid gap-3.5 sm:grid-cols-2">
        <TextField
          data-first-field
          label="Shop / Business Name"
          required
          placeholder="Business name"
          error={errors.shopName}
          value={answers.shopName}
          onChange={(shopName) => onAnswer({ shopName: capitalized(shopName) })}
        />
        <TextField
          label="Owner Name"
          required
          placeholder="Owner full name"
          error={errors.ownerName}
          value={answers.ownerName}
          onChange={(ownerName) => onAnswer({ ownerName: capitalized(ownerName) })}
        />
      </div>
      <Field label="Phone Number" required error={errors.phone}>
        {(wiring) => (
          <BusinessPhoneInput {...wiring} required value={answers.phone} onChange={(phone) => onAnswer({ phone })} />
        )}
      </Field>
      <NavButtons onNext={onNext} onBack={onBack} />
    </>
  );
}
