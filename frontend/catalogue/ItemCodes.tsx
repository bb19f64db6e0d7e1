interface Props {
  item: { sku?: string; barcode?: string };
}

/** An article's code in the shop, and under it that of its packet where a former program had given it a number of its own. */
export function ItemCodes({ item: { sku, barcode } }: Props) {
  return (
    <>
      {sku || barcode}
      {sku && barcode && barcode !== sku && <span className="block text-sm text-muted">{barcode}</span>}
    </>
  );
}
