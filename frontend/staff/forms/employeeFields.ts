import type { Employee } from "../../../shared/records/staff";
import type { EnteredFields } from "../../../shared/staff/salary";
import { isValidPhone } from "../../core/text/phones";

/** What the form holds of an employee. The shop gives the code, and no screen writes the further documents. */
export type EmployeeFields = Omit<EnteredFields<Employee>, "employeeId" | "otherDocs">;

export const newEmployee = (today: string): EmployeeFields => ({
  name: "",
  fatherName: "",
  cnic: "",
  dateOfBirth: "",
  phone: "",
  email: "",
  address: "",
  designation: "",
  department: "Sales",
  joinDate: today,
  status: "active",
  notes: "",
  baseSalary: 0,
  salaryType: "monthly",
  paymentDate: 1,
  overtimeRate: 0,
  cnicFrontDoc: "",
  cnicBackDoc: "",
  appointmentLetterDoc: "",
});

/** Why an employee can't be saved yet; the fields may stand on another step. */
export function whatIsMissing({ name, designation, phone }: EmployeeFields): string | undefined {
  if (!name.trim()) return "The full name is missing.";
  if (!designation.trim()) return "The designation is missing.";
  return phone !== "" && !isValidPhone(phone) ? "The mobile number is not complete." : undefined;
}
