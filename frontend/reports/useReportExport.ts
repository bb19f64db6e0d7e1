import type { FileAsked } from "../../shared/bridge/figureMethods";
import { showFailure } from "../core/showFailure";
import { showToast } from "../core/showToast";
import { useFeatureGuard } from "../kit";
import type { ExportFormat } from "../printing";
import { exportReport } from "./figures/exportReport";

export type ReportExport = (asked: FileAsked, format: ExportFormat) => Promise<void>;

/** Saves a table of the reports as a file, and says how that went. `isBlocked`: its records are out of date. */
export function useReportExport(isBlocked = false): ReportExport {
  const may = useFeatureGuard("Reports");
  return async (asked, format) => {
    if (!may("export")) return;
    if (isBlocked) return showToast.error("Refresh or recover shared shop records before exporting reports.");
    try {
      await exportReport(asked, format);
      // A PDF is saved where its own dialog says.
      if (format === "csv") showToast.success(`${asked.name} exported`);
    } catch (failure) {
      showFailure(failure, "Report could not be exported.");
    }
  };
}
