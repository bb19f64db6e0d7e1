/*
 * Gathers the currency, logo, address and email, and places the FBR section below them. The step
 * keeps no state: each field shows its part of `answers` and reports a change under its own key
 * through `onAnswer`. `Field` hands its wiring to a function, which spreads it on the currency
 * picker and the logo chooser.
 */
import { TriangleAlert } from "lucide-react";
import { Field, TextAreaField, TextField } from "../../kit";
import { CurrencyPicker } from "../fields/CurrencyPicker";
import { LogoChooser } from "../fields/LogoChooser";
import { NavButtons } from "../NavButtons";
import type { StepProps } from "../wizardState";
import { FbrSection } from "./FbrSection";

/** What stands on the shop's bills, and how its owner is reached. */
export function BusinessDetailsStep({ answers, errors, onAnswer, onNext, onBack }: StepProps) {
  // The email comes fourth but carries the mark that StepFrame looks for, so the focus is meant to
  // land there when the step opens. It is also the one field in this grid that is given a message;
  // the logo and the address may stay empty.
  return (
    <>
      <div className="grid gap-3.5 sm:grid-cols-2">
        <Field label="Default Currency" required>
          {(wiring) => (
            <CurrencyPicker {...wiring} value={answers.currency} onChange={(currency) => onAnswer({ currency })} />
          )}
        </Field>
        <Field label="Shop Logo (Optional)">
          {(wiring) => <LogoChooser {...wiring} value={answers.logo} onChange={(logo) => onAnswer({ logo })} />}
        </Field>
        <TextAreaField
          label="Business Address (Optional)"
          rows={2}
          placeholder="Shop #5, Main Market, Lahore"
          value={answers.address}
          onChange={(address) => onAnswer({ address })}
          className="resize-none"
        />
        <div>
          <TextField
            data-first-field
            type="email"
            label="Email Address"
            required
            placeholder="owner@example.com"
            error={errors.adminEmail}
            value={answers.adminEmail}
            onChange={(adminEmail) => onAnswer({ adminEmail })}
          />
          <p className="mt-1.5 flex items-center gap-1.5 rounded-lg bg-warn-soft px-2.5 py-1.5 text-sm text-warn">
            <TriangleAlert size={14} className="flex-none" aria-hidden />
            Use your registered email for password recovery.
          </p>
        </div>
      </div>
      <FbrSection answers={answers} errors={errors} onAnswer={onAnswer} />
      <NavButtons onNext={onNext} onBack={onBack} />
    </>
  );
}
