import type { Attachment, ReportProgress } from "../sources/importSource";
import type { ImportMode } from "./validateSelection";

/** What an import is to do, and what it tells and asks while it works. */
export interface ImportOptions {
  /** The mappings that were chosen. */
  selected: readonly string[];
  mode: ImportMode;
  /** The branch of the old program. */
  shopId: string;
  applyShopProfile?: boolean;
  /** Which of several old programs the source is from, as people have said. */
  program?: number;
  clock: () => number;
  onProgress: ReportProgress;
  /** Stops the work by throwing. */
  checkCancelled: () => void;
  /** From then on the shop takes records over, and nobody calls the import off. */
  beginTakeOver: () => Promise<void>;
  endTakeOver: () => void;
}

/** Keeps the files of a cell, whatever becomes of its row. */
export type KeepAttachments = (table: string, row: number, column: string, files: readonly Attachment[]) => void;
