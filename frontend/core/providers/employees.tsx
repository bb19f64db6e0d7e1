import { createContext, type ReactNode, useMemo } from "react";
import { changeOf } from "../../../shared/events/writes";
import type { Identified } from "../../../shared/records/common";
import type { AttendanceStatus, Employee } from "../../../shared/records/staff";
import type { StoredLists } from "../../../shared/records/stored";
import { useShopOffice } from "../shopServer/counterQueue";
import { showFailure } from "../showFailure";
import { showToast } from "../showToast";
import { sharedRowsAsync } from "../store/storeClient";
import { listChanges } from "../store/storedState";
import { withSerializedDataWrite } from "../store/withSerializedDataWrite";
import { officeData } from "./officeData";
import { type ListsUnder, useProvided, useStoredLists } from "./provider";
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

const KEYS = {
  employees: "pos_employees",
  salaryRecords: "pos_salary_records",
  advanceRecords: "pos_advance_records",
  attendanceRecords: "pos_attendance_records",
} as const;

type StaffLists = ListsUnder<typeof KEYS>;
type StaffKey = (typeof KEYS)[keyof typeof KEYS];

/** What the shop server calls a record of each list. */
const ENTITIES: Readonly<Record<StaffKey, string>> = {
  pos_employees: "employee",
  pos_salary_records: "salary",
  pos_advance_records: "advance",
  pos_attendance_records: "attendance",
};

async function storeChange<Key extends StaffKey>(key: Key, plan: PlanChange<StoredLists[Key]>): Promise<boolean> {
  const written = await withSerializedDataWrite({ rows: key }, (stored) => {
    const rows = (stored.rows ?? []) as readonly StoredLists[Key][];
    const change = listChanges(rows, plan(rows)?.rows ?? rows);
    return change && { changes: changeOf(key, change) };
  });
  return written !== null;
}

const hasId = (id: string) => (row: Identified) => row.id === id;

/** `saveInOffice` is there where the shop server keeps the staff records. */
function staffOperations(ready: boolean, saveInOffice: ReturnType<typeof useShopOffice>["save"] | null) {
  async function change<Key extends StaffKey>(key: Key, plan: PlanChange<StoredLists[Key]>): Promise<boolean> {
    if (!ready) {
      showToast.error("Employee records are not ready yet. Wait for loading to finish and try again.");
      return false;
    }
    try {
      if (!saveInOffice) return await storeChange(key, plan);
      const planned = plan(await sharedRowsAsync(key));
      if (!planned) return false;
      const { old, record, removed } = planned;
      // The shop server numbers the employees.
      const data = key === KEYS.employees ? { ...record, employeeId: undefined } : record;
      return await saveInOffice(ENTITIES[key], old, officeData(data), removed);
    } catch (error) {
      showFailure(error, "Employee records could not be saved.");
      return false;
    }
  }

  const recordsOf = <Key extends StaffKey>(key: Key, idPrefix: string) => ({
    add(fields: Omit<StoredLists[Key], "id">) {
      const record = { ...fields, id: newId(idPrefix) } as StoredLists[Key];
      return change(
        key,
        adding(() => record),
      );
    },
    update: (id: string, changes: Partial<Omit<StoredLists[Key], "id">>) => change(key, updating(id, changes)),
    remove: (id: string) => change(key, removing<StoredLists[Key]>(hasId(id))),
  });
  const employees = recordsOf("pos_employees", "emp-");
  const salaries = recordsOf("pos_salary_records", "sal-");
  const advances = recordsOf("pos_advance_records", "adv-");

  return {
    addEmployee(fields: Omit<Employee, "id" | "employeeId">) {
      const id = newId("emp-");
      const hire = adding<Employee>((rows) => ({ ...fields, id, employeeId: generateEmployeeId(rows) }));
      return change("pos_employees", hire);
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
      change("pos_attendance_records", marking(employeeId, date, status)),
    removeAttendance: (employeeId: string, date: string) =>
      change("pos_attendance_records", removing(isMarkOf(employeeId, date))),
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
  const { lists, loading, ready } = useStoredLists(KEYS, "Employee records could not be loaded.");
  const shown = useMemo(() => (active ? shownInOffice(lists, canView) : lists), [active, canView, lists]);
  const operations = useMemo(() => staffOperations(ready, active ? save : null), [ready, active, save]);
  const employees = useMemo<Employees>(
    () => ({ ...shown, ...operations, loading, officePanel: panel }),
    [shown, operations, loading, panel],
  );
  return <EmployeesContext value={employees}>{children}</EmployeesContext>;
}
