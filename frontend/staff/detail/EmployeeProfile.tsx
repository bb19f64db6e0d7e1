/*
 * Lists personal and job details in two cards, with a third across both columns when there are
 * notes. Facts draws a card from pairs of label and value, so amounts and dates are turned into
 * text before they reach it. The personal texts fall back with ||, which puts a dash for an empty
 * text as well as for a missing one.
 */
import { BriefcaseBusiness, Contact, type LucideIcon, NotebookText } from "lucide-react";
import type { Employee } from "../../../shared/records/staff";
import { statusLabel } from "../../../shared/sale/statusLabel";
import { currency, fmtDate } from "../../../shared/staff/staffText";
import { Card } from "../../kit";

/** Who the employee is, and what was agreed. */
export function EmployeeProfile({ emp }: { emp: Employee }) {
  // Without an overtime rate the card reads Rs 0/hr; a rate of 145.25 is shown as it stands,
  // unrounded.
  return (
    <div className="grid grid-cols-2 gap-2.5">
      <Facts
        icon={Contact}
        title="Personal Information"
        facts={[
          ["Father Name", emp.fatherName || "—"],
          ["CNIC", emp.cnic || "—"],
          ["Date of Birth", fmtDate(emp.dateOfBirth)],
          ["Mobile", emp.phone || "—"],
          ["Email", emp.email || "—"],
          ["Address", emp.address || "—"],
        ]}
      />
      <Facts
        icon={BriefcaseBusiness}
        title="Job & Salary Information"
        facts={[
          ["Designation", emp.designation],
          ["Department", emp.department],
          ["Joining Date", fmtDate(emp.joinDate)],
          ["Base Salary", currency(emp.baseSalary)],
          ["Salary Type", statusLabel(emp.salaryType)],
          ["Overtime Rate", `Rs ${emp.overtimeRate ?? 0}/hr`],
        ]}
      />
      {emp.notes && (
        <Card icon={NotebookText} title="Notes" className="col-span-2">
          <p className="wrap-anywhere whitespace-pre-line">{emp.notes}</p>
        </Card>
      )}
    </div>
  );
}

interface FactsProps {
  icon: LucideIcon;
  title: string;
  /**
   * An undefined value leaves its label with nothing beneath it.
   */
  facts: readonly (readonly [label: string, value: string | undefined])[];
}

/**
 * The label is also the key of its row, so no two facts of one card may share a label.
 */
function Facts({ icon, title, facts }: FactsProps) {
  return (
    <Card icon={icon} title={title}>
      <dl className="staff-facts">
        {facts.map(([label, value]) => (
          <div key={label}>
            <dt className="text-muted">{label}</dt>
            <dd className="font-semibold wrap-anywhere">{value}</dd>
          </div>
        ))}
      </dl>
    </Card>
  );
}
