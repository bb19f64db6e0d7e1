/*
 * Gathers what belongs to one employee on a page: a card on top, tabs below it, and buttons for
 * forms and printing. The employee's own records are filtered out of the lists in staff at each
 * drawing, and the ledger, the advance still due and the day counts are derived from them, so none
 * of these is stored. The card, the tabs and the printouts share the derived values and therefore
 * agree. Forms are asked for through open, while marks go to staff by way of useCycle.
 */
import {
  Banknote,
  BookOpen,
  CalendarDays,
  FileText,
  HandCoins,
  Pencil,
  Printer,
  ReceiptText,
  Trash2,
  User,
  Wallet,
} from "lucide-react";
import { useState } from "react";
import type { Employee } from "../../../shared/records/staff";
import { countMarks, datesOf, marksByEmployee } from "../../../shared/staff/attendance";
import { employeeLedger } from "../../../shared/staff/staffLedger";
import { sumOf } from "../../../shared/staff/sumOf";
import { Button, Page, Tabs } from "../../kit";
import { useCycle } from "../attendance/useCycle";
import { currentMonth } from "../forms/MonthFields";
import { LedgerTable } from "../lists/LedgerTable";
import type { StaffDialog } from "../StaffDialogs";
import { StaffNotices } from "../StaffNotices";
import type { Staff } from "../useStaff";
import { AdvanceHistory } from "./AdvanceHistory";
import { AttendanceCalendar } from "./AttendanceCalendar";
import { EmployeeDocuments } from "./EmployeeDocuments";
import { EmployeeProfile } from "./EmployeeProfile";
import { ProfileCard } from "./ProfileCard";
import { SalaryHistory } from "./SalaryHistory";
import { TabHeading } from "./TabHeading";
import { usePrintouts } from "./usePrintouts";

const TABS = [
  { id: "profile", label: "Profile", icon: User },
  { id: "salary", label: "Salary", icon: Wallet },
  { id: "advances", label: "Advances", icon: HandCoins },
  { id: "ledger", label: "Ledger", icon: BookOpen },
  { id: "attendance", label: "Attendance", icon: CalendarDays },
  { id: "documents", label: "Documents", icon: FileText },
] as const;

interface Props {
  emp: Employee;
  staff: Staff;
  open(dialog: StaffDialog): void;
  onBack(): void;
}

/** All that the shop knows of one employee. */
export function EmployeeDetail({ emp, staff, open, onBack }: Props) {
  // Tab and month are this page's own state: what was chosen in the lists for all the staff stays
  // as it is.
  const [tab, setTab] = useState<(typeof TABS)[number]["id"]>("profile");
  const [month, setMonth] = useState(currentMonth);
  // Called here and not in the tab's content, so that its memory of quick presses outlives a
  // change of tab.
  const cycleAtt = useCycle(staff);
  // A record's employeeId holds the employee's id. The field emp.employeeId is something else: in
  // the tests it is EMP-Ali where the id is Ali.
  const isOwn = ({ employeeId }: { employeeId: string }) => employeeId === emp.id;
  const salaries = staff.salaryRecords.filter(isOwn);
  const advances = staff.advanceRecords.filter(isOwn);
  const ledger = employeeLedger(salaries, advances);
  // Each advance counts with what is left of it: 900 with 400 repaid and 5,000 with 500 repaid
  // make 500 + 4,500 = 5,000.
  const remainingAdvance = sumOf(advances.map(({ amount, repaid }) => amount - repaid));
  // There is no entry for somebody without records; the empty map then stands for days without
  // marks.
  const marks = marksByEmployee(staff.attendanceRecords.filter(isOwn)).get(emp.id) ?? new Map();
  const dates = datesOf(month);
  // Follows the month chosen in the calendar, and with it goes the figure of days present on the
  // card, even while another tab is open.
  const counts = countMarks(dates, marks);
  const { printSalarySlip, printLedger } = usePrintouts(emp, salaries, ledger);
  const onProcessSalary = () => open({ form: "salary", preEmployeeId: emp.id });
  const onAddAdvance = () => open({ form: "advance", preEmployeeId: emp.id });

  // One function for each id in TABS, of which only the chosen tab's runs.
  const contents = {
    profile: () => <EmployeeProfile emp={emp} />,
    salary: () => <SalaryHistory salaries={salaries} onPay={onProcessSalary} />,
    advances: () => <AdvanceHistory advances={advances} remaining={remainingAdvance} onGive={onAddAdvance} />,
    ledger: () => (
      <>
        <TabHeading title="Financial Ledger">
          <Button icon={Printer} onClick={printLedger}>
            Print Ledger
          </Button>
        </TabHeading>
        <LedgerTable lines={ledger} none="No ledger entries yet" />
      </>
    ),
    attendance: () => (
      <AttendanceCalendar
        month={month}
        onChoose={setMonth}
        dates={dates}
        marks={marks}
        counts={counts}
        onMark={(date) => void cycleAtt(emp.id, date, marks.get(date))}
      />
    ),
    documents: () => <EmployeeDocuments emp={emp} />,
  };
  return (
    <Page
      title="Employee Details"
      back={{ label: "Back to List", onClick: onBack, autoFocus: true }}
      actions={
        <>
          <Button variant="main" icon={Banknote} onClick={onProcessSalary}>
            Pay Salary
          </Button>
          <Button icon={HandCoins} onClick={onAddAdvance}>
            Advance
          </Button>
          <Button icon={ReceiptText} onClick={printSalarySlip}>
            Salary Slip
          </Button>
          <Button icon={BookOpen} onClick={printLedger}>
            Ledger
          </Button>
          <Button icon={Pencil} onClick={() => open({ form: "employee", record: emp })}>
            Edit
          </Button>
          <Button icon={Trash2} onClick={() => open({ form: "deletion", of: "Employee", id: emp.id, name: emp.name })}>
            Delete
          </Button>
        </>
      }
    >
      <StaffNotices staff={staff} />
      <ProfileCard emp={emp} advanceDue={remainingAdvance} daysPresent={counts.present} />
      <div className="list-room">
        <Tabs fill label="Employee sections" tabs={TABS} value={tab} onChange={(id) => setTab(id)}>
          {contents[tab]()}
        </Tabs>
      </div>
    </Page>
  );
}
