/** Records are matched by their id, compared as text. */
export interface Identified<Id = string> {
  id: Id;
}

/** ISO 8601 texts of when a record was made and last written. */
export interface Stamped {
  createdAt?: string;
  updatedAt?: string;
}

/** What the shop itself notes on a record, beside what people enter. */
export type Bookkeeping = keyof Identified | keyof Stamped | "deletedAt" | "externalId" | "formId" | "importBatch";

/** With each field named, also those that a record may lack: where one is forgotten, it doesn't compile. */
export type Complete<Fields> = { [Name in keyof Required<Fields>]: Fields[Name] };

/** For a list of what was forgotten: it compiles only while that is empty, and names the first entry otherwise. */
export type None<Forgotten extends never> = Forgotten;

/** Any record of a stored list, before a rule knows which family it belongs to. */
export type StoredRecord = Record<string, unknown>;
