import { memo } from "react";
import type { BackupData } from "../../../shared/backup/backupDocument";
import { classes } from "../../kit";
import { comparedRows } from "./comparedRows";

interface Props {
  current: BackupData;
  backup: BackupData;
}

/**
 * This shop and the backup side by side, low enough to leave the choice below in sight. Drawn once: it counts all records,
 * which takes a moment for each letter that is typed beside it.
 */
export const ComparisonTable = memo(function ComparisonTable({ current, backup }: Props) {
  return (
    <table className="w-full table-fixed">
      <thead>
        <tr className="border-b border-border text-left text-sm text-muted">
          <th scope="col" className="w-36 py-1 font-semibold">
            Details
          </th>
          <th scope="col" className="py-1 font-semibold">
            Current shop
          </th>
          <th scope="col" className="py-1 font-semibold">
            Backup
          </th>
        </tr>
      </thead>
      <tbody>
        {comparedRows(current, backup).map((row) => (
          <tr key={row.title} className="border-b border-line">
            <th scope="row" className="py-0.5 text-left font-normal text-muted">
              {row.title}
            </th>
            <td title={row.current} className="truncate py-0.5 pr-3">
              {row.current}
            </td>
            <td
              title={row.backup}
              className={classes("truncate py-0.5", row.current !== row.backup && "font-strong text-accent")}
            >
              {row.backup}
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  );
});
