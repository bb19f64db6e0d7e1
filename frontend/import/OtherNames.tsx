/*
 * Shows barcode clashes in a table of limited height, with the file's name for the goods beside
 * the shop's. Rows are keyed by their place, so a barcode may occur twice.
 */
import type { OtherName } from "../../shared/catalogue/import/replacedProducts";
import { type Column, DataTable } from "../kit";

/**
 * The title attribute gives the whole name on hovering.
 */
const COLUMNS: readonly Column<OtherName>[] = [
  { key: "code", title: "Barcode", width: "8rem", cell: ({ code }) => code },
  { key: "file", title: "In the file", cell: ({ inFile }) => <span title={inFile}>{inFile}</span> },
  { key: "shop", title: "In this shop", cell: ({ inShop }) => <span title={inShop}>{inShop}</span> },
];

/** Goods of a file that have the codes of other goods here. */
export const OtherNames = ({ names }: { names: readonly OtherName[] }) => (
  <div className="flex max-h-44 flex-col">
    <DataTable
      label="Barcodes of other products"
      columns={COLUMNS}
      rows={names}
      rowKey={(_, place) => place}
      empty={null}
    />
  </div>
);
