/*
 * Saves what the administrator enters in the office: expenses, cash book entries and the records
 * of the staff. Both exported functions first check the rights, then the revision that the screen
 * has seen, and then perform the shared event for that kind of record. Saving, changing and
 * voiding take the same path: a null id stands for a new record, and `voided` for taking one out.
 * Expenses and cash entries answer the date under which they were entered, staff records answer
 * nothing.
 */
import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import { type CashEntryFields, recordCashEntry } from "../../../shared/events/cashEntry";
import { recordExpense } from "../../../shared/events/expenses";
import { markAttendance, recordAdvance, recordEmployee, recordSalary } from "../../../shared/events/staff";
import type { AttendanceRecord } from "../../../shared/records/staff";
import { Refusal } from "../../../shared/refusal";
import type { OfficeAction, ShopAction } from "../../../shared/shopServer/commandSchema";
import type { ShopTurn } from "./shopTurn";

/** What becomes of a record when it is saved: new, changed or taken out. */
const changeOf = ({ id, voided }: { id: unknown; voided: boolean }) =>
  voided ? "delete" : id === null ? "create" : "edit";

export async function saveShopExpense(
  shop: ShopTurn,
  action: Extract<ShopAction, { kind: "expense" }>,
): Promise<ShopAnswer> {
  shop.requireAdmin();
  shop.requireFeature("Shop Expenses", changeOf(action));
  const { expectedRevision, voided, expense } = action;
  // A new expense gets its id from the request, so the same request sent again names the same
  // record and not a second one.
  const id = action.id ?? `exp-${shop.caller.requestId}`;
  const shown = await shop.record("pos_expenses", id);
  // Without a revision it is a record that only the server PC had: it becomes the shop's under its old id.
  if (expectedRevision !== null) await shop.expect("pos_expenses", id, expectedRevision, "This expense");
  // A null entry tells the event to take the expense out; otherwise the user's name is added here
  // and not taken from the form.
  const entry = voided ? null : { ...expense, recordedBy: shop.user };
  return { date: await shop.perform(recordExpense, { id, entry, shown }, { edits: ["pos_expenses"] }) };
}

/**
 * The keys are the values of `entity`. They choose the list and also begin the ids of new records,
 * as in `salary-` followed by the request id.
 */
const LISTS = {
  cash: "pos_cash_txns",
  employee: "pos_employees",
  salary: "pos_salary_records",
  advance: "pos_advance_records",
  attendance: "pos_attendance_records",
} as const;

/** The cash book and the shop's people, as the administrator enters them. */
export async function saveOfficeRecord(shop: ShopTurn, action: OfficeAction): Promise<ShopAnswer> {
  shop.requireAdmin();
  const { entity, expectedRevision } = action;
  if (entity === "cash") shop.requireFeature("Cash Book", changeOf(action));
  else shop.requireFeature("Employees", staffAction(action));
  const list = LISTS[entity];
  const id = action.id === null ? `${entity}-${shop.caller.requestId}` : String(action.id);
  if (expectedRevision !== null) await shop.expect(list, id, expectedRevision, "This record");
  // Looks at the stored record, not at what was sent, so leaving the mark out of a request doesn't
  // reopen an archived employee. A new id finds nothing and passes.
  if (entity === "employee" && (await shop.record("pos_employees", id))?.serverOfficeArchived) {
    throw new Refusal("Archived employees are retained for history and cannot be changed.");
  }
  // Testing `action.entity` itself narrows the type of `action`, which `storeStaff` needs, as it
  // doesn't accept cash.
  if (action.entity !== "cash") {
    await storeStaff(shop, action, id);
    return {};
  }
  const shown = await shop.record("pos_cash_txns", id);
  const entry = action.voided ? null : ({ ...action.data, recordedBy: shop.user } as CashEntryFields);
  return { date: await shop.perform(recordCashEntry, { id, entry, shown }, { edits: ["pos_cash_txns"] }) };
}

/**
 * Salaries and advances need "payroll" and attendance its own right, whether they are entered,
 * changed or voided. Only for the employee's own record does the kind of change decide.
 */
function staffAction(action: OfficeAction) {
  if (action.entity === "attendance") return "attendance" as const;
  return action.entity === "employee" ? changeOf(action) : ("payroll" as const);
}

async function storeStaff(
  shop: ShopTurn,
  action: Exclude<OfficeAction, { entity: "cash" }>,
  id: string,
): Promise<unknown> {
  const { voided } = action;
  const edits = { edits: [LISTS[action.entity]] };
  switch (action.entity) {
    // Voiding sends just the archive mark, and none of the other fields that came with the
    // request. From then on `saveOfficeRecord` refuses to change this employee.
    case "employee":
      // An employee who has left stays, for the payments name them.
      return voided
        ? shop.perform(recordEmployee, { id, fields: { serverOfficeArchived: true } }, edits)
        : shop.perform(recordEmployee, { id, fields: action.data }, edits);
    case "salary":
      // Unlike an employee, a voided salary is passed on with null fields, and so is an advance
      // below.
      return shop.perform(recordSalary, { id, fields: voided ? null : action.data }, edits);
    case "advance":
      return shop.perform(recordAdvance, { id, fields: voided ? null : action.data }, edits);
    case "attendance": {
      // The defaults fill in for missing fields, so a mark without a status counts as present.
      const { employeeId = "", date = "", status = "present" } = action.data as Partial<AttendanceRecord>;
      // Null as status clears the mark. `isShown` is false for a new one, where the id was made
      // from the request and no screen has seen it yet.
      const mark = { id, employeeId, date, status: voided ? null : status, isShown: action.id !== null };
      return shop.perform(markAttendance, mark, edits);
    }
  }
}
