/*
 * Picks the form or question that fits the open `dialog` and connects it with the staff's records.
 * In the three forms a record in the dialog means an update and its absence means an addition
 * under an id made here. Saving and deleting both pass through `closeAfter`, which closes only
 * when the work resolves to true. The parent mounts this component anew for each opening, and the
 * id depends on that.
 */
import { useState } from "react";
import { openBalance } from "../../shared/events/openAccount";
import { momentId } from "../../shared/ids";
import type { AdvanceRecord, Employee, SalaryRecord } from "../../shared/records/staff";
import { ConfirmDeleteDialog } from "../kit";
import { AdvanceModal } from "./forms/AdvanceModal";
import { EmployeeModal } from "./forms/EmployeeModal";
import { SalaryModal } from "./forms/SalaryModal";
import { advanceDue, pendingSalary } from "./lists/StaffFigures";
import type { Staff } from "./useStaff";

/** What is open over the screen. A form without a record adds one, for `preEmployeeId` at first. */
export type StaffDialog =
  | { form: "employee"; record?: Employee }
  | { form: "salary"; record?: SalaryRecord; preEmployeeId?: string }
  | { form: "advance"; record?: AdvanceRecord; preEmployeeId?: string }
  | { form: "deletion"; of: "Employee" | "Salary record" | "Advance"; id: string; name: string };

/**
 * `dialog` is never empty here; the parent leaves the component out when nothing is open.
 */
interface Props {
  staff: Staff;
  dialog: StaffDialog;
  onClose(): void;
}

/** Pay and advances stay in their lists, but nobody can tell any more whose they are. */
function employeeDeletionText({ salaryRecords, advanceRecords }: Staff, id: string, name: string): string | undefined {
  // Fits salary and advance records alike, since it looks at nothing but `employeeId`.
  const isOwn = ({ employeeId }: { employeeId: string }) => employeeId === id;
  // The two directions are kept apart: advances still due from the employee, and salary the shop
  // has yet to pay.
  const open = openBalance(name, {
    toShop: advanceDue(advanceRecords.filter(isOwn)),
    byShop: pendingSalary(salaryRecords.filter(isOwn)),
  });
  // With no open balance there is no text, and the question is asked without a custom message.
  return open && `${open} Deleting leaves the records of it without a name.`;
}

/** The open form or question. It closes once the staff's records have taken it. */
export function StaffDialogs({ staff, dialog, onClose }: Props) {
  // Every opened form has its own, so that a second press stores nothing twice.
  const [newId] = useState(() => momentId("", Date.now()));
  // On false the form stays mounted with what was typed. Another try then uses the same `newId`,
  // because the state is kept until the component is unmounted.
  const closeAfter = async (work: Promise<boolean>) => {
    if (await work) onClose();
  };

  // Narrows `dialog` to one member of the union, so each case can read only the fields of its own
  // form.
  switch (dialog.form) {
    case "employee": {
      const { record } = dialog;
      return (
        <EmployeeModal
          employee={record}
          onSave={(fields) =>
            closeAfter(
              record
                ? staff.updateEmployee(record.id, fields, onClose)
                : staff.addEmployee(`emp-${newId}`, fields, onClose),
            )
          }
          onClose={onClose}
        />
      );
    }
    case "salary": {
      // The employee to begin with is passed on even when a record is given; which of the two
      // counts is up to the form.
      const { record, preEmployeeId } = dialog;
      return (
        <SalaryModal
          employees={staff.employees}
          salaries={staff.salaryRecords}
          record={record}
          preEmployeeId={preEmployeeId}
          onSave={(salary) =>
            closeAfter(
              record
                ? staff.updateSalaryRecord(record.id, salary, onClose)
                : staff.addSalaryRecord(`sal-${newId}`, salary, onClose),
            )
          }
          onClose={onClose}
        />
      );
    }
    case "advance": {
      const { record, preEmployeeId } = dialog;
      return (
        <AdvanceModal
          employees={staff.employees}
          record={record}
          preEmployeeId={preEmployeeId}
          onSave={(advance) =>
            closeAfter(
              record
                ? staff.updateAdvanceRecord(record.id, advance, onClose)
                : staff.addAdvanceRecord(`adv-${newId}`, advance, onClose),
            )
          }
          onClose={onClose}
        />
      );
    }
    case "deletion": {
      const { of, id, name } = dialog;
      // Looked up by the wording of `of`, which is also shown as the item's type, so the keys must
      // match the union exactly. The chosen function is called detached from `staff` and must not
      // rely on `this`.
      const remove = {
        Employee: staff.deleteEmployee,
        "Salary record": staff.deleteSalaryRecord,
        Advance: staff.deleteAdvanceRecord,
      }[of];
      // Only an employee gets the extra text about open money, as only their deletion leaves other
      // records behind without a name.
      return (
        <ConfirmDeleteDialog
          open
          itemType={of}
          itemName={name}
          customMessage={of === "Employee" ? employeeDeletionText(staff, id, name) : undefined}
          onConfirm={() => closeAfter(remove(id, onClose))}
          onCancel={onClose}
        />
      );
    }
  }
}
