import type { Database, Statement } from "better-sqlite3";

export type AnyStatement = Statement<unknown[], unknown>;

/** A condition of a query, and the values for its question marks. */
export type Condition = [sql: string, ...values: (string | number)[]];

/** One condition that is met where all of these are; an empty text for none. */
export const allOf = (conditions: readonly Condition[]): Condition => [
  conditions.map(([sql]) => sql).join(" AND "),
  ...conditions.flatMap(([, ...values]) => values),
];

/** Prepares each text once. A cache of its own for each form of answer, since that form belongs to the statement. */
export function statementCache(
  connection: Database,
  form: (statement: AnyStatement) => AnyStatement = (statement) => statement,
): (sql: string) => AnyStatement {
  const prepared = new Map<string, AnyStatement>();
  return (sql) => {
    const known = prepared.get(sql);
    if (known) return known;
    const statement = form(connection.prepare<unknown[], unknown>(sql));
    prepared.set(sql, statement);
    return statement;
  };
}
