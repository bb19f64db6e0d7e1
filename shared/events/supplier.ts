import type { Bookkeeping } from "../records/common";
import type { Supplier } from "../records/party";
import { Refusal } from "../refusal";
import type { ShopSupplierAction } from "../shopServer/commandSchema";
import { stableEditJson } from "../stableJson";
import { shopEvent } from "./event";

/** What people enter of a supplier: all that the shop doesn't note itself. */
export type SupplierFields = Omit<Supplier, Bookkeeping | "supplierRevision" | "totalSupplied">;

interface SupplierRequest {
  /** Whom it changes; without it, it adds somebody. */
  supplier?: Supplier;
  /** Of the form that it is entered on: a new supplier that is sent again is the same one. */
  formId: string;
  fields: SupplierFields;
}

const GONE = "Supplier not found.";

const inShop = (action: ShopSupplierAction) => ({ to: "purchase", request: { op: "supplier", action } }) as const;

/**
 * Adds a supplier, or changes one: who was deleted is in the lists again with it. What the shop owes changes only through
 * the ledger.
 */
export const saveSupplier = shopEvent({
  asks: (_request: SupplierRequest) => ({ suppliers: "pos_suppliers" }),

  plan({ supplier, formId, fields }, { suppliers = [] }) {
    const known = suppliers.find((each) => (supplier ? each.id === supplier.id : each.formId === formId));
    if (supplier && !known) throw new Refusal(GONE);
    // Archived ones count as well: an id is never given again.
    const id = suppliers.reduce((highest, each) => Math.max(highest, each.id), 0) + 1;
    const saved: Supplier = { ...(known ?? { id, formId, totalSupplied: 0 }), ...fields };
    if (supplier) delete saved.deletedAt;
    if (known && stableEditJson(known) === stableEditJson(saved)) return { answer: undefined };
    return { changes: { pos_suppliers: { upsert: [saved] } }, answer: undefined };
  },

  inShop: {
    command({ supplier, fields }) {
      const { name, email, address, city, company } = fields;
      return inShop({
        kind: "profile",
        localId: supplier?.id ?? null,
        expectedRevision: supplier?.supplierRevision ?? null,
        profile: {
          ...fields,
          name: name.trim(),
          email: email?.trim(),
          address: address?.trim(),
          city: city?.trim(),
          company: company?.trim(),
        },
      });
    },
    answer: () => undefined,
  },
});

/** Takes a supplier out of the lists. The record stays: its purchases, its products and its account name it. */
export const archiveSupplier = shopEvent({
  asks: ({ id }: Supplier) => ({ supplier: ["pos_suppliers", id] }),

  plan(_request, { supplier }, now) {
    if (!supplier) throw new Refusal(GONE);
    if (supplier.deletedAt) return { answer: undefined };
    const archived = { ...supplier, deletedAt: now.toISOString() };
    return { changes: { pos_suppliers: { upsert: [archived] } }, answer: undefined };
  },

  inShop: {
    command: ({ id, supplierRevision = 0 }) =>
      inShop({ kind: "archive", localId: id, expectedRevision: supplierRevision }),
    answer: () => undefined,
  },
});
