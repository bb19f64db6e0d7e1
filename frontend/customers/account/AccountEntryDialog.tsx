import { BookOpen } from "lucide-react";
import { useState } from "react";
import type { AccountEntry } from "../../../shared/events/ledgerEntry";
import type { LedgerParty } from "../../../shared/records/ledger";
import { statusLabel } from "../../../shared/sale/statusLabel";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { showToast } from "../../core/showToast";
import {
  DateField,
  Field,
  FormDialog,
  NumberField,
  Segments,
  SelectField,
  TextField,
  useAction,
  useFeatureGuard,
  useForm,
} from "../../kit";
import { presentDays } from "../payments/paymentDay";
import { ACCOUNTS } from "./accountParties";
import { type EntryType, entryOf, entryProblems, newEntry, TXN_TYPES, withType } from "./entryFields";

interface Props {
  party: LedgerParty;
  /** Stores the entry; its id is that of this form. */
  onSave(entry: AccountEntry): Promise<unknown>;
  onClose(): void;
  note?: string;
  /** Said under the type while it is the chosen one. */
  aboutTypes: Partial<Record<EntryType, string>>;
  /** What the entry brings about besides, as it stands in the form; empty for nothing. */
  noticeOf?(entry: Omit<AccountEntry, "id">): string;
  /** The account can't be changed now: what was typed waits until it can. */
  isBlocked: boolean;
  /** Types that the shop server books as money, by what they are called then. Their side is known. */
  money?: Partial<Record<EntryType, string>>;
}

/** Adds a row to an account by hand. It is open while it is rendered. */
export function AccountEntryDialog({
  party,
  onSave,
  onClose,
  note,
  aboutTypes,
  noticeOf,
  isBlocked,
  money = {},
}: Props) {
  const { page, debit, credit, references, notSaved } = ACCOUNTS[party];
  const may = useFeatureGuard(page);
  const form = useForm(newEntry(party, currentBusinessDay()), (fields) => entryProblems(party, fields, presentDays()));
  const action = useAction(notSaved, showToast.error);
  const [id] = useState(() => crypto.randomUUID());
  const { type, side } = form.values;
  const notice = noticeOf?.(entryOf(form.values));

  const save = () => {
    if (!may("account")) return;
    void action.run(async () => {
      await onSave({ id, ...entryOf(form.values) });
      onClose();
    });
  };
  if (isBlocked && !action.busy) return null;
  return (
    <FormDialog
      title="Add Transaction"
      icon={BookOpen}
      dismissOnOverlay
      form={form}
      action={action}
      submitLabel="Save Transaction"
      onSave={save}
      onClose={onClose}
    >
      {/* Too long for the heading, which has one line. */}
      {note && <p className="text-sm text-muted">{note}</p>}
      <div className="grid grid-cols-2 gap-3">
        <DateField label="Date" {...form.field("date")} />
        <SelectField
          label="Type"
          hint={aboutTypes[type]}
          value={type}
          onChange={(chosen) => form.change(withType(party, chosen))}
        >
          {TXN_TYPES.map((each) => (
            <option key={each} value={each}>
              {money[each] ?? statusLabel(each)}
            </option>
          ))}
        </SelectField>
      </div>
      <TextField label="Ref No (optional)" placeholder={references} {...form.field("refNo")} />
      <TextField label="Description" placeholder="Transaction details…" {...form.field("description")} />
      <div className="grid grid-cols-2 gap-3">
        <NumberField label="Amount (Rs.)" placeholder="0" {...form.field("amount")} />
        {!money[type] && (
          <Field label="Side" hint={side && ACCOUNTS[party][side].effect} error={form.field("side").error}>
            {(wiring) => (
              <Segments
                {...wiring}
                label="Side"
                choices={[
                  { value: "debit", text: debit.entry, tone: debit.tone },
                  { value: "credit", text: credit.entry, tone: credit.tone },
                ]}
                value={side || undefined}
                onChange={(chosen) => form.change({ side: chosen })}
              />
            )}
          </Field>
        )}
      </div>
      {notice && <p className="text-sm text-warn">{notice}</p>}
    </FormDialog>
  );
}
