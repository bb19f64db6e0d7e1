/*
 * Shows the account that `staffLedger` makes of salaries and advances, for all the staff or for
 * one employee. The choice lives in the view and decides which records go into the account,
 * whether the table names people, and which balance stands above it.
 */
import { useMemo } from "react";
import { staffLedger } from "../../../shared/staff/staffLedger";
import { currency } from "../../../shared/staff/staffText";
import { ChoiceField, FilterBar } from "../../kit";
import type { Staff } from "../useStaff";
import type { StaffView } from "../useStaffView";
import { balanceInk, LedgerTable } from "./LedgerTable";

/**
 * Shares the choice field with the employees' ids, so no employee may have this as an id.
 */
const EVERYBODY = "all";

/** One account of all the staff, or of one employee. */
export function StaffLedger({ staff, view }: { staff: Staff; view: StaffView }) {
  const { employees, salaryRecords, advanceRecords } = staff;
  const chosen = view.ledgerOf;
  const lines = useMemo(() => {
    const isChosen = ({ employeeId }: { employeeId: string }) => chosen === EVERYBODY || employeeId === chosen;
    // Both kinds of records are filtered before the ledger is built, because the balance shown is
    // that of its last line and has to count the chosen employee alone.
    return staffLedger(salaryRecords.filter(isChosen), advanceRecords.filter(isChosen));
  }, [salaryRecords, advanceRecords, chosen]);
  const names = useMemo(() => new Map(employees.map(({ id, name }) => [id, name])), [employees]);
  // Without lines the balance is 0. One of -500 is shown as 500 in red, and the note below it says
  // what the missing sign meant.
  const balance = lines.at(-1)?.balance ?? 0;
  // Names are passed only for the ledger of everybody, and an id that is no longer among the
  // employees gives a dash.
  return (
    <>
      <FilterBar>
        <div className="w-80">
          <ChoiceField
            label="Employee"
            hideLabel
            choices={[
              { value: EVERYBODY, label: "All Employees" },
              ...employees.map(({ id, name, employeeId }) => ({ value: id, label: `${name} (${employeeId})` })),
            ]}
            unlisted="No longer in the list"
            value={chosen}
            onChange={(ledgerOf) => view.choose({ ledgerOf })}
          />
        </div>
        <div className="ml-auto px-1 text-right">
          <p>
            {"Ledger Balance: "}
            <b className={`font-strong ${balanceInk(balance)}`}>{currency(Math.abs(balance))}</b>
          </p>
          {balance < 0 && <p className="text-sm text-bad">Owed to the shop</p>}
        </div>
      </FilterBar>
      <LedgerTable
        lines={lines}
        nameOf={chosen === EVERYBODY ? (id) => names.get(id) ?? "—" : undefined}
        none="No ledger entries"
      />
    </>
  );
}
