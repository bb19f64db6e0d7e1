import type { ImportSheet } from "../../../../shared/import/importSheet";

/** A page takes so many cells over within the blink of an eye. */
const CELLS = 20_000;

/** Large tables in pieces, so that the page that gets them goes on answering. */
export function* sheetPieces(sheets: readonly ImportSheet[]): Generator<ImportSheet> {
  for (const sheet of sheets) {
    const { headers, rows, rowNumbers, grid } = sheet;
    const size = Math.ceil(CELLS / headers.length);
    for (let start = 0; start < Math.max(1, rows.length, grid?.length ?? 0); start += size) {
      const part = <Row>(list: readonly Row[]) => list.slice(start, start + size);
      yield { ...sheet, rows: part(rows), rowNumbers: part(rowNumbers), ...(grid && { grid: part(grid) }) };
    }
  }
}

/** Puts the next piece to those before it. The sheets of a file have different names. */
export function addPiece(sheets: ImportSheet[], piece: ImportSheet): void {
  const last = sheets.at(-1);
  if (last?.name !== piece.name) {
    sheets.push(piece);
    return;
  }
  last.rows.push(...piece.rows);
  last.rowNumbers.push(...piece.rowNumbers);
  if (last.grid && piece.grid) last.grid.push(...piece.grid);
}
