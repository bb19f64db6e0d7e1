/*
 * Lists the employees it is given, with a card above the table for each department that has
 * people. The cards and the table are drawn from the same list, inactive employees included.
 */
import { Building2 } from "lucide-react";
import type { Employee } from "../../../shared/records/staff";
import { statusLabel } from "../../../shared/sale/statusLabel";
import { DEPARTMENTS } from "../../../shared/staff/departments";
import { fmtDate } from "../../../shared/staff/staffText";
import { Badge, type Column, LongText, StatCard } from "../../kit";
import { amountColumn } from "../lists/amountColumn";
import { ReportSection } from "./ReportSection";

/**
 * Made once, as nothing in it depends on the props. The default for `designation` steps in only
 * where the field is undefined.
 */
const COLUMNS: readonly Column<Employee>[] = [
  { key: "code", title: "ID", width: "6rem", cell: ({ employeeId }) => employeeId },
  { key: "name", title: "Name", cell: ({ name }) => <LongText>{name}</LongText> },
  { key: "designation", title: "Designation", cell: ({ designation = "" }) => <LongText>{designation}</LongText> },
  { key: "department", title: "Department", width: "8rem", cell: ({ department }) => department },
  { key: "joined", title: "Joining Date", width: "7rem", cell: ({ joinDate }) => fmtDate(joinDate) },
  amountColumn("Salary", "8rem", ({ baseSalary }) => baseSalary),
  { key: "type", title: "Type", width: "5.5rem", cell: ({ salaryType }) => statusLabel(salaryType) },
  {
    key: "status",
    title: "Status",
    width: "6rem",
    // Any status other than exactly "active" gets the neutral colour, and the badge shows the
    // stored word as it is.
    cell: ({ status }) => <Badge tone={status === "active" ? "good" : "neutral"}>{status}</Badge>,
  },
];

/** Who works where. */
export function EmployeeReport({ employees }: { employees: readonly Employee[] }) {
  // The cards follow the order of `DEPARTMENTS`, and a department without people drops out. Names
  // have to match exactly: an employee whose department isn't in that list stands in the table but
  // counts on no card.
  const departments = DEPARTMENTS.map((name) => ({
    name,
    people: employees.filter(({ department }) => department === name),
  })).filter(({ people }) => people.length > 0);
  // A card reads active people over all people: a department of five with two inactive shows 3/5.
  return (
    <ReportSection title="Employee Report" columns={COLUMNS} rows={employees} rowKey={({ id }) => id}>
      {departments.map(({ name, people }) => (
        <StatCard
          key={name}
          Icon={Building2}
          tone="slate"
          label={name}
          value={`${people.filter(({ status }) => status === "active").length}/${people.length}`}
        />
      ))}
    </ReportSection>
  );
}
