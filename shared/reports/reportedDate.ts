import type { DayCloseRecord } from "../records/dayClose";

/** The business date whose report tells of a close: the last one that it ends, or the one that it has counted and leaves open. */
export const reportedDate = ({
  date,
  nextBusinessDate,
  leavesDayOpen,
}: Pick<DayCloseRecord, "date" | "nextBusinessDate" | "leavesDayOpen">): string =>
  (leavesDayOpen && nextBusinessDate) || date;
