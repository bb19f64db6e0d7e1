import { BookOpen } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { LedgerParty } from "../../../shared/records/ledger";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { useLedger } from "../../core/providers/ledger";
import { showToast } from "../../core/showToast";
import { statusLabel } from "../../core/text/format";
import {
  DateField,
  FormDialog,
  NumberField,
  Segments,
  SelectField,
  TextField,
  useAction,
  useFeatureGuard,
  useForm,
} from "../../kit";
import { ACCOUNTS } from "./accountParties";
import {
  type EntryFields,
  type EntryType,
  entryProblems,
  entryRow,
  newEntry,
  TXN_TYPES,
  withType,
} from "./entryFields";

/** An account that the shop server keeps for all counters. */
interface SharedAccount {
  send(fields: EntryFields): Promise<unknown>;
  /** It can't be asked now: what was typed waits until it can. */
  blocked: boolean;
  note?: ReactNode;
  /** Types that it books as money, by what they are called then. Their side is known. */
  money?: Partial<Record<EntryType, string>>;
}

interface Props {
  party: LedgerParty;
  partyId: string;
  /** Null where the account is kept on this PC. */
  shared: SharedAccount | null;
  onClose(): void;
}

/** Adds a row to an account by hand. It is open while it is rendered. */
export function AccountEntryDialog({ party, partyId, shared, onClose }: Props) {
  const { page, debit, credit, references, notSaved } = ACCOUNTS[party];
  const { addTxn } = useLedger();
  const may = useFeatureGuard(page);
  const form = useForm(newEntry(party, currentBusinessDay()), entryProblems);
  const action = useAction(notSaved, showToast.error);
  const [id] = useState(() => crypto.randomUUID());
  const { type, side } = form.values;
  const money = shared?.money ?? {};

  const save = () => {
    if (!may("account")) return;
    void action.run(async () => {
      if (shared) await shared.send(form.values);
      else await addTxn({ ...entryRow(party, partyId, form.values), id });
      onClose();
    });
  };
  if (shared?.blocked && !action.busy) return null;
  return (
    <FormDialog
      title="Add Transaction"
      note={shared?.note}
      icon={BookOpen}
      dismissOnOverlay
      form={form}
      action={action}
      submitLabel="Save Transaction"
      onSave={save}
      onClose={onClose}
    >
      <div className="grid grid-cols-2 gap-3">
        <DateField label="Date" {...form.field("date")} />
        <SelectField label="Type" value={type} onChange={(chosen) => form.change(withType(party, chosen))}>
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
          <div>
            <p className="field-label">Side</p>
            <Segments
              label="Side"
              choices={[
                { value: "debit", text: debit.entry, tone: debit.tone },
                { value: "credit", text: credit.entry, tone: credit.tone },
              ]}
              value={side}
              onChange={(chosen) => form.change({ side: chosen })}
            />
          </div>
        )}
      </div>
    </FormDialog>
  );
}
