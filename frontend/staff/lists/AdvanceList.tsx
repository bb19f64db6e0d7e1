/*
 * Shows the salary advances with a search by employee name, two totals and buttons for giving,
 * editing and deleting an advance. A record holds just the employee's id, so a map from id to
 * employee supplies the names for the cells, the button labels and the search. The search text
 * lives in the view that is passed in, and typing sends it back there. Nothing is changed here:
 * the buttons hand a description of a dialog to `open`.
 */
import { HandCoins } from "lucide-react";
import { useMemo } from "react";
import type { AdvanceRecord } from "../../../shared/records/staff";
import { currency } from "../../../shared/staff/staffText";
import { sumOf } from "../../../shared/staff/sumOf";
import { foundOrWithin } from "../../core/text/recordSearcher";
import { matchesRecordSearch } from "../../core/text/searchMatching";
import { Button, type Column, DataTable, EmptyState, FilterBar, RowButtons, SearchField } from "../../kit";
import type { StaffDialog } from "../StaffDialogs";
import type { Staff } from "../useStaff";
import type { StaffView } from "../useStaffView";
import { advanceColumns } from "./advanceColumns";
import { EmployeeName } from "./EmployeeName";
import { advanceDue } from "./StaffFigures";

interface Props {
  staff: Staff;
  view: StaffView;
  open(dialog: StaffDialog): void;
}

/** Who got money ahead of the salary. */
export function AdvanceList({ staff: { employees, advanceRecords }, view, open }: Props) {
  // Kept until the employees change, because the columns depend on it and would otherwise be made
  // anew at each drawing.
  const known = useMemo(() => new Map(employees.map((employee) => [employee.id, employee])), [employees]);
  const columns = useMemo((): Column<AdvanceRecord>[] => {
    // One employee can have several advances, so the amount goes with the name to tell them apart
    // in the button labels and the deletion dialog. An employee who is gone leaves a dash before
    // the amount.
    const nameOf = ({ employeeId, amount }: AdvanceRecord) =>
      `${known.get(employeeId)?.name ?? "—"}, ${currency(amount)}`;
    return [
      {
        key: "employee",
        title: "Employee",
        cell: ({ employeeId }) => <EmployeeName employee={known.get(employeeId)} />,
      },
      ...advanceColumns("Advance Date"),
      {
        key: "actions",
        title: "Actions",
        width: "4.75rem",
        right: true,
        cell: (advance) => (
          <RowButtons
            name={nameOf(advance)}
            onEdit={() => open({ form: "advance", record: advance })}
            onDelete={() => open({ form: "deletion", of: "Advance", id: advance.id, name: nameOf(advance) })}
          />
        ),
      },
    ];
  }, [known, open]);
  // The search narrows only the rows. Both totals below are taken from `advanceRecords`, so they
  // stay the same while somebody types.
  const listed = foundOrWithin(
    (text) => advanceRecords.filter(({ employeeId }) => matchesRecordSearch(text, known.get(employeeId)?.name)),
    view.search,
  );
  // The empty state is passed on only when there are no advances at all; when a search merely
  // finds none, the table gets `false` for it.
  return (
    <>
      <FilterBar>
        <SearchField
          label="Search employee..."
          shortcut="F1"
          value={view.search}
          onChange={(search) => view.choose({ search })}
        />
        <p className="px-1">
          {`Total Given: ${currency(sumOf(advanceRecords.map(({ amount }) => amount)))}`}
          <span className="text-muted"> · </span>
          {`Remaining: ${currency(advanceDue(advanceRecords))}`}
        </p>
        <Button variant="main" icon={HandCoins} onClick={() => open({ form: "advance" })}>
          Give Advance
        </Button>
      </FilterBar>
      <DataTable
        label="Salary advances"
        columns={columns}
        rows={listed}
        rowKey={({ id }) => id}
        empty={advanceRecords.length === 0 && <EmptyState icon={HandCoins} title="No advance records" />}
      />
    </>
  );
}
