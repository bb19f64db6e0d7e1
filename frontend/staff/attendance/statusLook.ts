/*
 * Holds the name and the colour of each attendance status, so that the grid, the calendar and
 * their legends look alike. A day without a mark gets no class.
 */
import type { AttendanceStatus } from "../../../shared/records/staff";
import type { Tone } from "../../kit";

export const STATUS_NAMES: Readonly<Record<AttendanceStatus, string>> = {
  present: "Present",
  absent: "Absent",
  leave: "Leave",
  late: "Late",
};

const TONES: Readonly<Record<AttendanceStatus, Tone>> = {
  present: "emerald",
  absent: "red",
  leave: "blue",
  late: "amber",
};

/** The ground of a marked day. */
export const markClass = (status: AttendanceStatus | undefined): string | undefined =>
  status && `tone tone-${TONES[status]} att-marked`;
