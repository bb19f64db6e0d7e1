/*
 * Lets staff enter an advance or change one, and shows what is still owed while they type. One
 * form state holds the whole advance: each field hands its change to enter, advanceAfter makes the
 * next values out of it, and the total, the remainder and the badge at the foot are drawn from
 * those values. Submitting hands them to the onSave of the parent through the action, whose busy
 * state and error message belong to the dialog.
 */
import { ClipboardList, HandCoins } from "lucide-react";
import { localDay } from "../../../shared/day/businessDay";
import type { AdvanceRecord, Employee } from "../../../shared/records/staff";
import { type AdvanceFields, advanceAfter, newAdvance } from "../../../shared/staff/advance";
import { currency } from "../../../shared/staff/staffText";
import { showToast } from "../../core/showToast";
import { DateField, FormDialog, FormSection, TextAreaField, TextField, useAction, useForm } from "../../kit";
import { SettledBadge } from "../lists/SettledBadge";
import { EmployeeField } from "./EmployeeField";
import { FigureField } from "./FigureField";
import { storedFields } from "./storedFields";

interface Props {
  employees: readonly Employee[];
  /** The one that is changed; a new one without it. */
  record?: AdvanceRecord;
  /** Whom a new one is for at first. */
  preEmployeeId?: string;
  /** Closes the dialog once the advance is stored. */
  onSave(advance: AdvanceFields): Promise<void>;
  onClose(): void;
}

/** Money that an employee gets ahead of the salary, and what of it came back. */
export function AdvanceModal({ employees, record, preEmployeeId, onSave, onClose }: Props) {
  // An employee handed in comes first, then the first active one in list order. With neither it is
  // an empty string, which counts as incomplete, so a new advance can't be saved before somebody
  // is chosen.
  const first = preEmployeeId ?? employees.find(({ status }) => status === "active")?.id ?? "";
  // The blank advance, dated with today's local day, is built for an edit as well; storedFields
  // gets it together with the record.
  const form = useForm(storedFields(newAdvance(first, localDay(new Date())), record));
  const action = useAction("The advance could not be saved.", showToast.error);
  const { values } = form;
  // Every field must go through here and not call form.change itself: no field enters the status
  // that the badge shows, so it can follow the figures only by way of advanceAfter.
  const enter = (entered: Partial<AdvanceFields>) => form.change(advanceAfter(values, entered));
  // Saving waits for an employee, a reason and an amount above zero; written as !(amount > 0), the
  // test also stops NaN. The repaid figure has no such test, and the remainder stops at zero: 5000
  // given and 6000 repaid shows 0, not -1000.
  const { employeeId, amount, repaid, reason } = values;

  return (
    <FormDialog
      title={record ? "Edit Advance Record" : "Give Advance Salary"}
      note="Fields with * are required."
      icon={HandCoins}
      form={form}
      action={action}
      submitLabel={record ? "Save Changes" : "Record Advance"}
      isIncomplete={!employeeId || !(amount > 0) || !reason}
      onSave={() => void action.run(() => onSave(values))}
      onClose={onClose}
    >
      <FormSection icon={ClipboardList} title="Advance details">
        <EmployeeField employees={employees} value={employeeId} onChange={(id) => enter({ employeeId: id })} />
        <div className="grid grid-cols-2 gap-3">
          <FigureField
            label="Advance Amount (Rs)"
            required
            placeholder="0"
            value={amount}
            onChange={(value) => enter({ amount: value })}
          />
          <DateField label="Advance Date" value={values.date} onChange={(date) => enter({ date })} />
          <FigureField
            label="Amount Repaid (Rs)"
            placeholder="0"
            value={repaid}
            onChange={(value) => enter({ repaid: value })}
          />
          <TextField
            label="Approved By"
            placeholder="Name"
            value={values.approvedBy}
            onChange={(approvedBy) => enter({ approvedBy })}
          />
        </div>
        <TextField
          label="Reason"
          required
          placeholder="Reason for advance salary"
          value={reason}
          onChange={(text) => enter({ reason: text })}
        />
        <TextAreaField label="Notes" rows={2} value={values.notes} onChange={(notes) => enter({ notes })} />
        <p className="text-sm text-muted">
          What is given here leaves neither the drawer nor the profit in Reports: enter it under Shop Expenses as well.
          The salary that it is taken off is so much less there.
        </p>
        <p className="flex flex-wrap items-center gap-2 rounded-lg bg-soft px-3 py-2">
          <span>{`Total: ${currency(amount)}`}</span>
          <span className="text-muted">|</span>
          <span>{`Remaining: ${currency(Math.max(0, amount - repaid))}`}</span>
          <SettledBadge status={values.status} />
        </p>
      </FormSection>
    </FormDialog>
  );
}
