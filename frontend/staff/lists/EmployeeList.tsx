/*
 * Lists the employees that fit a search and a status, and opens one when its row is pressed. The
 * search runs first and the status then narrows what it found; both choices live in the view that
 * is passed in. The columns are built outside the component from the two callbacks that the row
 * buttons need. A handler around the table sees each click before the table does and holds back
 * those that land beside the buttons.
 */
import { Eye, UserCheck } from "lucide-react";
import { type MouseEvent, useMemo } from "react";
import type { Employee } from "../../../shared/records/staff";
import { fmtDate } from "../../../shared/staff/staffText";
import { foundOrWithin } from "../../core/text/recordSearcher";
import { matchesRecordSearch } from "../../core/text/searchMatching";
import {
  type Column,
  DataTable,
  DottedTexts,
  EmptyState,
  FilterBar,
  IconButton,
  LongText,
  RowButtons,
  SearchField,
  Segments,
  TwoLines,
} from "../../kit";
import type { StaffDialog } from "../StaffDialogs";
import type { Staff } from "../useStaff";
import type { StaffView } from "../useStaffView";
import { Avatar } from "./Avatar";
import { amountColumn } from "./amountColumn";
import { EmployeeStatus } from "./EmployeeStatus";

/**
 * Apart from "all", these values are compared with an employee's `status` as they stand, so they
 * must be spelled as in the records.
 */
const STATUSES = [
  { value: "all", text: "All" },
  { value: "active", text: "Active" },
  { value: "inactive", text: "Inactive" },
] as const;

interface Actions {
  // These stay the same: the rows are drawn anew only when they say something else.
  open(dialog: StaffDialog): void;
  onShow(employee: Employee): void;
}

/** Everybody who works in the shop, or has worked there. */
export function EmployeeList({ staff, view, open, onShow }: Actions & { staff: Staff; view: StaffView }) {
  // `columnsWith` makes new cell functions at each call, so its result is kept until a callback
  // changes. A caller that passes a new function at each drawing would undo this.
  const columns = useMemo(() => columnsWith({ open, onShow }), [open, onShow]);
  const { search, status } = view;
  // While the staff are still loading, an empty list proves nothing, so the note about adding
  // employees waits. A search without a match on a filled list doesn't count as new either, and
  // shows the title without the note.
  const isNew = !staff.loading && staff.employees.length === 0;
  const found = foundOrWithin((text) => staff.employees.filter((employee) => fits(employee, text)), search);
  return (
    <>
      <FilterBar>
        <SearchField
          label="Search by name, ID, CNIC, phone..."
          shortcut="F1"
          value={search}
          onChange={(text) => view.choose({ search: text })}
        />
        <Segments
          label="Status"
          choices={STATUSES}
          value={status}
          onChange={(chosen) => view.choose({ status: chosen })}
        />
      </FilterBar>
      <div className="list-room employee-list" onClickCapture={missBesideButtons}>
        <DataTable
          label="Employees"
          columns={columns}
          rows={status === "all" ? found : found.filter((employee) => employee.status === status)}
          rowKey={({ id }) => id}
          onOpen={onShow}
          empty={
            <EmptyState
              icon={UserCheck}
              title="No employees found"
              note={
                isNew && !staff.officeClosed
                  ? "Press Add Employee for everybody who works in the shop. Accounts to sign in with are made in Settings → User Management."
                  : undefined
              }
            />
          }
        />
      </div>
    </>
  );
}

/** A press on the status, or just beside a row's buttons, doesn't open the employee. */
function missBesideButtons(event: MouseEvent): void {
  // This is the innermost element under the pointer, which can be a part of an icon. That is why
  // the next line looks outwards with `closest` for the cell and the button.
  const pressed = event.target as Element;
  // The selector matches the last two cells of a row. As the handler runs in the capture phase on
  // the element around the table, stopping the event here keeps it from reaching the row at all. A
  // press on a button has to go through, or the button itself would get no click.
  if (pressed.closest("td:nth-last-child(-n + 2)") && !pressed.closest("button")) event.stopPropagation();
}

/**
 * `employeeId` is the one shown below the name, not the `id` that keys the rows. Designation and
 * department are searched too, beyond what the field's label names.
 */
const fits = (employee: Employee, search: string) =>
  matchesRecordSearch(
    search,
    employee.name,
    employee.employeeId,
    employee.designation,
    employee.cnic,
    employee.phone,
    employee.department,
  );

/**
 * Status and actions must stay the last two columns, since `missBesideButtons` counts the cells
 * from the end of the row.
 */
const columnsWith = ({ open, onShow }: Actions): Column<Employee>[] => [
  {
    key: "employee",
    title: "Employee",
    cell: (employee) => (
      <div className="flex items-center gap-2.5" title={employee.name}>
        <Avatar employee={employee} />
        <TwoLines main={employee.name} sub={<DottedTexts texts={[employee.employeeId, employee.designation]} />} />
      </div>
    ),
  },
  { key: "cnic", title: "CNIC", width: "9.5rem", cell: ({ cnic }) => <LongText>{cnic || "—"}</LongText> },
  { key: "phone", title: "Mobile", width: "7.5rem", cell: ({ phone }) => phone },
  { key: "joined", title: "Joining Date", width: "7rem", cell: ({ joinDate }) => fmtDate(joinDate) },
  amountColumn("Salary", "8rem", ({ baseSalary }) => baseSalary),
  {
    key: "status",
    title: "Status",
    width: "6rem",
    cell: ({ status }) => <EmployeeStatus status={status} />,
  },
  {
    key: "actions",
    title: "Actions",
    width: "7rem",
    right: true,
    // View Details calls the same `onShow` as a press on the row, while editing and deleting go
    // through `open`. Editing passes the whole record, deleting just the id and a name to show.
    cell: (employee) => (
      <>
        <IconButton
          icon={Eye}
          id={`view-${employee.id}`}
          title="View Details"
          label={`View Details of ${employee.name}`}
          onClick={() => onShow(employee)}
        />
        <RowButtons
          name={employee.name}
          onEdit={() => open({ form: "employee", record: employee })}
          onDelete={() => open({ form: "deletion", of: "Employee", id: employee.id, name: employee.name })}
        />
      </>
    ),
  },
];
