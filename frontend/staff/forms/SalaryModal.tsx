/*
 * Records what an employee earns in a month and how much of it was paid. One form state holds the
 * salary: each entry passes through enter to salaryAfter, which gets the employees too, and the
 * summary, the overtime amount and the status badge show what comes back. Earlier records of the
 * same employee and month bring up a notice that follows the chosen employee, month and year.
 * Submitting hands the values to the onSave of the parent through the action.
 */
import { Banknote, ClipboardList } from "lucide-react";
import type { Employee, SalaryRecord } from "../../../shared/records/staff";
import { newSalary, type SalaryFields, salaryAfter } from "../../../shared/staff/salary";
import { currency, monthText } from "../../../shared/staff/staffText";
import { showToast } from "../../core/showToast";
import {
  Badge,
  ChoiceField,
  DateField,
  FormDialog,
  FormSection,
  TextAreaField,
  TextField,
  useAction,
  useForm,
} from "../../kit";
import { settledTone } from "../lists/SettledBadge";
import { EmployeeField } from "./EmployeeField";
import { FigureField } from "./FigureField";
import { currentMonth, MonthFields } from "./MonthFields";
import { storedFields } from "./storedFields";

const METHODS = [
  { value: "cash", label: "Cash" },
  { value: "bank", label: "Bank Transfer" },
  { value: "cheque", label: "Cheque" },
];
/**
 * Keyed by the status of the salary; a status without an entry here is shown as "Pending".
 */
const STATUS_TEXTS = { paid: "Fully Paid", partial: "Partial", pending: "Pending" };

interface Props {
  employees: readonly Employee[];
  /** All that were recorded before. */
  salaries: readonly SalaryRecord[];
  /** The one that is changed; a new one without it. */
  record?: SalaryRecord;
  /** Whom a new one is for at first. */
  preEmployeeId?: string;
  /** Closes the dialog once the salary is stored. */
  onSave(salary: SalaryFields): Promise<void>;
  onClose(): void;
}

