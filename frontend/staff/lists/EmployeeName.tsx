import type { Employee } from "../../../shared/records/staff";
import { TwoLines } from "../../kit";

/** Whose record it is. Somebody who was deleted has no name any more. */
export function EmployeeName({ employee }: { employee: Employee | undefined }) {
  return (
    <div title={employee?.name}>
      <TwoLines main={employee?.name ?? "—"} sub={employee?.designation} />
    </div>
  );
}
