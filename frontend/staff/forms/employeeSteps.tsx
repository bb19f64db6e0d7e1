/*
 * Holds the fields of the three steps of the employee form. The steps keep no state: each gets the
 * same form and binds its fields by name, so an entry made in one is there for the checks and the
 * saving of the whole. Which step is shown, and when it is stored, is up to the dialog around
 * them.
 */
import { DEPARTMENTS } from "../../../shared/staff/departments";
import { ChoiceField, DateField, type Form, PhoneField, TextAreaField, TextField } from "../../kit";
import type { EmployeeFields } from "./employeeFields";
import { FigureField } from "./FigureField";

export interface StepProps {
  form: Form<EmployeeFields>;
}

/**
 * The value decides more than a label: the choice of employees for advances and salaries lists
 * only those who are "active".
 */
const STATUSES = [
  { value: "active", label: "Active" },
  { value: "inactive", label: "Inactive" },
];
const SALARY_TYPES = [
  { value: "monthly", label: "Monthly" },
  { value: "weekly", label: "Weekly" },
  { value: "daily", label: "Daily" },
];

/**
 * The name must not be blank, while the phone may stay empty but must be valid once something is
 * in it; whatIsMissing keeps both rules. The bindings are spread last, so they win over a prop of
 * the same name.
 */
export function PersonalFields({ form }: StepProps) {
  return (
    <>
      <TextField label="Full Name" required placeholder="Employee full name" {...form.field("name")} />
      <TextField label="Father Name" placeholder="Father's name" {...form.field("fatherName")} />
      <div className="grid grid-cols-2 gap-3">
        <TextField label="CNIC / National ID" placeholder="XXXXX-XXXXXXX-X" {...form.field("cnic")} />
        <DateField label="Date of Birth" {...form.field("dateOfBirth")} />
        <PhoneField label="Mobile Number" checked {...form.field("phone")} />
        <TextField label="Email Address" type="email" placeholder="name@example.com" {...form.field("email")} />
      </div>
      <TextAreaField label="Address" rows={2} placeholder="Home address" {...form.field("address")} />
    </>
  );
}

/**
 * The name of a department is both its label and the stored value, so rewording one in DEPARTMENTS
 * changes what gets stored, too.
 */
export function JobFields({ form }: StepProps) {
  return (
    <>
      <TextField
        label="Designation"
        required
        placeholder="e.g. Cashier, Sales Manager"
        {...form.field("designation")}
      />
      <div className="grid grid-cols-2 gap-3">
        <ChoiceField
          label="Department"
          choices={DEPARTMENTS.map((name) => ({ value: name, label: name }))}
          {...form.field("department")}
        />
        <DateField label="Joining Date" {...form.field("joinDate")} />
        <ChoiceField label="Employee Status" choices={STATUSES} {...form.field("status")} />
      </div>
      <TextAreaField
        label="Notes"
        rows={3}
        placeholder="Optional notes about this employee..."
        {...form.field("notes")}
      />
    </>
  );
}

/**
 * The payment day runs from 1 to 31 in whole steps, and a new employee starts with 1. The formula
 * below the fields is plain text: nothing is calculated here, so it has to be kept in line by hand
 * with how salaries are worked out.
 */
export function SalaryTerms({ form }: StepProps) {
  return (
    <>
      <div className="grid grid-cols-2 gap-3">
        <FigureField label="Monthly Base Salary (Rs)" placeholder="0" {...form.field("baseSalary")} />
        <ChoiceField label="Salary Type" choices={SALARY_TYPES} {...form.field("salaryType")} />
        <FigureField
          label="Payment Date (Day of Month)"
          min={1}
          max={31}
          step={1}
          emptyValue={1}
          {...form.field("paymentDate")}
        />
        <FigureField label="Overtime Rate (Rs/hour)" placeholder="0" {...form.field("overtimeRate")} />
      </div>
      <div className="rounded-lg bg-soft px-3 py-2">
        <h3 className="font-semibold">Net Salary Calculation</h3>
        <p className="text-muted">Net = Base Salary + Bonus + Overtime − Deductions − Advance Adjusted</p>
      </div>
    </>
  );
}
