/** What could not be read in a table, with the number of rows that it concerns, as lines among the source's warnings. */
export class DbfNotes {
  readonly #notes = new Map<string, { rows: Uint8Array; count: number; line: number; isStale: boolean }>();

  constructor(
    private readonly table: string,
    private readonly recordCount: number,
    private readonly warnings: string[],
  ) {}

  /** A row counts once for each message, however often the table is read. */
  add(message: string, record: number): void {
    let note = this.#notes.get(message);
    if (!note) {
      note = { rows: new Uint8Array(Math.ceil(this.recordCount / 8)), count: 0, line: -1, isStale: false };
      this.#notes.set(message, note);
    }
    const place = record >> 3;
    const bit = 1 << (record & 7);
    if ((note.rows[place] as number) & bit) return;
    note.rows[place] = (note.rows[place] as number) | bit;
    note.count++;
    note.isStale = true;
  }

  /** Brings the warnings up to date. Not done for each row, of which there are millions. */
  publish(): void {
    for (const [message, note] of this.#notes) {
      if (!note.isStale) continue;
      if (note.line < 0) note.line = this.warnings.length;
      this.warnings[note.line] = `${this.table}: ${message} (${note.count} rows)`;
      note.isStale = false;
    }
  }
}
