import { useCallback, useEffect, useRef, useState } from "react";
import type { Employee } from "../../shared/records/staff";
import { showToast } from "../core/showToast";
import { useOpened } from "../kit";
import { EmployeeDetail } from "./detail/EmployeeDetail";
import { type StaffDialog, StaffDialogs } from "./StaffDialogs";
import { StaffLists } from "./StaffLists";
import { useStaff } from "./useStaff";
import { useStaffView } from "./useStaffView";
import "./staff.css";

/** Who works in the shop, when they were there, and what they earn. */
export function Employees() {
  const staff = useStaff();
  const view = useStaffView();
  const [dialog, setDialog, close] = useOpened<StaffDialog>();
  const [shownId, setShownId] = useState<string | null>(null);
  const { officeClosed } = staff;
  const open = useCallback(
    (next: StaffDialog) => (officeClosed ? showToast.error(officeClosed) : setDialog(next)),
    [officeClosed, setDialog],
  );
  const showEmployee = useCallback(({ id }: Employee) => setShownId(id), []);
  const emp = staff.employees.find(({ id }) => id === shownId);
  // Whoever leaves the list leaves the screen too, and doesn't come up again by themselves.
  if (shownId && !emp) setShownId(null);

  // Whoever comes back goes on with the next employee.
  const lastShown = useRef<string>(undefined);
  useEffect(() => {
    if (emp) lastShown.current = emp.id;
    else if (lastShown.current) document.getElementById(`view-${lastShown.current}`)?.focus();
  }, [emp]);

  return (
    <>
      {emp ? (
        <EmployeeDetail emp={emp} staff={staff} open={open} onBack={() => setShownId(null)} />
      ) : (
        <StaffLists staff={staff} view={view} open={open} onShow={showEmployee} />
      )}
      {dialog && <StaffDialogs staff={staff} dialog={dialog} onClose={close} />}
    </>
  );
}
