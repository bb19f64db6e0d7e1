// @vitest-environment jsdom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import { nextEmployeeCode } from "../../../shared/events/staff";
import type { SessionUser } from "../../../shared/records/account";
import { AuthContext } from "../auth";
import { showToast } from "../showToast";
import { signedIn } from "../testing/openScreen";
import { openRealShop, type RealShop, type StoredForTest } from "../testing/realShop";
import { renderHook } from "../testing/renderHook";
import { EmployeesProvider, useEmployees } from "./employees";

/**
 * The spy is installed once for the whole file. It swallows the message, so nothing is displayed,
 * but records the call so that a test can check which reason the user was given.
 */
const toast = vi.spyOn(showToast, "error").mockImplementation(() => undefined);
let store: RealShop;

// Clearing drops the recorded calls and keeps the silent replacement, so `not.toHaveBeenCalled`
// speaks of the running test alone.
beforeEach(() => toast.mockClear());
afterEach(() => {
  // The window outlives a single test. A bridge left on it by the shop server test would still be
  // there for whichever test runs next.
  delete window.posCounter;
});

/**
 * The lists load asynchronously after mounting. Waiting 10 ms on a real timer inside `act` lets
 * that load end and its state updates be applied before a test reads or changes anything.
 */
const settled = () => act(async () => void (await new Promise((resolve) => setTimeout(resolve, 10))));

/**
 * The store has to be open before the provider mounts, because the provider reads its lists at
 * once. A second call in the same test replaces `store` as well.
 */
async function openStaff(values: StoredForTest, user: Partial<SessionUser> = {}) {
  store = await openRealShop(values);
  const staff = await renderHook(useEmployees, (screen) => (
    <AuthContext value={signedIn({ user })}>
      <EmployeesProvider>{screen}</EmployeesProvider>
    </AuthContext>
  ));
  await settled();
  return staff;
}

const ali = { name: "Ali", baseSalary: 30_000, salaryType: "monthly", status: "active" } as const;

test("the next code follows the highest number", () => {
  const codes = (...ids: string[]) => ids.map((employeeId) => ({ employeeId }));
  expect(nextEmployeeCode([])).toBe("EMP-001");
  // EMP-x carries no number and IMP-30 has another prefix, so neither counts: the highest is 9 and
  // the next code is EMP-010, not EMP-031.
  expect(nextEmployeeCode(codes("EMP-009", "EMP-x", "IMP-30"))).toBe("EMP-010");
  // Three digits are a minimum width, not a limit, so 999 is followed by 1000 in full.
  expect(nextEmployeeCode(codes("EMP-999"))).toBe("EMP-1000");
});

test("employees hired together get codes of their own", async () => {
  const staff = await openStaff({});
  // Both calls start from the same rendered, still empty list. A code worked out from that list
  // would be EMP-001 twice, so it has to be chosen when the record is stored.
  await act(() =>
    Promise.all([staff.current.addEmployee("a", ali), staff.current.addEmployee("b", { ...ali, name: "Sana" })]),
  );
  const [first, second] = staff.current.employees;
  expect([first?.employeeId, second?.employeeId]).toEqual(["EMP-001", "EMP-002"]);

  // `staff.current` is read anew for each step, since an update finds its row in the lists of the
  // render that its operation was built for.
  await act(() => staff.current.updateEmployee(first?.id ?? "", { baseSalary: 35_000 }));
  await act(() => staff.current.deleteEmployee(second?.id ?? ""));
  expect(staff.current.employees).toEqual([{ ...first, baseSalary: 35_000 }]);
  // An id that is in no shown row answers false before the store is asked, and without a toast, as
  // the next line confirms.
  expect(await staff.current.deleteEmployee("emp-0")).toBe(false);
  expect(toast).not.toHaveBeenCalled();
});

