import { useState } from "react";
import type { StaffMonth } from "../../shared/staff/attendance";
import { currentMonth } from "./forms/MonthFields";

interface Choices {
  tab: "employees" | "salary" | "advances" | "attendance" | "ledger" | "reports";
  /** Searches the employees and the advances alike. */
  search: string;
  status: "all" | "active" | "inactive";
  salaryMonth: StaffMonth;
  /** Also the month of the attendance report. */
  attendanceMonth: StaffMonth;
  /** Whose ledger is shown: an employee's `id`, or "all". */
  ledgerOf: string;
}

/** What is chosen on the screen. It stays while somebody's own page is looked at. */
export function useStaffView() {
  const [choices, setChoices] = useState<Choices>(() => ({
    tab: "employees",
    search: "",
    status: "all",
    salaryMonth: currentMonth(),
    attendanceMonth: currentMonth(),
    ledgerOf: "all",
  }));
  return { ...choices, choose: (changes: Partial<Choices>) => setChoices({ ...choices, ...changes }) };
}

export type StaffView = ReturnType<typeof useStaffView>;
