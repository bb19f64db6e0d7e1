/*
 * Draws a folding section that asks whether the shop is registered with FBR and, on Yes, takes its
 * POS number, NTN and token. The answers and their messages belong to the wizard and each change
 * goes back through `onAnswer`; only whether the section is unfolded is kept here. A message on
 * one of the three fields unfolds it, because the message would otherwise stay hidden along with
 * its field.
 */
import { Building2, ChevronDown, Receipt } from "lucide-react";
import { useState } from "react";
import { Badge, classes, PasswordField, Segments, TextField } from "../../kit";
import type { StepProps } from "../wizardState";

/**
 * The values are booleans, so the picked one goes into `fbrRegistered` without any conversion.
 */
const ANSWERS = [
  { value: false, text: "No" },
  { value: true, text: "Yes" },
];

/** The registration with the tax authority, which only the largest shops need. */
export function FbrSection({ answers, errors, onAnswer }: Pick<StepProps, "answers" | "errors" | "onAnswer">) {
  const { fbrRegistered } = answers;
  // Read on the first render only: someone who returns to this step after answering Yes finds the
  // section unfolded, while a later Yes has no effect on it.
  const [isOpen, setOpen] = useState(fbrRegistered);
  const hasErrors = Boolean(errors.fbrPosNumber || errors.fbrNTN || errors.fbrToken);
  // Setting state while rendering makes React render again at once, before anything folded reaches
  // the screen. The `!isOpen` check ends that loop. As long as a message remains, a press on the
  // header can't keep the section folded.
  if (hasErrors && !isOpen) setOpen(true);

  const register = (registered: boolean) => {
    // Folds only on a change from Yes to No; pressing No when it is already the answer leaves the
    // section as it is. The three messages have to go in the same step, or the check above would
    // unfold it again. What was typed in the fields isn't touched here, so a return to Yes can
    // show it again.
    if (fbrRegistered && !registered) setOpen(false);
    // What was missing is asked no more.
    onAnswer({ fbrRegistered: registered }, registered ? {} : { fbrPosNumber: null, fbrNTN: null, fbrToken: null });
  };
  return (
    <section className="rounded-xl border border-border">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className="flex w-full items-center gap-3 rounded-xl px-3 py-2 text-left hover:bg-soft"
      >
        <Building2 size={18} className="flex-none text-accent" aria-hidden />
        <span className="min-w-0 flex-1">
          <span className="block font-strong">FBR POS Integration</span>
          <span className="block text-sm text-muted">
            Prepare sales invoices for FBR (Tier-1 retailers). None are sent to FBR yet.
          </span>
        </span>
        <Badge tone={fbrRegistered ? "good" : "neutral"}>{fbrRegistered ? "On" : "Optional"}</Badge>
        <ChevronDown size={16} className={classes("flex-none text-muted", isOpen && "rotate-180")} aria-hidden />
      </button>
      {isOpen && (
        <div className="grid gap-3 border-t border-line p-3">
          <div className="flex flex-wrap items-center justify-between gap-2">
            <span className="font-semibold">Registered with FBR for POS integration?</span>
            <Segments label="Registered with FBR" choices={ANSWERS} value={fbrRegistered} onChange={register} />
          </div>
          {fbrRegistered && (
            <div className="grid gap-3 rounded-lg bg-soft p-3 sm:grid-cols-2">
              <TextField
                label="POS Registration Number"
                required
                placeholder="e.g. PRAL-XXXXXXXX"
                error={errors.fbrPosNumber}
                value={answers.fbrPosNumber}
                onChange={(fbrPosNumber) => onAnswer({ fbrPosNumber })}
              />
              <TextField
                label="Seller NTN"
                required
                placeholder="e.g. 1234567-8"
                error={errors.fbrNTN}
                value={answers.fbrNTN}
                onChange={(fbrNTN) => onAnswer({ fbrNTN })}
              />
              <div className="sm:col-span-2">
                <PasswordField
                  label="Bearer Token"
                  required
                  secret="token"
                  placeholder="FBR API bearer token"
                  error={errors.fbrToken}
                  value={answers.fbrToken}
                  onChange={(fbrToken) => onAnswer({ fbrToken })}
                />
              </div>
            </div>
          )}
          <p className="flex items-center gap-1.5 text-sm text-muted">
            <Receipt size={14} className="flex-none" aria-hidden />
            Only Tier-1 retailers need this. You can turn it on later in Settings.
          </p>
        </div>
      )}
    </section>
  );
}