test("attendance marked in quick succession is all kept, one mark a day", async () => {
  const staff = await openStaff({ pos_attendance_records: [] });
  const mark = (id: string, status: "present" | "late") => staff.current.setAttendance(id, "2025-03-10", status);
  // The marks overlap on purpose: e1 is marked twice for one date, so the later status replaces
  // the earlier in its place, while the mark of e2 between them must not be lost.
  await act(() => Promise.all([mark("e1", "present"), mark("e2", "present"), mark("e1", "late")]));
  expect(staff.current.attendanceRecords).toMatchObject([
    { employeeId: "e1", status: "late" },
    { employeeId: "e2", status: "present" },
  ]);
  await act(() => staff.current.removeAttendance("e1", "2025-03-10"));
  expect(await staff.current.removeAttendance("e1", "2025-03-10")).toBe(false);
  expect(staff.current.attendanceRecords).toHaveLength(1);
});

test("nothing is written before the lists are known, and a refused write leaves them as they were", async () => {
  const staff = await openStaff({ pos_salary_records: [{ id: "sal-1", paidAmount: 5 }] });
  // Writes are stopped after the lists have loaded, so the change gets past the ready check and
  // fails in the store itself.
  store.stopWrites();
  expect(await act(() => staff.current.updateSalaryRecord("sal-1", { paidAmount: 9 }))).toBe(false);
  expect(toast).toHaveBeenLastCalledWith(expect.stringContaining("can't be written"));
  expect(staff.current.salaryRecords).toEqual([{ id: "sal-1", paidAmount: 5 }]);

  // Losing one of the four lists is enough: they are loaded together and share one `ready`, so
  // even a salary record can't be deleted now.
  store.loseStore("pos_advance_records");
  await settled();
  expect(await staff.current.deleteSalaryRecord("sal-1")).toBe(false);
  expect(toast).toHaveBeenLastCalledWith(expect.stringContaining("Employee records are not ready yet."));
});

test("where the shop server keeps the staff, its records are shown to the administrator alone", async () => {
  const sent: unknown[] = [];
  const customer = async (input: { op: string; action?: unknown }): Promise<CounterAnswer> => {
    if (input.op === "submit") sent.push(input.action);
    return { ok: true, data: {} };
  };
  window.posCounter = { customer } as typeof window.posCounter;
  // `serverOfficeRevision` is what marks a row as the shop server's. `recordedBy` is there to show
  // that bookkeeping is left out of what is sent.
  const mirrored = { ...ali, id: "s-1", employeeId: "EMP-004", serverOfficeRevision: 2, recordedBy: "x" };
  const values = { pos_employees: [{ ...ali, id: "emp-1", employeeId: "EMP-001" }, mirrored] };

  const cashier = await openStaff(values, { role: "cashier", multiCounter: true });
  expect(cashier.current.employees).toEqual([]);

  const admin = await openStaff(values, { role: "admin", multiCounter: true });
  // The row emp-1 has no revision, so it stays hidden from the administrator too.
  expect(admin.current.employees).toEqual([mirrored]);
  expect(await act(() => admin.current.updateEmployee("s-1", { name: "Ali Raza" }))).toBe(true);
  expect(await act(() => admin.current.setAttendance("s-1", "2025-03-10", "leave"))).toBe(true);
  const change = { kind: "office", voided: false };
  // An edit sends the whole entered record with the new name, not just the changed field, and
  // names revision 2 as the one it was based on. A new mark has neither id nor revision to give,
  // hence the two nulls.
  expect(sent).toEqual([
    { ...change, entity: "employee", id: "s-1", expectedRevision: 2, data: { ...ali, name: "Ali Raza" } },
    {
      ...change,
      entity: "attendance",
      id: null,
      expectedRevision: null,
      data: { employeeId: "s-1", date: "2025-03-10", status: "leave" },
    },
  ]);
  // Neither change was written to this PC's own lists: the employees are as they were opened, and
  // no attendance list was ever created.
  expect(store.value("pos_employees")).toEqual(values.pos_employees);
  expect(store.value("pos_attendance_records")).toBeNull();
});
