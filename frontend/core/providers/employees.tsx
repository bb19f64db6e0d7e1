import { createContext, type ReactNode, useMemo } from "react";
import type { Identified } from "../../../shared/records/common";
import type {
  AdvanceRecord,
  AttendanceRecord,
  AttendanceStatus,
  Employee,
  SalaryRecord,
} from "../../../shared/records/staff";
import { useShopOffice } from "../counterQueue";
import { patchItemsAsync, withSerializedDataWrite } from "../rowPatches";
import { showFailure } from "../showFailure";
import { showToast } from "../showToast";
import { readStoredAsync, setItemAsync, sharedRowsAsync } from "../storeClient";
import { listChanges } from "../storedState";
import { officeData } from "./officeData";
import { useProvided, useStoredLists } from "./provider";
import {
  adding,
  generateEmployeeId,
  isMarkOf,
  marking,
  newId,
  type PlanChange,
  removing,
  updating,
} from "./staffChanges";

type StaffLists = {
  employees: readonly Employee[];
  salaryRecords: readonly SalaryRecord[];
  advanceRecords: readonly AdvanceRecord[];
  attendanceRecords: readonly AttendanceRecord[];
};

const KEYS = {
  employees: "pos_employees",
  salaryRecords: "pos_salary_records",
  advanceRecords: "pos_advance_records",
  attendanceRecords: "pos_attendance_records",
} satisfies Record<keyof StaffLists, string>;

/** What the shop server calls a record of each list. */
const ENTITIES = {
  employees: "employee",
  salaryRecords: "salary",
  advanceRecords: "advance",
  attendanceRecords: "attendance",
} satisfies Record<keyof StaffLists, string>;

async function storeChange<Row extends Identified>(key: string, plan: PlanChange<Row>): Promise<boolean> {
  const stored = await readStoredAsync(key);
  const rows = (stored?.rows ?? []) as readonly Row[];
  const change = plan(rows);
  if (!change) return false;
  // Only employees are rows of the store, and only once there is a list of them.
  if (key !== KEYS.employees || !stored) await setItemAsync(key, JSON.stringify(change.rows));
  else await patchItemsAsync({ [key]: listChanges(rows, change.rows) ?? {} });
  return true;
}

const hasId = (id: string) => (row: Identified) => row.id === id;

/** `saveInOffice` is there where the shop server keeps the staff records. */
function staffOperations(ready: boolean, saveInOffice: ReturnType<typeof useShopOffice>["save"] | null) {
  async function change<Row extends Identified>(list: keyof StaffLists, plan: PlanChange<Row>): Promise<boolean> {
    if (!ready) {
      showToast.error("Employee records are not ready yet. Wait for loading to finish and try again.");
      return false;
    }
    try {
      if (!saveInOffice) return await withSerializedDataWrite(() => storeChange(KEYS[list], plan));
      const planned = plan(await sharedRowsAsync<Row>(KEYS[list]));
      if (!planned) return false;
      const { old, record, removed } = planned;
      // The shop server numbers the employees.
      const data = list === "employees" ? { ...record, employeeId: undefined } : record;
      return await saveInOffice(ENTITIES[list], old, officeData(data), removed);
    } catch (error) {
      showFailure(error, "Employee records could not be saved.");
      return false;
    }
  }

  const recordsOf = <Row extends Identified>(list: keyof StaffLists, idPrefix: string) => ({
    add(fields: Omit<Row, "id">) {
      const record = { ...fields, id: newId(idPrefix) } as Row;
      return change(
        list,
        adding<Row>(() => record),
      );
    },
    update: (id: string, changes: Partial<Omit<Row, "id">>) => change(list, updating<Row>(id, changes)),
    remove: (id: string) => change(list, removing<Row>(hasId(id))),
  });
  const employees = recordsOf<Employee>("employees", "emp-");
  const salaries = recordsOf<SalaryRecord>("salaryRecords", "sal-");
  const advances = recordsOf<AdvanceRecord>("advanceRecords", "adv-");

  return {
    addEmployee(fields: Omit<Employee, "id" | "employeeId">) {
      const id = newId("emp-");
      const hire = adding<Employee>((rows) => ({ ...fields, id, employeeId: generateEmployeeId(rows) }));
      return change("employees", hire);
    },
    updateEmployee: employees.update,
    deleteEmployee: employees.remove,
    addSalaryRecord: salaries.add,
    updateSalaryRecord: salaries.update,
    deleteSalaryRecord: salaries.remove,
    addAdvanceRecord: advances.add,
    updateAdvanceRecord: advances.update,
    deleteAdvanceRecord: advances.remove,
    setAttendance: (employeeId: string, date: string, status: AttendanceStatus) =>
      change("attendanceRecords", marking(employeeId, date, status)),
    removeAttendance: (employeeId: string, date: string) =>
      change("attendanceRecords", removing(isMarkOf(employeeId, date))),
  };
}

/** Every operation answers whether the change was stored; if not, the user has been told why. */
export type Employees = StaffLists &
  ReturnType<typeof staffOperations> & {
    loading: boolean;
    /** How the link to the shop server stands; null where this PC keeps the staff records. */
    officePanel: ReactNode;
  };

const EmployeesContext = createContext<Employees | null>(null);

export const useEmployees = (): Employees =>
  useProvided(EmployeesContext, "useEmployees must be used within EmployeesProvider");

/** Of the shop server's records only the administrator sees any; those made here before are not shown. */
function shownInOffice(lists: StaffLists, canView: boolean): StaffLists {
  const mirrored = <Row extends { serverOfficeRevision?: number }>(rows: readonly Row[]) =>
    rows.filter((row) => canView && row.serverOfficeRevision !== undefined);
  return {
    employees: mirrored(lists.employees),
    salaryRecords: mirrored(lists.salaryRecords),
    advanceRecords: mirrored(lists.advanceRecords),
    attendanceRecords: mirrored(lists.attendanceRecords),
  };
}

export function EmployeesProvider({ children }: { children: ReactNode }) {
  const { active, canView, save, panel } = useShopOffice();
  const { lists, loading, ready } = useStoredLists<StaffLists>(KEYS, "Employee records could not be loaded.");
  const shown = useMemo(() => (active ? shownInOffice(lists, canView) : lists), [active, canView, lists]);
  const operations = useMemo(() => staffOperations(ready, active ? save : null), [ready, active, save]);
  const employees = useMemo<Employees>(
    () => ({ ...shown, ...operations, loading, officePanel: panel }),
    [shown, operations, loading, panel],
  );
  return <EmployeesContext value={employees}>{children}</EmployeesContext>;
}
