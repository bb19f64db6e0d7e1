/*
 * Offers the shown lines of an account for export or for paper. The table that goes to the export
 * hook is built from view.lines, so the chosen days limit the file as well. Texts and the page
 * whose rights count come from ACCOUNTS by party.
 */
import { Printer } from "lucide-react";
import { Button, useFeatureGuard } from "../../kit";
import { ExportButtons, useTableExport } from "../../printing";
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
  const exportTable = useTableExport(page);
  // A function, so the CSV is made from the lines only when it is called.
  const table = () => ({
    title: `${title} - ${name}`,
    filename: `${file}-${id}.csv`,
    csv: accountCsv(party, view.lines),
    isPlain: true,
  });
  return (
    <>
      <ExportButtons disabled={disabled} onExport={(format) => exportTable(format, table)} />
      <Button icon={Printer} disabled={disabled} onClick={() => may("print") && window.print()}>
        Print
      </Button>
    </>
  );
}
