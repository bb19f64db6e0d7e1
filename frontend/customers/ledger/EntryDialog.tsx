/*
 * Collects one account row by hand and saves it in one of two places. `entryProblems` checks the
 * form, and `entryRow` turns its values into a row with a debit and a credit. For a user with
 * `multiCounter` the entry goes out as a command through `submit`, and otherwise the row itself
 * goes to `addTxn`. The dialog closes after either has succeeded.
 */
import { BookOpen } from "lucide-react";
import { useAuth } from "../../core/auth";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { useLedger } from "../../core/providers/ledger";
import type { useShopCustomers } from "../../core/shopServer/counterQueue";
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
} from "../../frame/kit";
import { entryCommand, entryProblems, entryRow, newEntry, sideOf, TXN_TYPES } from "./manualEntry";

/**
 * `as const` keeps the values as the exact words "debit" and "credit" instead of plain strings, so
 * that a chosen one fits the form's `side`.
 */
const SIDES = [
  { value: "debit", text: "Debit (Sale)", tone: "bad" },
  { value: "credit", text: "Credit (Receipt)", tone: "good" },
] as const;

interface Props {
  customerId: string;
  /** Sends to the shop server, where it keeps the accounts. */
  submit: ReturnType<typeof useShopCustomers>["submit"];
  onClose(): void;
}

/** Adds a row to a customer's account by hand. */
export function EntryDialog({ customerId, submit, onClose }: Props) {
  const { user } = useAuth();
  const { addTxn } = useLedger();
  const may = useFeatureGuard("Customers");
  const form = useForm(newEntry(currentBusinessDay()), entryProblems);
  const action = useAction("Could not save transaction.", showToast.error);

  const save = () => {
    // The permission is checked at saving, before `action` starts, so a user without it keeps the
    // filled form.
    if (!may("account")) return;
    void action.run(async () => {
      const entry = entryRow(customerId, form.values);
      // Just one of the two ways runs, so an entry isn't recorded twice. The command takes a
      // single amount, the row's debit and credit added up: 500 and 0 give 500. The side travels
      // with the other form values.
      if (user?.multiCounter) {
        await submit(entryCommand(customerId, { ...form.values, amount: entry.debit + entry.credit }));
      } else await addTxn(entry);
      // Is reached only when the save went through. After a failure the dialog stays open with
      // what was typed.
      onClose();
    });
  };
  // Choosing a type also sets the side that `sideOf` gives for it. The side can then be changed by
  // itself, but a later change of type sets it again.
  return (
    <FormDialog
      title="Add Transaction"
      note={
        user?.multiCounter &&
        "Ledger entry only. Use Receive Payment for money collected, and POS for sales or returns."
      }
      icon={BookOpen}
      form={form}
      action={action}
      submitLabel="Save Transaction"
      onSave={save}
      onClose={onClose}
    >
      <div className="grid grid-cols-2 gap-3">
        <DateField label="Date" {...form.field("date")} />
        <SelectField
          label="Type"
          value={form.values.type}
          onChange={(type) => form.change({ type, side: sideOf(type) })}
        >
          {TXN_TYPES.map((type) => (
            <option key={type} value={type}>
              {statusLabel(type)}
            </option>
          ))}
        </SelectField>
      </div>
      <TextField label="Ref No (optional)" placeholder="e.g. INV-010, RCP-005" {...form.field("refNo")} />
      <TextField label="Description" placeholder="Transaction details…" {...form.field("description")} />
      <div className="grid grid-cols-2 gap-3">
        <NumberField label="Amount (Rs.)" placeholder="0" {...form.field("amount")} />
        <div>
          <p className="field-label">Side</p>
          <Segments label="Side" choices={SIDES} value={form.values.side} onChange={(side) => form.change({ side })} />
        </div>
      </div>
    </FormDialog>
  );
}
