/*
 * Shows the form for a new or a changed expense and hands the entry to `onSave`. The stored
 * expense is turned into form values first, with defaults where there is none; the amount is
 * edited as text and becomes a number again on each render. That number decides whether the form
 * is complete, feeds the hint about counted cash and replaces the text in what is saved. Saving
 * runs through `useAction`, whose busy state also keeps the dialog on screen when changes become
 * blocked midway.
 */
import { ClipboardList, Receipt, Wallet } from "lucide-react";
import { money } from "../../../shared/money/money";
import type { Expense } from "../../../shared/records/cash";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { showToast } from "../../core/showToast";
import { DateField, FormDialog, FormSection, NumberField, SelectField, TextField, useAction, useForm } from "../../kit";
import { countedCashNotice, countedDayHint } from "../countedDayHint";
import { EXPENSE_CATEGORIES } from "./expenseCategories";

/** What is entered of an expense. */
export type ExpenseEntry = Omit<Expense, "id">;

/**
 * `recordedBy` has no field in the dialog, but it is carried along so that saving a change doesn't
 * lose it. The amount of a new expense starts as "" and not "0", which leaves the placeholder
 * visible.
 */
const fieldsOf = (expense?: Expense) => ({
  date: expense?.date ?? currentBusinessDay(),
  category: expense?.category ?? "Miscellaneous",
  description: expense?.description ?? "",
  amount: expense ? String(expense.amount) : "",
  paymentMethod: expense?.paymentMethod ?? "cash",
  paidTo: expense?.paidTo ?? "",
  receipt: expense?.receipt ?? "",
  notes: expense?.notes ?? "",
  recordedBy: expense?.recordedBy ?? "",
});

interface Props {
  /** The one that is changed; a new one without it. */
  expense?: Expense;
  /**
   * Without it the form counts as incomplete, whatever was typed.
   */
  maySave: boolean;
  /** Expenses can't be changed now: what was typed waits until they can. */
  isBlocked: boolean;
  /** Closes the dialog once the expense is stored. */
  onSave(entry: ExpenseEntry): Promise<void>;
  onClose(): void;
}

/** Records what running the shop has cost. */
export function ExpenseModal({ expense, maySave, isBlocked, onSave, onClose }: Props) {
  const form = useForm(fieldsOf(expense));
  const action = useAction("Expense could not be saved.", showToast.error);
  // `category` is added to the offered ones below: an expense whose category the list lacks would
  // otherwise have no matching option. The `Set` keeps a listed one from appearing twice.
  const { date, category, description } = form.values;
  // An empty field gives 0 and is incomplete. The check is written `!(amount > 0)` because NaN
  // fails each comparison: `amount <= 0` would let it through.
  const amount = money(Number(form.values.amount));
  // Nothing is drawn, but the component stays mounted, and so the form keeps its values. This has
  // to stay below the hooks, which React needs in the same order on each render.
  if (isBlocked && !action.busy) return null;
  return (
    <FormDialog
      title={expense ? "Edit Expense" : "Add Expense"}
      note="Fields with * are required."
      icon={Receipt}
      form={form}
      action={action}
      submitLabel={expense ? "Save Changes" : "Add Expense"}
      isIncomplete={!maySave || !date || !description || !(amount > 0)}
      onSave={() => void action.run(() => onSave({ ...form.values, amount }))}
      onClose={onClose}
    >
      <FormSection icon={ClipboardList} title="Expense details">
        <div className="grid grid-cols-2 gap-3">
          <DateField
            label="Date"
            required
            hint={countedDayHint(date, form.values.paymentMethod)}
            {...form.field("date")}
          />
          <SelectField label="Category" required {...form.field("category")}>
            {[...new Set<string>([...EXPENSE_CATEGORIES, category])].map((name) => (
              <option key={name}>{name}</option>
            ))}
          </SelectField>
        </div>
        <TextField
          label="Description"
          required
          placeholder="What was this expense for?"
          {...form.field("description")}
        />
        <div className="grid grid-cols-2 gap-3">
          <NumberField
            label="Amount (Rs)"
            required
            placeholder="0"
            hint={countedCashNotice(expense, { date, amount, by: form.values.paymentMethod })}
            {...form.field("amount")}
          />
          <SelectField label="Payment Method" {...form.field("paymentMethod")}>
            <option value="cash">Cash</option>
            <option value="bank">Bank Transfer</option>
            <option value="cheque">Cheque</option>
          </SelectField>
        </div>
      </FormSection>
      <FormSection icon={Wallet} title="Payment record">
        <div className="grid grid-cols-2 gap-3">
          <TextField label="Paid To" placeholder="Person / Company" {...form.field("paidTo")} />
          <TextField label="Receipt #" placeholder="Optional" {...form.field("receipt")} />
        </div>
        <TextField label="Notes" placeholder="Optional" {...form.field("notes")} />
      </FormSection>
    </FormDialog>
  );
}
