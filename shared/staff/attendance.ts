import type { AttendanceRecord, AttendanceStatus } from "../records/staff";

/** What each press on a day makes of it; after the last one the day has no mark again. */
export const ATT_STATUS_CYCLE: readonly AttendanceStatus[] = ["present", "absent", "leave", "late"];

export const attLabel: Readonly<Record<AttendanceStatus, string>> = {
  present: "P",
  absent: "A",
  leave: "L",
  late: "Lt",
};

/** The mark after a press on a day; null takes the mark away. */
export function nextStatus(status: AttendanceStatus | null | undefined): AttendanceStatus | null {
  const place = status ? ATT_STATUS_CYCLE.indexOf(status) : -1;
  return ATT_STATUS_CYCLE[place + 1] ?? null;
}

export interface StaffMonth {
  /** 1 to 12 */
  month: number;
  year: number;
}

const daysInMonth = ({ month, year }: StaffMonth): number => new Date(year, month, 0).getDate();

export const padDate = ({ month, year }: StaffMonth, day: number): string =>
  [year, ...[month, day].map((part) => String(part).padStart(2, "0"))].join("-");

/** Every date of a month, "2025-03-01" and on. */
export const datesOf = (month: StaffMonth): string[] =>
  Array.from({ length: daysInMonth(month) || 0 }, (_, place) => padDate(month, place + 1));

/** The marks of one employee by their date. */
export type Marks = ReadonlyMap<string, AttendanceStatus>;

/**
 * The marks of everybody, by the employee's id. Of two for a day the later one counts; one that no screen makes is none.
 */
export function marksByEmployee(records: readonly AttendanceRecord[]): ReadonlyMap<string, Marks> {
  const marks = new Map<string, Map<string, AttendanceStatus>>();
  for (const { employeeId, date, status } of records) {
    const own = marks.get(employeeId) ?? new Map<string, AttendanceStatus>();
    marks.set(employeeId, own);
    if (ATT_STATUS_CYCLE.includes(status)) own.set(date, status);
    else own.delete(date);
  }
  return marks;
}

/** How many of the dates have each mark. */
export function countMarks(dates: readonly string[], marks: Marks | undefined): Record<AttendanceStatus, number> {
  const counts = { present: 0, absent: 0, leave: 0, late: 0 };
  for (const date of dates) {
    const status = marks?.get(date);
    if (status) counts[status]++;
  }
  return counts;
}
