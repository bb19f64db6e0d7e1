import type { FigureAnswer, FigureAsked, FigureName, FileAsked, FilePiece } from "../../../shared/bridge/figureMethods";
import "../../core/bridge";
import { sharedRows } from "../../core/store/storeClient";

/** A shop in the browser preview is small: the page works its figures out itself. */
async function previewShop() {
  const { shopAtHand } = await import("../../../shared/reports/shopAtHand");
  return shopAtHand(sharedRows as Parameters<typeof shopAtHand>[0], Date.now());
}

export async function askFigures<Name extends FigureName>(
  name: Name,
  asked: FigureAsked<Name>,
): Promise<FigureAnswer<Name>> {
  if (window.posDesktop?.figures) return window.posDesktop.figures(name, asked);
  const { answerFigures } = await import("../../../shared/reports/answerFigures");
  return answerFigures(await previewShop(), name, asked);
}

/** A table for a file, some rows at a time: the screen goes on meanwhile. */
export async function* reportPieces(asked: FileAsked): AsyncGenerator<FilePiece> {
  const reportFile = window.posDesktop?.reportFile;
  if (!reportFile) {
    const { wholeTable } = await import("../../../shared/reports/answerFigures");
    yield wholeTable(await previewShop(), asked);
    return;
  }
  for (let piece = await reportFile(asked); ; piece = await reportFile({ next: piece.next })) {
    yield piece;
    if (!piece.next) return;
  }
}
