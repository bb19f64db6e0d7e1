/** Records are matched by their id, compared as text. */
export interface Identified<Id = string> {
  id: Id;
}

/** ISO 8601 texts of when a record was made and last written. */
export interface Stamped {
  createdAt?: string;
  updatedAt?: string;
}

/** Any record of a stored list, before a rule knows which family it belongs to. */
export type StoredRecord = Record<string, unknown>;
