import type { Identified, Stamped } from "./common";

export type ProductStatus = "Active" | "Inactive" | "Draft";

/** What all variants of one product share (`pos_products`). */
export interface ProductHeader extends Identified<number>, Stamped {
  name: string;
  category: string;
  brand: string;
  supplierId: number | null;
  taxRate: number | null;
  /** `pos-media://image/…`, a data address in the preview, or empty. */
  image: string;
  status: ProductStatus;
  description: string;
  attributes: Record<string, string>;
  deletedAt?: string | null;
  importBatch?: string;
  externalId?: string;
  serverRevision?: number;
  /** The form that it was entered on: sent again, it is the same product. */
  formId?: string;
  supplierName?: string;
}

/** The row that is priced, stocked, scanned and sold (`pos_variants`). */
export interface Variant extends Identified<number>, Stamped {
  /** The header's id. Everywhere else in the system a `productId` is a variant's id. */
  productId: number;
  sku: string;
  barcode: string;
  price: number;
  cost: number;
  discount: number;
  /** Units on hand, the godown part included. */
  stock: number;
  godownStock?: number;
  lowStockLimit: number;
  /** The header's status applies when absent. */
  status?: ProductStatus | null;
  attributes?: Record<string, string>;
  deletedAt?: string | null;
  importBatch?: string;
  externalId?: string;
  serverRevision?: number;
  /** The form that it was entered on: sent again, it is the same variant. */
  formId?: string;
  quantityStepMilli?: number;
}
