/*
 * Gives the screens below the provider the shop's staff lists (employees, salaries, advances and
 * attendance) and the operations that change them. The provider loads the stored lists, narrows
 * them where the shop server keeps the records, and builds the operations over the rows that are
 * left. An operation passes a ready check, then hands its request to `perform` together with a
 * shared event such as `recordEmployee`. Nothing here edits the lists directly; a change shows
 * once the stored lists are read again. Failed work comes back as false, not as a rejection.
 */
import { createContext, type ReactNode, useMemo } from "react";
import {
  markAttendance,
  recordAdvance,
  recordEmployee,
  recordSalary,
  type StaffList,
  type StaffRequest,
} from "../../../shared/events/staff";
import { momentId } from "../../../shared/ids";
import type { AttendanceStatus } from "../../../shared/records/staff";
import type { StoredLists } from "../../../shared/records/stored";
import { useAuth } from "../auth";
import { type PerformEvent, useShop } from "../shopServer/useShop";
import { showFailure } from "../showFailure";
import { showToast } from "../showToast";
import { type ListsUnder, useProvided, useStoredLists } from "./provider";

/**
 * The names become the fields that screens read, the values are the storage keys. `as const` keeps
 * the literal keys, from which `ListsUnder` derives the row type of each list.
 */
const KEYS = {
  employees: "pos_employees",
  salaryRecords: "pos_salary_records",
  advanceRecords: "pos_advance_records",
  attendanceRecords: "pos_attendance_records",
} as const;

type StaffLists = ListsUnder<typeof KEYS>;

/**
 * The state of one render. Operations close over it, so they judge by the rows that were shown
 * then.
 */
interface Context {
  lists: StaffLists;
  ready: boolean;
  perform: PerformEvent;
  isShared: boolean;
}

function staffOperations({ lists, ready, perform, isShared }: Context) {
  // Every operation runs through here, which makes false the common answer for three cases: not
  // loaded, nothing stored, and an error. The first and the last are reported here; a plain false
  // from `work` is passed on without a message.
  async function answered(work: () => Promise<boolean>): Promise<boolean> {
    // Before loading ends the lists are empty, so a lookup would miss rows that do exist and the
    // change would end in a silent false.
    if (!ready) {
      showToast.error("Employee records are not ready yet. Wait for loading to finish and try again.");
      return false;
    }
    try {
      // The `await` keeps a rejection inside the `try`. Returning the promise directly would let
      // it escape to the screen without a message.
      const isStored = await work();
      if (isStored && isShared) showToast.success("Shared office record saved.");
      return isStored;
    } catch (error) {
      showFailure(error, isShared ? "Office change needs recovery." : "Employee records could not be saved.");
      return false;
    }
  }

  /**
   * A new record brings its id from the form that it is entered on, so that it is stored once however often it is sent. A
   * change that was interrupted calls `later` once it is recovered.
   */
  function recordsOf<List extends StaffList>(
    rows: readonly StoredLists[List][],
    store: (request: StaffRequest<List>, later?: () => void) => Promise<boolean>,
  ) {
    type Fields = StaffRequest<List>["fields"];
    // Update and removal share this path; `fields` of null means removal.
    const change = (id: string, fields: Fields, later?: () => void) => {
      // The row is taken from the shown lists and travels with the request, so the event knows
      // which state the user was looking at.
      const shown = rows.find((row) => row.id === id);
      // A row that isn't shown is never sent to the store: the `&&` ends in false first.
      return answered(async () => shown !== undefined && store({ id, fields, shown }, later));
    };
    return {
      add: (id: string, fields: NonNullable<Fields>, later?: () => void) =>
        answered(() => store({ id, fields }, later)),
      update: (id: string, changes: NonNullable<Fields>, later?: () => void) => change(id, changes, later),
      remove: (id: string, later?: () => void) => change(id, null, later),
    };
  }
  // Each line ties one list to the event that writes it. Spreading the arguments passes `later` on
  // behind the request when it is given.
  const employees = recordsOf<"pos_employees">(lists.employees, (...asked) => perform(recordEmployee, ...asked));
  const salaries = recordsOf<"pos_salary_records">(lists.salaryRecords, (...asked) => perform(recordSalary, ...asked));
  const advances = recordsOf<"pos_advance_records">(lists.advanceRecords, (...asked) =>
    perform(recordAdvance, ...asked),
  );

  // A status of null takes the mark away. A mark is looked up by employee and date, not by its id,
  // because the caller knows only those two.
  const mark = (employeeId: string, date: string, status: AttendanceStatus | null) => {
    const isShown = lists.attendanceRecords.some((known) => known.employeeId === employeeId && known.date === date);
    // No form supplies an id here, so each call makes one from the current time.
    const request = { id: momentId("att-", Date.now()), employeeId, date, status, isShown };
    return answered(() => perform(markAttendance, request));
  };

  return {
    /** The employee gets the next free code. */
    addEmployee: employees.add,
    updateEmployee: employees.update,
    deleteEmployee: employees.remove,
    addSalaryRecord: salaries.add,
    updateSalaryRecord: salaries.update,
    deleteSalaryRecord: salaries.remove,
    addAdvanceRecord: advances.add,
    updateAdvanceRecord: advances.update,
    deleteAdvanceRecord: advances.remove,
    setAttendance: (employeeId: string, date: string, status: AttendanceStatus) => mark(employeeId, date, status),
    removeAttendance: (employeeId: string, date: string) => mark(employeeId, date, null),
  };
}

