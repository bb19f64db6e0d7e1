import type { Employee } from "../../../shared/records/staff";
import { ChoiceField } from "../../kit";

interface Props {
  employees: readonly Employee[];
  value: string;
  onChange(id: string): void;
}

/** Whom a payment is for: one of those who work here. Whoever has left stays in the old records. */
export function EmployeeField({ employees, value, onChange }: Props) {
  const active = employees.filter(({ status }) => status === "active");
  const chosen = employees.find(({ id }) => id === value);
  return (
    <ChoiceField
      label="Employee"
      required
      choices={active.map((employee) => ({ value: employee.id, label: nameAmong(active, employee) }))}
      unlisted={chosen ? `${calling(chosen)} (inactive)` : value ? "No longer in the list" : "Choose an employee"}
      value={value}
      onChange={onChange}
    />
  );
}

const calling = ({ name, designation }: Employee) => [name, designation].filter(Boolean).join(" — ");

/** With the code where two have the same name and work. */
function nameAmong(employees: readonly Employee[], employee: Employee): string {
  const name = calling(employee);
  const isAlone = employees.every((other) => other.id === employee.id || calling(other) !== name);
  return isAlone ? name : `${name} (${employee.employeeId})`;
}
