import type { CounterAnswer } from "./counterChannel";

/** One row of a table of operations: what is sent beside `op`, and what an accepted answer holds. */
export interface Operation {
  request: object;
  data: object;
}

/** The table itself. An interface that names its operations fits it. */
export type Operations<Table> = { [Op in keyof Table]: Operation };

/** What is sent for an operation; for any of the table's when none is named. */
export type OperationRequest<Table extends Operations<Table>, Op extends keyof Table = keyof Table> = {
  [Name in Op]: { op: Name } & Table[Name]["request"];
}[Op];

/** A method of the channel that serves a whole table of operations. */
export type OperationMethod<Table extends Operations<Table>> = <Op extends keyof Table>(
  request: OperationRequest<Table, Op>,
) => Promise<CounterAnswer<Table[Op]["data"]>>;

/** What a person can do to a prompt that the host opened: nothing was done then. */
export interface Cancelled {
  cancelled?: boolean;
}
