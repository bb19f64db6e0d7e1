/*
 * Puts a permission check before the operations that change employees, pay and attendance, and
 * passes the rest of the provider's data through as it is.
 */
import { useMemo } from "react";
import type { FeatureAction } from "../../shared/people/roles";
import { useEmployees } from "../core/providers/employees";
import { useFeatureGuard } from "../kit";

/** The staff's records, and what the user may do with them: each operation answers whether it was done. */
export function useStaff() {
  const staff = useEmployees();
  const may = useFeatureGuard("Employees");
  return useMemo(() => {
    // Calls the operation only if `may` allows the action; otherwise the answer is false, just as
    // for an operation that wasn't done. The generic keeps each operation's own parameters.
    const guarded =
      <Given extends unknown[]>(action: FeatureAction<"Employees">, operation: (...given: Given) => Promise<boolean>) =>
      async (...given: Given) =>
        may(action) && operation(...given);
    // The spread has to come first, so that the guarded operations replace those of the same name.
    // An operation is guarded only if it is listed here.
    return {
      ...staff,
      addEmployee: guarded("create", staff.addEmployee),
      updateEmployee: guarded("edit", staff.updateEmployee),
      deleteEmployee: guarded("delete", staff.deleteEmployee),
      addSalaryRecord: guarded("payroll", staff.addSalaryRecord),
      updateSalaryRecord: guarded("payroll", staff.updateSalaryRecord),
      deleteSalaryRecord: guarded("payroll", staff.deleteSalaryRecord),
      addAdvanceRecord: guarded("payroll", staff.addAdvanceRecord),
      updateAdvanceRecord: guarded("payroll", staff.updateAdvanceRecord),
      deleteAdvanceRecord: guarded("payroll", staff.deleteAdvanceRecord),
      setAttendance: guarded("attendance", staff.setAttendance),
      removeAttendance: guarded("attendance", staff.removeAttendance),
    };
  }, [staff, may]);
}

export type Staff = ReturnType<typeof useStaff>;
