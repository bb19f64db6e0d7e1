import type { LedgerEntry, LedgerParty } from "../../../shared/records/ledger";

interface Side {
  /** Above the amounts of this side. */
  title: string;
  /** What one entry on this side is. */
  entry: string;
  /** What it does to the account. */
  effect: string;
  /** Green for what the shop is glad of: money that came in, or a debt that was paid. */
  tone: "good" | "bad";
}

interface AccountTexts {
  /** The page whose rights hold. */
  page: "Customers" | "Suppliers";
  title: string;
  file: string;
  debit: Side;
  credit: Side;
  /** Examples of what people write as a reference. */
  references: string;
  /** Said while the account is empty. */
  firstStep: string;
  /** Said when an entry fails without a reason. */
  notSaved: string;
  /** Rows of this type lead to their document. */
  document: { type: LedgerEntry["type"]; address: string };
}

/** What is different between the account of a customer and that of a supplier. */
export const ACCOUNTS: Record<LedgerParty, AccountTexts> = {
  customer: {
    page: "Customers",
    title: "Customer Ledger",
    file: "customer-ledger",
    debit: { title: "Debit (Sales)", entry: "Debit (Sale)", effect: "Raises what the customer owes.", tone: "bad" },
    credit: {
      title: "Credit (Receipts)",
      entry: "Credit (Receipt)",
      effect: "Lowers what the customer owes.",
      tone: "good",
    },
    references: "e.g. INV-010, RCP-005",
    firstStep: "Credit sales and payments come here by themselves. Press Add Transaction for an old balance.",
    notSaved: "Could not save transaction.",
    document: { type: "sale", address: "/pos/orders?order=" },
  },
  supplier: {
    page: "Suppliers",
    title: "Supplier Ledger",
    file: "supplier-ledger",
    debit: { title: "Debit (Payments)", entry: "Debit (Payment)", effect: "Lowers what the shop owes.", tone: "good" },
    credit: {
      title: "Credit (Purchases)",
      entry: "Credit (Purchase)",
      effect: "Raises what the shop owes.",
      tone: "bad",
    },
    references: "e.g. PO-005, PMT-010",
    firstStep: "Purchases on credit come here by themselves. Press Add Transaction for a payment or an old balance.",
    notSaved: "Supplier payment could not be saved.",
    document: { type: "purchase", address: "/purchases?purchase=" },
  },
};
