/*
 * Turns one CREATE TABLE statement into the table's name and its columns. The name is read first,
 * the bracketed list behind it is split at its top-level commas, and each part is then read as a
 * column or dropped as a key or constraint.
 */
import type { DumpColumn } from "./dumpTable";
import { parseName, skipSpace, splitTopLevel } from "./sqlText";

const CREATE_TABLE = /^CREATE\s+(?:(?:GLOBAL|LOCAL)\s+)?(?:TEMP(?:ORARY)?\s+)?TABLE\b\s*(?:IF\s+NOT\s+EXISTS\b\s*)?/i;
const NOT_A_COLUMN = /^(?:PRIMARY|KEY|UNIQUE|CONSTRAINT|FOREIGN|INDEX|CHECK|FULLTEXT|SPATIAL|EXCLUDE|LIKE|PERIOD)$/i;
const QUOTE = /^["`[]/;
const QUOTED_TYPE = /^(?:\[([^\]]*)\]|"([^"]*)")/;
/** Numbered or calculated by the database. */
const FILLED_IN = /^AS\b|\bIDENTITY\b|\bGENERATED\s+ALWAYS\b/i;
/** As SQL Server has it: the first number, and the step to the next. */
const NUMBERED = /\bIDENTITY\b(?!\s*\()|\bIDENTITY\s*\(\s*(-?\d+)\s*,\s*(-?\d+)\s*\)/i;
const DECLARED_TYPE = /^[a-z_][\w ]*?(?:\s*\([^)]*\))?(?=[\s,]|$)/i;

/** Undefined for a statement that doesn't list a new table's columns. A column that is cut off is left out. */
export function parseCreate(
  statement: string,
  hasBackslashes: boolean,
): { name: string; columns: DumpColumn[]; isCutOff: boolean } | undefined {
  const start = CREATE_TABLE.exec(statement)?.[0].length;
  const named = start === undefined ? undefined : parseName(statement, start);
  if (!named) return undefined;
  const opening = skipSpace(statement, named.end);
  if (statement[opening] !== "(") return undefined;
  const { parts, end } = splitTopLevel(statement, opening + 1, hasBackslashes);
  const isCutOff = end === statement.length;
  // Without a closing bracket the list ends where the text does, and its last part may be half a
  // column.
  if (isCutOff) parts.pop();
  return { name: named.name, columns: parts.flatMap((part) => parseColumn(part.trim()) ?? []), isCutOff };
}

function parseColumn(part: string): DumpColumn | undefined {
  const named = parseName(part, 0);
  // A bare KEY begins an index, but a quoted one such as "key" names a column.
  if (!named || (!QUOTE.test(part) && NOT_A_COLUMN.test(named.name))) return undefined;
  // [decimal](10, 2) becomes decimal(10, 2), since DECLARED_TYPE must begin at a letter or an
  // underscore.
  const rest = part.slice(named.end).trim().replace(QUOTED_TYPE, "$1$2");
  return {
    name: named.name,
    declaredType: DECLARED_TYPE.exec(rest)?.[0],
    nullable: !/\b(?:NOT\s+NULL|PRIMARY\s+KEY)\b/i.test(rest),
    isFilledIn: FILLED_IN.test(rest),
    numbering: parseNumbering(rest),
  };
}

function parseNumbering(rest: string): DumpColumn["numbering"] {
  const found = NUMBERED.exec(rest);
  // IDENTITY(100,5) gives next 100 and step 5; a bare IDENTITY fills no groups and gives 1 and 1.
  return found ? { next: Number(found[1] ?? 1), step: Number(found[2] ?? 1) } : undefined;
}
