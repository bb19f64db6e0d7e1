import { Badge } from "../../kit";

/** Whether somebody works in the shop now. */
export function EmployeeStatus({ status }: { status: string }) {
  const isActive = status === "active";
  return <Badge tone={isActive ? "good" : "neutral"}>{isActive ? "Active" : "Inactive"}</Badge>;
}