/** What an employee earns in a month, and what of it was paid. */
export function SalaryModal({ employees, salaries, record, preEmployeeId, onSave, onClose }: Props) {
  // Stays empty when nobody is handed in and nobody is active; the dialog then can't be submitted
  // until an employee is chosen.
  const first = preEmployeeId ?? employees.find(({ status }) => status === "active")?.id ?? "";
  // The blank salary goes through salaryAfter once, as if the first employee had just been chosen
  // in the field. Without this pass, what salaryAfter takes from the employee would be missing
  // until the first entry.
  const form = useForm(
    storedFields(salaryAfter(newSalary(first, currentMonth()), { employeeId: first }, employees), record),
  );
  const action = useAction("The salary could not be saved.", showToast.error);
  const { values } = form;
  // The month fields hand their month and year straight to this as well, so all entries take the
  // same way and no shown result is left behind by a change.
  const enter = (entered: Partial<SalaryFields>) => form.change(salaryAfter(values, entered, employees));
  // Serves only the hint under the gross salary, which appears when the two differ: a gross of
  // 30000 against a base of 25000 shows the base. An employee who is not in the list counts as 0.
  const baseSalary = employees.find(({ id }) => id === values.employeeId)?.baseSalary ?? 0;
  // The record being edited is left out by its id, or it would warn of itself. For a new salary
  // there is no id to leave out, so every record of that employee and month counts. The notice
  // does not hold back saving.
  const before = salaries.filter(
    ({ id, employeeId, month, year }) =>
      id !== record?.id && employeeId === values.employeeId && month === values.month && year === values.year,
  );
  // Wires a field to one figure by its name. The names are limited to the six that are typed in;
  // overtimeAmount, netSalary and remainingSalary are left out because they are only shown.
  const figure = (
    name: "grossSalary" | "bonus" | "overtimeHours" | "deductions" | "advanceAdjusted" | "paidAmount",
  ) => ({
    value: values[name],
    onChange: (value: number) => enter({ [name]: value }),
  });

  return (
    <FormDialog
      title={record ? "Edit Salary Record" : "Process Salary Payment"}
      icon={Banknote}
      form={form}
      action={action}
      submitLabel={record ? "Save Changes" : "Process Payment"}
      isIncomplete={!values.employeeId}
      onSave={() => void action.run(() => onSave(values))}
      onClose={onClose}
    >
      <FormSection icon={ClipboardList} title="Salary details">
        <EmployeeField
          employees={employees}
          value={values.employeeId}
          onChange={(employeeId) => enter({ employeeId })}
        />
        {before.length > 0 && (
          <p role="status" className="rounded-lg bg-warn-soft px-3 py-2 text-warn">
            {`The salary of ${monthText(values)} was recorded before: ${currency(sum(before))} paid. To pay more of it, edit that record.`}
          </p>
        )}
        <div className="grid grid-cols-3 gap-3">
          <MonthFields monthLabel="Salary Month" value={values} onChange={enter} />
          <FigureField
            label="Gross Salary (Rs)"
            hint={values.grossSalary !== baseSalary && `Base salary: ${currency(baseSalary)}`}
            {...figure("grossSalary")}
          />
          <FigureField label="Bonus (Rs)" {...figure("bonus")} />
          <FigureField label="Overtime Hours" {...figure("overtimeHours")} />
          <TextField
            label="Overtime Amount (Rs)"
            readOnly
            className="text-right"
            value={currency(values.overtimeAmount)}
            onChange={() => undefined}
          />
          <FigureField label="Deductions (Rs)" {...figure("deductions")} />
          <FigureField label="Advance Adjusted (Rs)" {...figure("advanceAdjusted")} />
        </div>
        <Summary salary={values} />
        <div className="grid grid-cols-3 gap-3">
          <FigureField label="Paid Amount (Rs)" {...figure("paidAmount")} />
          <ChoiceField
            label="Payment Method"
            choices={METHODS}
            value={values.paymentMethod}
            onChange={(paymentMethod) => enter({ paymentMethod })}
          />
          <DateField label="Payment Date" value={values.paidDate} onChange={(paidDate) => enter({ paidDate })} />
          <div className="col-span-full flex items-center gap-2">
            <span className="text-sm font-semibold">Payment Status</span>
            <Badge tone={settledTone(values.status)}>{STATUS_TEXTS[values.status] ?? STATUS_TEXTS.pending}</Badge>
          </div>
        </div>
        <p className="text-sm text-muted">
          What is paid here leaves neither the drawer nor the profit in Reports: enter it under Shop Expenses as well.
          An advance that is taken off stays due until it is marked repaid under Advance Salary.
        </p>
        <TextAreaField label="Notes" rows={2} value={values.notes} onChange={(notes) => enter({ notes })} />
      </FormSection>
    </FormDialog>
  );
}

/**
 * Adds up what was paid, not what was earned: records with 10000 and 5000 paid give 15000, and an
 * empty list gives 0.
 */
const sum = (salaries: readonly SalaryRecord[]) => salaries.reduce((total, { paidAmount }) => total + paidAmount, 0);

/**
 * Does no arithmetic of its own, so the three amounts can't differ from the values that get saved.
 */
function Summary({ salary: { netSalary, paidAmount, remainingSalary } }: { salary: SalaryFields }) {
  // "as const" keeps each entry a pair of label and number; without it both parts would have the
  // type string | number, and currency could not be given the amount.
  const amounts = [
    ["Net Salary", netSalary],
    ["Paid Amount", paidAmount],
    ["Remaining", remainingSalary],
  ] as const;
  return (
    <dl aria-label="Summary" className="grid grid-cols-3 gap-3 rounded-lg bg-soft px-3 py-2">
      {amounts.map(([label, amount]) => (
        <div key={label}>
          <dt className="stat-label">{label}</dt>
          <dd className="text-lg font-strong wrap-anywhere">{currency(amount)}</dd>
        </div>
      ))}
    </dl>
  );
}
