import type { Instant } from "./businessDay";

interface Dated {
  time?: Instant | null;
  date?: string;
}

/** When a record was made: its time, else noon of its date, else the start of 1970, so that every record can be sorted. */
export function validDate(time: Dated["time"], date?: string): Date {
  const candidates = [time ? new Date(time) : null, date ? new Date(`${date}T12:00:00`) : null];
  return candidates.find((candidate) => candidate && !Number.isNaN(candidate.getTime())) ?? new Date(0);
}

/** A stored record with its time as a date. */
export type Timed<Record> = Omit<Record, "time"> & { time: Date };

const timedRecords = new WeakMap<object, unknown>();

/** A stored record with its time as a date; the same one again as long as the stored one is the same. */
export function withTime<Record extends Dated>(record: Record): Timed<Record> {
  const known = timedRecords.get(record) as Timed<Record> | undefined;
  if (known) return known;
  const timed = { ...record, time: validDate(record.time, record.date) };
  timedRecords.set(record, timed);
  return timed;
}

export const withTimes = <Record extends Dated>(records: readonly Record[]): Timed<Record>[] => records.map(withTime);
