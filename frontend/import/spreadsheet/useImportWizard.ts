import { useEffect, useRef, useState } from "react";
import { gridToSheet, type ImportSheet } from "../../../shared/import/importSheet";
import { assignColumn, type ColumnMapping } from "../../../shared/import/matchColumns";
import { type ImportModule, matchSheet } from "../../../shared/import/modules";
import { desktopMessage } from "../../core/desktopMessage";
import { getBusinessTypeId } from "../../core/settings";
import { type AllDataKey, readAllDataFile } from "../allData/readAllDataFile";
import { readSpreadsheet } from "./reading/readSpreadsheet";

export type Step = 1 | 2 | 3 | 4;

/** What the chosen file holds: sheets, or the keys of a whole backup. */
interface FileContent {
  name: string;
  sheets: readonly ImportSheet[];
  keys: readonly AllDataKey[];
  /** When the backup was made, whose keys these are, and of which shared shop it is. */
  exportedAt?: string;
  shopId?: string;
}

const NO_FILE: FileContent = { name: "", sheets: [], keys: [] };
const NO_SHEET: ImportSheet = { name: "", headers: [], rows: [], rowNumbers: [] };

/** The way of a spreadsheet from the choice of what it holds to its rows and columns. */
export function useImportWizard() {
  const [step, setStep] = useState<Step>(1);
  const [module, setModule] = useState<ImportModule>("Products");
  const [isAllData, setAllData] = useState(false);
  /** Dropped where backups are read; it waits until somebody has said what it holds. */
  const [pending, setPending] = useState<File>();
  const [file, setFile] = useState(NO_FILE);
  const [sheet, setSheet] = useState(NO_SHEET);
  const [mapping, setMapping] = useState<ColumnMapping>({});
  const [isReading, setReading] = useState(false);
  const [error, setError] = useState("");

  const reading = useRef(new AbortController());
  useEffect(() => () => reading.current.abort(), []);
  /** Only the file that was chosen last counts, however long the one before takes. */
  const stopReading = () => {
    reading.current.abort();
    reading.current = new AbortController();
    setReading(false);
    setError("");
    return reading.current.signal;
  };

  const applySheet = (next: ImportSheet) => {
    setSheet(next);
    setMapping(matchSheet(next, module, getBusinessTypeId()));
  };

  const take = async (chosen: File) => {
    const signal = stopReading();
    setReading(true);
    try {
      const content: FileContent = isAllData
        ? { name: chosen.name, sheets: [], ...(await readAllDataFile(chosen, signal)) }
        : { name: chosen.name, sheets: await readSpreadsheet(chosen, signal), keys: [] };
      signal.throwIfAborted();
      setFile(content);
      if (content.sheets[0]) applySheet(content.sheets[0]);
      setStep(3);
    } catch (failure) {
      if (!signal.aborted) setError(desktopMessage(failure, "This file could not be read."));
    }
    if (!signal.aborted) setReading(false);
  };

  return {
    step,
    module,
    isAllData,
    pending,
    file,
    sheet,
    mapping,
    isReading,
    error,
    take,
    goTo(next: Step) {
      stopReading();
      setStep(next);
      if (next !== 2 || !pending) return;
      setPending(undefined);
      void take(pending);
    },
    chooseModule(next: ImportModule) {
      setModule(next);
      setAllData(false);
    },
    chooseAllData: () => setAllData(true),
    /** Takes a file over from the import of backups. */
    handOver(spreadsheet: File) {
      stopReading();
      setPending(spreadsheet);
      setAllData(false);
      setStep(1);
    },
    selectSheet(name: string) {
      const next = file.sheets.find((each) => each.name === name);
      if (next) applySheet(next);
    },
    selectHeaderRow(row: number) {
      if (!sheet.grid) return;
      const next = { ...sheet, ...gridToSheet(sheet.name, sheet.grid, row) };
      setFile({ ...file, sheets: file.sheets.map((each) => (each === sheet ? next : each)) });
      applySheet(next);
    },
    assign: (field: string, column: string) => setMapping(assignColumn(mapping, field, column)),
    reset() {
      stopReading();
      setStep(1);
      setAllData(false);
      setFile(NO_FILE);
      setSheet(NO_SHEET);
      setMapping({});
    },
  };
}

export type ImportWizard = ReturnType<typeof useImportWizard>;
