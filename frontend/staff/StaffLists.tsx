/*
 * Draws the page for the whole staff: notices and headline figures on top, and below them one tab
 * of lists. Which tab is open lives in view, so a chosen tab goes out through view.choose and
 * comes back as view.tab, which picks the content. The records come in through staff, and forms
 * are asked for through open. The button for a new employee is disabled whenever
 * staff.officeClosed is anything but undefined.
 */
import { BookOpen, CalendarDays, ChartColumn, HandCoins, UserPlus, Users, Wallet } from "lucide-react";
import type { Employee } from "../../shared/records/staff";
import { Button, Page, Tabs } from "../kit";
import { AttendanceTab } from "./attendance/AttendanceTab";
import { AdvanceList } from "./lists/AdvanceList";
import { EmployeeList } from "./lists/EmployeeList";
import { SalaryList } from "./lists/SalaryList";
import { StaffFigures } from "./lists/StaffFigures";
import { StaffLedger } from "./lists/StaffLedger";
import { StaffReports } from "./reports/StaffReports";
import type { StaffDialog } from "./StaffDialogs";
import { StaffNotices } from "./StaffNotices";
import type { Staff } from "./useStaff";
import type { StaffView } from "./useStaffView";

/**
 * as const keeps each id a literal type, so that onChange hands on one of these ids and not just a
 * string.
 */
const TABS = [
  { id: "employees", label: "Employees", icon: Users },
  { id: "salary", label: "Salary Payments", icon: Wallet },
  { id: "advances", label: "Advance Salary", icon: HandCoins },
  { id: "attendance", label: "Attendance", icon: CalendarDays },
  { id: "ledger", label: "Ledger", icon: BookOpen },
  { id: "reports", label: "Reports", icon: ChartColumn },
] as const;

interface Props {
  staff: Staff;
  view: StaffView;
  // These stay the same: the rows are drawn anew only when they say something else.
  open(dialog: StaffDialog): void;
  onShow(employee: Employee): void;
}

/** All the staff together, tab by tab. */
export function StaffLists({ staff, view, open, onShow }: Props) {
  // Functions and not elements, so that only the open tab's content is created at a drawing. The
  // keys answer to the ids in TABS: a new tab needs an entry under its own id, or the lookup below
  // finds nothing to call.
  const contents = {
    employees: () => <EmployeeList staff={staff} view={view} open={open} onShow={onShow} />,
    salary: () => <SalaryList staff={staff} view={view} open={open} />,
    advances: () => <AdvanceList staff={staff} view={view} open={open} />,
    attendance: () => <AttendanceTab staff={staff} view={view} />,
    ledger: () => <StaffLedger staff={staff} view={view} />,
    // The reports take the month chosen on the attendance tab, so a change there shows here too.
    reports: () => <StaffReports staff={staff} month={view.attendanceMonth} />,
  };
  return (
    <Page
      title="Employee Management"
      subtitle="Staff, salaries, advances & attendance"
      actions={
        <Button
          variant="main"
          icon={UserPlus}
          disabled={staff.officeClosed !== undefined}
          onClick={() => open({ form: "employee" })}
        >
          Add Employee
        </Button>
      }
    >
      <StaffNotices staff={staff} />
      <StaffFigures staff={staff} />
      <div className="list-room">
        <Tabs fill label="Employee sections" tabs={TABS} value={view.tab} onChange={(tab) => view.choose({ tab })}>
          {contents[view.tab]()}
        </Tabs>
      </div>
    </Page>
  );
}