/** Every operation answers whether the change was stored; if not, the user has been told why. */
export type Employees = StaffLists &
  ReturnType<typeof staffOperations> & {
    loading: boolean;
    /** How the link to the shop server stands; null where this PC keeps the staff records. */
    officePanel: ReactNode;
    /** Why whoever is signed in can change none of them. */
    officeClosed: string | undefined;
  };

/**
 * Null stands for being outside the provider, which lets `useEmployees` fail with a clear sentence
 * instead of handing out empty lists.
 */
const EmployeesContext = createContext<Employees | null>(null);

export const useEmployees = (): Employees =>
  useProvided(EmployeesContext, "useEmployees must be used within EmployeesProvider");

/** Of the shop server's records only the administrator sees any; those made here before are not shown. */
function shownInOffice(lists: StaffLists, isAdmin: boolean): StaffLists {
  // The test is for undefined, not for a falsy value, so a row at revision 0 would still count as
  // the server's. For anyone but the administrator each list comes out empty.
  const mirrored = <Row extends { serverOfficeRevision?: number }>(rows: readonly Row[]) =>
    rows.filter((row) => isAdmin && row.serverOfficeRevision !== undefined);
  return {
    employees: mirrored(lists.employees),
    salaryRecords: mirrored(lists.salaryRecords),
    advanceRecords: mirrored(lists.advanceRecords),
    attendanceRecords: mirrored(lists.attendanceRecords),
  };
}

export function EmployeesProvider({ children }: { children: ReactNode }) {
  const { isShared, user } = useAuth();
  const { perform, panel, closed } = useShop("office");
  const isAdmin = user?.role === "admin";
  const { lists: stored, loading, ready } = useStoredLists(KEYS, "Employee records could not be loaded.");
  // Without sharing, the stored lists pass through as the same object. The memo matters with
  // sharing, where filtering makes new arrays that would otherwise rebuild the operations at each
  // render.
  const lists = useMemo(() => (isShared ? shownInOffice(stored, isAdmin) : stored), [isShared, isAdmin, stored]);
  // `lists` has to be a dependency: operations kept from an earlier render would not find a row
  // that was added since.
  const operations = useMemo(
    () => staffOperations({ lists, ready, perform, isShared }),
    [lists, ready, perform, isShared],
  );
  const employees = useMemo<Employees>(
    () => ({ ...lists, ...operations, loading, officePanel: panel, officeClosed: closed }),
    [lists, operations, loading, panel, closed],
  );
  return <EmployeesContext value={employees}>{children}</EmployeesContext>;
}
