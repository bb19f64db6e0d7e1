import { momentId } from "../../../shared/ids";
import type { Identified } from "../../../shared/records/common";
import type { AttendanceRecord, AttendanceStatus, Employee } from "../../../shared/records/staff";

/** A change of one record, worked out from its list as it is when the change gets its turn. */
interface StaffChange<Row> {
  old?: Row;
  record: Row;
  removed?: boolean;
  /** The whole list after the change. */
  rows: readonly Row[];
}

/** Null where there is nothing to change. */
export type PlanChange<Row> = (rows: readonly Row[]) => StaffChange<Row> | null;

export const newId = (prefix: string) => momentId(prefix, Date.now());

/** At the end of the list. */
export function adding<Row>(newRecord: (rows: readonly Row[]) => Row): PlanChange<Row> {
  return (rows) => {
    const record = newRecord(rows);
    return { record, rows: [...rows, record] };
  };
}

export function updating<Row extends Identified>(id: string, changes: Partial<Omit<Row, "id">>): PlanChange<Row> {
  return (rows) => {
    const old = rows.find((row) => row.id === id);
    if (!old) return null;
    const record = { ...old, ...changes, id };
    return { old, record, rows: rows.map((row) => (row === old ? record : row)) };
  };
}

export function removing<Row>(isMeant: (row: Row) => boolean): PlanChange<Row> {
  return (rows) => {
    const old = rows.find(isMeant);
    return old ? { old, record: old, removed: true, rows: rows.filter((row) => !isMeant(row)) } : null;
  };
}

export const isMarkOf = (employeeId: string, date: string) => (mark: AttendanceRecord) =>
  mark.employeeId === employeeId && mark.date === date;

export function marking(employeeId: string, date: string, status: AttendanceStatus): PlanChange<AttendanceRecord> {
  const isMeant = isMarkOf(employeeId, date);
  return (rows) => {
    const old = rows.find(isMeant);
    const record = { id: old?.id ?? newId("att-"), employeeId, date, status };
    return {
      old,
      record,
      rows: old ? rows.map((row) => (isMeant(row) ? { ...row, status } : row)) : [...rows, record],
    };
  };
}

/** "EMP-013" after "EMP-012". Codes of another form don't count. */
export function generateEmployeeId(employees: readonly Pick<Employee, "employeeId">[]): string {
  const numbers = employees.map(({ employeeId }) => Number(/^EMP-(\d+)/.exec(employeeId)?.[1] ?? 0));
  const next = numbers.reduce((a, b) => Math.max(a, b), 0) + 1;
  return `EMP-${String(next).padStart(3, "0")}`;
}
