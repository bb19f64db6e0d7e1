import type { MovementRow, MovementsAsked, PageAsked } from "../../../shared/bridge/figureMethods";
import { type ExportFormat, saveTable } from "../../printing";
import { askFigures, requireFitsOnPaper } from "../../reports";
import { movementCsv } from "./movementCsv";

/** So many rows come at a time: the screen goes on meanwhile. */
const PIECE = 10_000;

/** Saves all movements that were asked for, as they are when this begins. Refuses with a sentence for the user. */
export async function exportMovements(
  asked: Omit<MovementsAsked, keyof PageAsked>,
  format: ExportFormat,
  withVariant: (row: MovementRow) => MovementRow,
): Promise<void> {
  const ask = (page: number, until?: number) =>
    askFigures("stockMovementFile", { ...asked, page, pageSize: PIECE, ...(until !== undefined && { until }) });
  const { count, rows } = await ask(1);
  if (format === "pdf") requireFitsOnPaper(count);
  const texts = [movementCsv(rows.map(withVariant))];
  for (let page = 2; page <= Math.ceil(count / PIECE); page += 1) {
    const piece = await ask(page, rows[0]?.date);
    texts.push(movementCsv(piece.rows.map(withVariant), { isContinued: true }));
  }
  await saveTable(format, "Stock Movement", {
    title: "Stock Movement",
    filename: "stock-movement.csv",
    csv: texts.join("\n"),
    isPlain: true,
  });
}
