/*
 * Collects the type of business, the names of shop and owner, and the phone number. It keeps no
 * state: each edit goes to the wizard through onAnswer, which merges it and clears the error of
 * the same name.
 */
import { Field, TextField } from "../frame/kit";
import { BusinessPhoneInput } from "./BusinessPhoneInput";
import { BusinessTypeSelection } from "./BusinessTypeSelection";
import { NavButtons } from "./NavButtons";
import type { StepProps } from "./wizardState";

/**
 * Changes the first letter only and keeps the rest as typed: "coffee SHOP" becomes "Coffee SHOP".
 * Empty text stays empty, so a field can be cleared.
 */
const capitalized = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** What kind of shop it is, and whose. */
export function BusinessInfoStep({ answers, errors, onAnswer, onNext, onBack }: StepProps) {
  // The type is answered as businessTypeId but its error is called businessType, so onAnswer can't
  // clear it by name. The type's onChange does so itself, once a type is really chosen.
  return (
    <>
      <Field label="Business Type *" error={errors.businessType}>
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
          label="Shop / Business Name *"
          placeholder="Business name"
          error={errors.shopName}
          value={answers.shopName}
          onChange={(event) => onAnswer({ shopName: capitalized(event.currentTarget.value) })}
        />
        <TextField
          label="Owner Name *"
          placeholder="Owner full name"
          error={errors.ownerName}
          value={answers.ownerName}
          onChange={(event) => onAnswer({ ownerName: capitalized(event.currentTarget.value) })}
        />
      </div>
      <Field label="Phone Number *" error={errors.phone}>
        {(wiring) => (
          <BusinessPhoneInput {...wiring} required value={answers.phone} onChange={(phone) => onAnswer({ phone })} />
        )}
      </Field>
      <NavButtons onNext={onNext} onBack={onBack} />
    </>
  );
}
