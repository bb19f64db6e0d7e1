/*
 * Shows one employee's advances in a table under a heading with two sums. The total is added up
 * here, while what remains comes from the caller, which needs the same figure elsewhere. An
 * advance of 900 with 400 repaid reads as 900 in total and 500 remaining.
 */
import { HandCoins } from "lucide-react";
import type { AdvanceRecord } from "../../../shared/records/staff";
import { currency } from "../../../shared/staff/staffText";
import { sumOf } from "../../../shared/staff/sumOf";
import { Button, DataTable, EmptyState } from "../../kit";
import { advanceColumns } from "../lists/advanceColumns";
import { TabHeading } from "./TabHeading";

/**
 * Made once, so the table gets the same columns at each drawing.
 */
const COLUMNS = advanceColumns("Date");

interface Props {
  advances: readonly AdvanceRecord[];
  /** What is still to come back of them. */
  remaining: number;
  onGive(): void;
}

/** What an employee got ahead of the salary. */
export function AdvanceHistory({ advances, remaining, onGive }: Props) {
  const total = sumOf(advances.map(({ amount }) => amount));
  return (
    <>
      <TabHeading title="Advance History" sums={`Total: ${currency(total)} · Remaining: ${currency(remaining)}`}>
        <Button icon={HandCoins} onClick={onGive}>
          Give Advance
        </Button>
      </TabHeading>
      <DataTable
        label="Salary advances"
        columns={COLUMNS}
        rows={advances}
        rowKey={({ id }) => id}
        empty={<EmptyState icon={HandCoins} title="No advance records" />}
      />
    </>
  );
}
