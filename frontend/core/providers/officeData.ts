/** What this PC and the shop server add to a record. */
const BOOKKEEPING: ReadonlySet<string> = new Set([
  "id",
  "createdAt",
  "updatedAt",
  "serverOfficeRevision",
  "serverOfficeArchived",
  "counterId",
  "recordedBy",
  "externalId",
  "documentId",
]);

/** The part of an office record that the shop server is sent: what somebody has entered. */
export function officeData(record: object): object {
  return Object.fromEntries(Object.entries(record).filter(([field]) => !BOOKKEEPING.has(field)));
}
