/*
 * Shows the dialog in which a new audit is set up and hands the finished choice to its caller. The
 * form state starts from fixed defaults; the cards and text fields read and write it through
 * `form.field`. On submit the values are joined with an id and the shop's name and go to
 * `onCreate`, run inside `action`. With godown stock turned off, the shop is the one scope
 * offered.
 */
import { ClipboardCheck, ClipboardList, ScanBarcode, Store } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { NewAudit } from "../../../../shared/events/stockAudit";
import { getShopProfile, useGodownSettings } from "../../../core/settings";
import { FormDialog, FormSection, TextField, useAction, useForm } from "../../../kit";
import { scopeInfo } from "../auditScopes";
import { AUDIT_TYPES, COUNT_METHODS } from "../auditTexts";
import { ChoiceCards } from "./ChoiceCards";

interface Props {
  /** Stores the audit and opens it. */
  onCreate(audit: NewAudit): Promise<void>;
  mayCreate(): boolean;
  onClose(): void;
}

type Chosen = Pick<Required<NewAudit>, "name" | "notes" | "scope" | "auditType" | "countMethod">;

/**
 * "shop" is among the offered scopes whether godown stock is on or off, so the preselected card is
 * there in both cases.
 */
const NOTHING_CHOSEN: Chosen = { name: "", notes: "", scope: "shop", auditType: "standard", countMethod: "manual" };

/**
 * A name of blanks alone trims to "" and gives the message; any other name gives `false`, which
 * means no error.
 */
const check = ({ name }: Chosen) => ({ name: !name.trim() && "Audit name is required" });

/** What is counted, and how. */
export function CreateAuditModal({ onCreate, mayCreate, onClose }: Props) {
  const { enabled, name: godown } = useGodownSettings();
  // Made once, when the dialog mounts, so a second try after a failed save sends the same id.
  const [id] = useState(() => crypto.randomUUID());
  const form = useForm(NOTHING_CHOSEN, check);
  const action = useAction("The audit could not be saved.");
  const scopes = enabled ? (["shop", "godown", "both"] as const) : (["shop"] as const);

  const create = () => {
    // Asked again on submit, since the right may be gone by then: the dialog closes and nothing is
    // stored.
    if (!mayCreate()) return onClose();
    // The name is taken out to be stored trimmed; the other values go on as they were chosen.
    const { name, ...chosen } = form.values;
    const store = getShopProfile().name || "Main Store";
    void action.run(() => onCreate({ ...chosen, id, name: name.trim(), store }));
  };
  return (
    <FormDialog
      size="lg"
      icon={ClipboardCheck}
      title="New Stock Audit"
      form={form}
      action={action}
      submitLabel="Start counting"
      onSave={create}
      onClose={onClose}
    >
      <FormSection icon={Store} title="What are you counting?">
        <ChoiceCards
          label="What are you counting?"
          {...choiceOf(form.field("scope"))}
          choices={scopes.map((scope) => {
            const { title, counting, keeping } = scopeInfo(scope, godown);
            // The card shows just `keeping`; pointing at it gives both sentences.
            return { value: scope, label: title, note: keeping, title: `${counting} ${keeping}` };
          })}
        />
        {!enabled && <Hint>{`To count a ${godown} separately, turn on godown stock in Settings → POS Settings.`}</Hint>}
      </FormSection>
      <FormSection icon={ClipboardList} title="Audit details">
        <div className="grid grid-cols-2 gap-2.5">
          <TextField
            label="Audit Name"
            required
            autoFocus
            placeholder="e.g. Monthly Stock Check June"
            {...form.field("name")}
          />
          <TextField label="Notes (Optional)" placeholder="Any instructions or remarks..." {...form.field("notes")} />
        </div>
      </FormSection>
      <FormSection icon={ScanBarcode} title="How will you count?">
        <ChoiceCards label="Audit type" {...choiceOf(form.field("auditType"))} choices={AUDIT_TYPES} />
        <ChoiceCards label="Count method" {...choiceOf(form.field("countMethod"))} choices={COUNT_METHODS} />
      </FormSection>
    </FormDialog>
  );
}

/**
 * Passes on these two props alone, so nothing else a form field carries is spread into the cards.
 */
const choiceOf = <Value,>({ value, onChange }: { value: Value; onChange(value: Value): void }) => ({ value, onChange });

const Hint = ({ children }: { children: ReactNode }) => <p className="text-sm text-muted">{children}</p>;
