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
  cnic?: string;
  village?: string;
  /** A purchase total carried over from older data. */
  totalPurchases?: number;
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
  externalId?: string;
}
