import type { ImportEntity, ImportIssue, ImportSummary, SentMapping } from "../../../../shared/import/importProtocol";

type Counts = Partial<Record<ImportEntity, number>>;

/** Counts what becomes of the rows, and groups what is wrong with them by table and reason. */
export class ImportTally {
  readonly imported: Counts = {};
  readonly skipped: Counts = {};
  readonly issues: ImportIssue[] = [];
  placeholders = 0;
  /** Records of earlier imports in which something was mended. */
  repaired = 0;
  readonly #groups = new Map<string, ImportIssue & { count: number }>();

  countImported(entity: ImportEntity, rows = 1): void {
    this.imported[entity] = (this.imported[entity] ?? 0) + rows;
  }

  countSkipped(entity: ImportEntity, rows = 1): void {
    this.skipped[entity] = (this.skipped[entity] ?? 0) + rows;
  }

  /** Rows that had been imported are left out after all. */
  takeBack(entity: ImportEntity, rows: number): void {
    if (rows === 0) return;
    this.countImported(entity, -rows);
    this.countSkipped(entity, rows);
  }

  /** A whole table is left out. */
  leaveOut({ sourceTable: table, targetEntity }: SentMapping, reason: string, rows?: number): void {
    if (rows !== undefined) this.countSkipped(targetEntity, rows);
    this.issues.push({ table, reason, ...(rows !== undefined && { count: rows }) });
  }

  /** The row is the first one with this problem, counted from 1. Others with the same fault can differ in their reason. */
  issue(table: string, reason: string, row?: number, fault = reason): void {
    const name = `${table}\n${fault}`;
    const known = this.#groups.get(name);
    if (known) {
      known.count += 1;
      return;
    }
    const issue = { table, ...(row !== undefined && { row }), reason, count: 1 };
    this.#groups.set(name, issue);
    this.issues.push(issue);
  }

  summary(): Omit<ImportSummary, "backupPath" | "warnings"> {
    return {
      imported: sum(this.imported),
      skipped: sum(this.skipped),
      issues: this.issues,
      byEntity: this.imported,
      skippedByEntity: this.skipped,
      ...(this.placeholders > 0 && { placeholders: this.placeholders }),
    };
  }
}

const sum = (counts: Counts) => Object.values(counts).reduce((total, count) => total + count, 0);
