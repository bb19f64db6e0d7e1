import { Printer } from "lucide-react";
import { Button, useFeatureGuard } from "../../kit";
import { ExportButtons, type ExportFormat, exportCsvPdf, saveFile } from "../../printing";
import { ACCOUNTS } from "./accountParties";
import { accountCsv } from "./accountView";
import type { Account } from "./useAccount";

interface Props {
  account: Account;
  /** Whose it is. */
  name: string;
  disabled?: boolean;
}

/** Takes the shown lines out of the program: as a file, or on paper. */
export function AccountActions({ account: { party, id, view }, name, disabled }: Props) {
  const { page, title, file } = ACCOUNTS[party];
  const may = useFeatureGuard(page);
  const exportLines = async (format: ExportFormat) => {
    if (!may("export")) return;
    const csv = accountCsv(party, view.lines);
    if (format === "pdf") await exportCsvPdf(csv, `${title} - ${name}`, page);
    else saveFile(`${file}-${id}.csv`, new Blob([csv], { type: "text/csv;charset=utf-8" }));
  };
  return (
    <>
      <ExportButtons disabled={disabled} onExport={exportLines} />
      <Button icon={Printer} disabled={disabled} onClick={() => may("print") && window.print()}>
        Print
      </Button>
    </>
  );
}
