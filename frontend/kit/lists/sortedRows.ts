import { useMemo, useState } from "react";

/** What the rows of a list can be sorted by, for each column that offers it. */
type Sorts<Row> = Record<string, (row: Row) => string | number>;

/** How a list is sorted, for the heads of its table. */
export interface RowOrder {
  column: string | null;
  descending: boolean;
  canSort(column: string): boolean;
  /** A press on a head: rising, then falling, then as the list came. */
  press(column: string): void;
}

const texts = new Intl.Collator(undefined, { numeric: true, sensitivity: "base" });

function compare(one: string | number, other: string | number): number {
  if (typeof one === "number" && typeof other === "number") return one - other;
  return texts.compare(String(one), String(other));
}

/**
 * A list in the order that its heads choose. It comes before paging, so that all pages are sorted together.
 * `sorts` stands outside the component: a new one each time sorts the list anew each time.
 */
export function useSortedRows<Row>(rows: readonly Row[], sorts: Sorts<Row>): [readonly Row[], RowOrder] {
  const [{ column, descending }, setOrder] = useState<{ column: string | null; descending: boolean }>({
    column: null,
    descending: false,
  });

  const sorted = useMemo(() => {
    const sortedBy = column === null ? undefined : sorts[column];
    if (!sortedBy) return rows;
    const direction = descending ? -1 : 1;
    return [...rows].sort((one, other) => direction * compare(sortedBy(one), sortedBy(other)));
  }, [rows, sorts, column, descending]);

  const press = (pressed: string) => {
    if (pressed !== column) setOrder({ column: pressed, descending: false });
    else if (descending) setOrder({ column: null, descending: false });
    else setOrder({ column, descending: true });
  };
  return [sorted, { column, descending, canSort: (key) => key in sorts, press }];
}
