import type { AdvanceRecord } from "../records/staff";
import { type EnteredFields, settledStatus } from "./salary";

/** What is entered of an advance, and how far it is repaid. */
export type AdvanceFields = EnteredFields<AdvanceRecord>;

export const newAdvance = (employeeId: string, date: string): AdvanceFields => ({
  employeeId,
  amount: 0,
  date,
  reason: "",
  repaid: 0,
  status: "pending",
  approvedBy: "",
  notes: "",
});

/** The advance after something was entered. */
export function advanceAfter(advance: AdvanceFields, entered: Partial<AdvanceFields>): AdvanceFields {
  const next = { ...advance, ...entered };
  return { ...next, status: settledStatus(next.repaid, next.amount, "repaid") };
}
