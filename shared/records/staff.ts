import type { Identified } from "./common";

/** Fields of records that the shop server mirrors to this PC. */
export interface OfficeMirror {
  serverOfficeRevision?: number;
  serverOfficeArchived?: boolean;
  counterId?: string;
  recordedBy?: string;
}

export interface Employee extends Identified, OfficeMirror {
  /** The display code, "EMP-001". */
  employeeId: string;
  name: string;
  fatherName?: string;
  phone?: string;
  email?: string;
  cnic?: string;
  dateOfBirth?: string;
  address?: string;
  joinDate?: string;
  designation?: string;
  department?: string;
  baseSalary: number;
  salaryType: "monthly" | "weekly" | "daily";
  paymentDate?: number;
  overtimeRate?: number;
  status: string;
  notes?: string;
  cnicFrontDoc?: string;
  cnicBackDoc?: string;
  appointmentLetterDoc?: string;
  otherDocs?: string;
}

/** In the three records below `employeeId` is the employee's `id`, not the display code. */
export interface SalaryRecord extends Identified, OfficeMirror {
  employeeId: string;
  month: number;
  year: number;
  grossSalary: number;
  bonus: number;
  overtimeHours: number;
  overtimeAmount: number;
  deductions: number;
  advanceAdjusted: number;
  netSalary: number;
  paidAmount: number;
  remainingSalary: number;
  paymentMethod: "cash" | "bank" | "cheque";
  status: "pending" | "partial" | "paid";
  paidDate?: string;
  notes?: string;
}

export interface AdvanceRecord extends Identified, OfficeMirror {
  employeeId: string;
  amount: number;
  date: string;
  reason?: string;
  repaid: number;
  status: "pending" | "partial" | "repaid";
  approvedBy?: string;
  notes?: string;
}

export type AttendanceStatus = "present" | "absent" | "leave" | "late";

export interface AttendanceRecord extends Identified, OfficeMirror {
  employeeId: string;
  date: string;
  status: AttendanceStatus;
}
