import type { Identified, Stamped } from "./common";

/** `pos_customers`. Never erased, only marked with `deletedAt`; the balance is always summed from the ledger. */
export interface Customer extends Identified<number>, Stamped {
  name: string;
  phone: string;
  customerCode?: string;
  address?: string;
  city?: string;
  status?: string;
  /** 0 = no limit. */
  creditLimit?: number;
  /** Written 5-7-1 with hyphens. This and the next four: agri shops only. */
  cnic?: string;
  village?: string;
  crops?: string;
  acres?: number;
  /** A shop that buys for resale, at wholesale rates. */
  dealer?: boolean;
  /** A purchase total carried over from older data. */
  totalPurchases?: number;
  /** Always 0 where it is written: the balance is summed from the ledger. */
  balance?: number;
  /** The last payment reminder that the user confirmed as sent. */
  lastReminderSent?: { at: string; balance: number; phone: string; confirmation: "user" };
  /** The shop server's revision of the record. */
  customerRevision?: number;
  /** The form that the customer was entered on: sent again, it is the same customer. */
  formId?: string;
  email?: string;
  deletedAt?: string | null;
  externalId?: string;
}

/** `pos_suppliers`. Archived with `deletedAt`, never erased. */
export interface Supplier extends Identified<number>, Stamped {
  name: string;
  phone: string;
  email?: string;
  company?: string;
  address?: string;
  city?: string;
  status?: string;
  totalSupplied?: number;
  deletedAt?: string | null;
  supplierRevision?: number;
  /** The form that it was entered on: sent again, it is the same supplier. */
  formId?: string;
  externalId?: string;
}
