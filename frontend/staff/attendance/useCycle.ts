import { useRef } from "react";
import type { AttendanceStatus } from "../../../shared/records/staff";
import { nextStatus } from "../../../shared/staff/attendance";
import type { Staff } from "../useStaff";

/** A stored mark is drawn well within this time. */
const DRAWN_MS = 100;

/**
 * For a press on a day, which takes its mark a step on. A quick second press goes on from the first one, though that is
 * not shown yet.
 */
export function useCycle({ setAttendance, removeAttendance }: Staff) {
  const given = useRef(new Map<string, AttendanceStatus | null>());
  return async function cycleAtt(employeeId: string, date: string, shown: AttendanceStatus | undefined) {
    const marks = given.current;
    const day = `${date} ${employeeId}`;
    const next = nextStatus(marks.has(day) ? marks.get(day) : shown);
    marks.set(day, next);
    await (next ? setAttendance(employeeId, date, next) : removeAttendance(employeeId, date));
    setTimeout(() => marks.get(day) === next && marks.delete(day), DRAWN_MS);
  };
}
