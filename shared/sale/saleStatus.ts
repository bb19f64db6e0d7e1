import type { SaleOrder, SaleStatus } from "../records/sale";

interface ShownStatus {
  label: string;
  tone: "good" | "warn" | "bad";
}

/** What can become of a sale. Older ones are "returned" where newer ones are "fully returned". */
export const SALE_STATUSES: Readonly<Record<SaleStatus, ShownStatus>> = {
  completed: { label: "Completed", tone: "good" },
  partially_returned: { label: "Partially Returned", tone: "warn" },
  fully_returned: { label: "Fully Returned", tone: "bad" },
  returned: { label: "Returned", tone: "bad" },
};

/** Whether nothing of a sale is left with the customer. */
export const isFullyReturned = ({ status }: Pick<SaleOrder, "status">): boolean =>
  status === "fully_returned" || status === "returned";

/** The status in a list of sales, where it doesn't matter how old one is. */
export function saleStatus(sale: Pick<SaleOrder, "status">): ShownStatus {
  return isFullyReturned(sale) ? SALE_STATUSES.returned : (SALE_STATUSES[sale.status] ?? SALE_STATUSES.completed);
}
