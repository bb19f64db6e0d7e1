import type { AttendanceRecord, AttendanceStatus, Employee } from "../records/staff";
import type { StoredLists } from "../records/stored";
import type { OfficeEntity } from "../shopServer/commandSchema";
import { stableEditJson } from "../stableJson";
import { shopEvent } from "./event";
import { officeChange } from "./officeChange";
import { changeOf } from "./writes";

/** The shop's people, what they were paid and what was advanced to them. */
export type StaffList = "pos_employees" | "pos_salary_records" | "pos_advance_records";

export interface StaffRequest<List extends StaffList> {
  /** A new record brings its own, so that it is stored once however often it is sent. */
  id: string;
  /** What is entered of a new record, what changes in a known one, or nothing when it is removed. */
  fields: Partial<Omit<StoredLists[List], "id">> | null;
  /** The record as the screen has shown it; a new one without it. */
  shown?: StoredLists[List];
}

/** Adds, changes or removes one record; what others have changed in it meanwhile stays. Answers whether it was there. */
const staffEvent = <List extends StaffList>(
  list: List,
  entity: OfficeEntity,
  added: (rows: readonly StoredLists[List][]) => Partial<StoredLists[List]> = () => ({}),
) =>
  shopEvent({
    asks: (_request: StaffRequest<List>) => ({ rows: list as StaffList }),

    plan({ id, fields, shown }, stored) {
      const rows = (stored.rows ?? []) as readonly StoredLists[List][];
      const known = rows.find((row) => row.id === id);
      if (!fields) return known ? { changes: changeOf(list, { remove: [id] }), answer: true } : { answer: true };
      if (shown && !known) return { answer: false };
      const record = { ...(known ?? added(rows)), ...fields, id } as StoredLists[List];
      if (known && stableEditJson(known) === stableEditJson(record)) return { answer: true };
      return { changes: changeOf(list, { upsert: [record] }), answer: true };
    },

    inShop: {
      command({ id, fields }, stored) {
        const known = stored.rows?.find((row) => row.id === id);
        // The shop server numbers the employees.
        const data = { ...known, ...fields, ...(entity === "employee" && { employeeId: undefined }) };
        return officeChange(entity, known, data, fields === null);
      },
      answer: () => true,
    },
  });

/** "EMP-013" after "EMP-012". Codes of another form don't count. */
export function nextEmployeeCode(employees: readonly Pick<Employee, "employeeId">[]): string {
  const numbers = employees.map(({ employeeId }) => Number(/^EMP-(\d+)/.exec(employeeId)?.[1] ?? 0));
  const next = numbers.reduce((a, b) => Math.max(a, b), 0) + 1;
  return `EMP-${String(next).padStart(3, "0")}`;
}

export const recordEmployee = staffEvent("pos_employees", "employee", (employees) => ({
  employeeId: nextEmployeeCode(employees),
}));
export const recordSalary = staffEvent("pos_salary_records", "salary");
export const recordAdvance = staffEvent("pos_advance_records", "advance");

interface AttendanceRequest {
  /** For the mark of a day that has none yet. */
  id: string;
  /** The employee's `id`, not the display code. */
  employeeId: string;
  date: string;
  /** None takes the mark away. */
  status: AttendanceStatus | null;
  /** Whether the screen has shown a mark for that day. */
  isShown: boolean;
}

const marksOf = ({ employeeId, date }: AttendanceRequest, marks: readonly AttendanceRecord[] = []) =>
  marks.filter((mark) => mark.employeeId === employeeId && mark.date === date);

/** Marks a day of an employee, once a day, or takes the mark away. Answers whether there was something to do. */
export const markAttendance = shopEvent({
  asks: (_request: AttendanceRequest) => ({ marks: "pos_attendance_records" }),

  plan(request, { marks }) {
    const { id, employeeId, date, status, isShown } = request;
    const known = marksOf(request, marks);
    if (status === null) {
      if (known.length === 0) return { answer: isShown };
      return { changes: { pos_attendance_records: { remove: known.map((mark) => mark.id) } }, answer: true };
    }
    const marked = (known.length > 0 ? known : [{ id, employeeId, date }]).map((mark) => ({ ...mark, status }));
    if (known.length > 0 && known.every((mark) => mark.status === status)) return { answer: true };
    return { changes: { pos_attendance_records: { upsert: marked } }, answer: true };
  },

  inShop: {
    command(request, { marks }) {
      const { employeeId, date, status } = request;
      const [known] = marksOf(request, marks);
      return officeChange("attendance", known, { employeeId, date, status: status ?? known?.status }, status === null);
    },
    answer: () => true,
  },
});
