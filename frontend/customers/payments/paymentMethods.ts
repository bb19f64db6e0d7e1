import type { CashEntry } from "../../../shared/records/cash";

/** How customers pay into their accounts. */
export const PAYMENT_METHODS: readonly { method: CashEntry["method"]; name: string }[] = [
  { method: "cash", name: "Cash" },
  { method: "bank", name: "Bank" },
  { method: "cheque", name: "Cheque" },
];
