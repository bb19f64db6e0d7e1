/*
 * Replaces placeholder codes of imported variants with the code of the product they belong to.
 * Products and variants are both found by the prefix of their external id, then joined through the
 * variant's product id. Codes that somebody has changed stay, and the whole repair runs at most
 * once per database.
 */
import type { StoredRecord } from "../../../shared/records/common";
import { pack, unpack } from "../engine/codec";
import type { RepositoryCore } from "../engine/core";
import { once } from "./once";

/** Gives variants imported from Candela the codes printed on the goods, where the import had made some up. */
export function repairCandelaCodes(core: RepositoryCore): number {
  let repaired = 0;
  once(core, "candela_generated_codes_v1", () => {
    const codes = new Map(
      importedRecords(core, "products", "candela:tblDefProducts:").map(({ record }) => [String(record.id), record.sku]),
    );
    const update = core.statement("UPDATE variants SET sku = ?, barcode = ?, payload = ? WHERE id = ?");
    for (const { rowId, record } of importedRecords(core, "variants", "candela:tblProductItem:")) {
      const code = codes.get(String(record.productId));
      if (!code) continue;
      // Variant 1 of a product with code S-1 has IMP-1 as its placeholder: that becomes S-1. A
      // variant with the sku EDITED keeps it, but an empty barcode still becomes S-1.
      const madeUp = `IMP-${record.id}`;
      const sku = record.sku === madeUp ? code : record.sku;
      const barcode = !record.barcode || record.barcode === madeUp ? code : record.barcode;
      if (sku === record.sku && barcode === record.barcode) continue;
      // The columns and the packed record hold the same codes, so both change in one statement.
      update.run(sku, barcode, pack({ ...record, sku, barcode }), rowId);
      repaired += 1;
    }
  });
  // Zero also when the repair was done at an earlier opening.
  return repaired;
}

function importedRecords(
  core: RepositoryCore,
  table: "products" | "variants",
  source: string,
): { rowId: string; record: StoredRecord }[] {
  const rows = core
    .statement(`SELECT id, payload FROM ${table} WHERE source_key = ? AND external_id GLOB ?`)
    .all(`pos_${table}`, `${source}*`) as { id: string; payload: string }[];
  return rows.map(({ id, payload }) => ({ rowId: id, record: unpack(payload) as StoredRecord }));
}
