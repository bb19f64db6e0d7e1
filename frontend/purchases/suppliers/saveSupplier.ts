import type { Supplier } from "../../../shared/records/party";
import { changeRecord } from "../../core/providers/provider";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";
import type { ShopPurchases } from "../rules/useShopPurchases";
import type { SupplierFields } from "./supplierFields";

type Send = ShopPurchases["supplier"];

const GONE = "Supplier not found.";

/** Changes a supplier, or adds one. What the shop owes changes only through the ledger. */
export async function saveSupplier(supplier: Supplier | undefined, fields: SupplierFields): Promise<void> {
  if (supplier) return changeRecord("pos_suppliers", String(supplier.id), fields, GONE);
  await withSerializedDataWrite({ suppliers: "pos_suppliers" }, ({ suppliers = [] }) => {
    // Archived ones count as well: an id is never given again.
    const id = suppliers.reduce((highest, known) => Math.max(highest, known.id), 0) + 1;
    return { changes: { pos_suppliers: { upsert: [{ id, ...fields, totalSupplied: 0 }] } } };
  });
}

/** The same on the shop server, which gives a new supplier the id. */
export async function saveSupplierInShop(
  send: Send,
  supplier: Supplier | undefined,
  fields: SupplierFields,
): Promise<void> {
  const { name, phone, email, address, city, company, status } = fields;
  await send({
    kind: "profile",
    localId: supplier?.id ?? null,
    expectedRevision: supplier?.supplierRevision ?? null,
    profile: {
      name: name.trim(),
      phone,
      email: email.trim(),
      address: address.trim(),
      city: city.trim(),
      company: company.trim(),
      status,
    },
  });
}

/** Takes a supplier out of the lists. The record stays: its purchases, its products and its account name it. */
export async function archiveSupplier({ id }: Supplier): Promise<void> {
  await changeRecord("pos_suppliers", String(id), { deletedAt: new Date().toISOString() }, GONE);
}

export async function archiveSupplierInShop(send: Send, { id, supplierRevision = 0 }: Supplier): Promise<void> {
  await send({ kind: "archive", localId: id, expectedRevision: supplierRevision });
}
