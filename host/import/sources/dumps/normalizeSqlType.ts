/*
 * Sorts a declared SQL type into one of the importer's column kinds by the first pattern that fits
 * it.
 */
import type { SourceColumn } from "../importSource";

/**
 * The order counts: TINYINT(1) meets the bit pattern before the int one, while TINYINT(4) goes on
 * to int.
 */
const TYPES: [pattern: RegExp, type: SourceColumn["type"]][] = [
  [/^(?:BOOL|BOOLEAN|BIT)\b|^TINYINT\s*\(\s*1\s*\)/, "bit"],
  [/^(?:INT|TINYINT|SMALLINT|MEDIUMINT|BIGINT|SERIAL|BIGSERIAL|INTEGER|SMALLSERIAL)\b/, "int"],
  [/^(?:DECIMAL|NUMERIC|DEC|FIXED|FLOAT|DOUBLE|REAL|MONEY|SMALLMONEY)\b/, "decimal"],
  [/^(?:DATE|TIME|DATETIME|DATETIME2|SMALLDATETIME|TIMESTAMP|YEAR)\b/, "datetime"],
  [/BLOB|BINARY|BYTEA|IMAGE/, "binary"],
];

export function normalizeSqlType(declared: string): SourceColumn["type"] {
  const type = declared.trim().toUpperCase();
  return TYPES.find(([pattern]) => pattern.test(type))?.[1] ?? "text";
}
