/*
 * Draws product rows as a table, where one row holds one or more variants in items. Name, image,
 * brand and category are read from the first item, while price, stock and status are worked out
 * from the whole row by the helpers of productRows. ProductTable chooses the columns, and Product
 * and Actions fill the first and the last one. Presses hand the whole row back to the caller,
 * which decides what happens. A row therefore must have at least one item.
 */
import { Pencil, Trash2, TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { grouped } from "../../../shared/money/grouped";
import { useAuth } from "../../core/auth";
import { howMany } from "../../core/text/format";
import { Badge, type Column, classes, DataTable, IconButton, LongText } from "../../kit";
import { ItemCodes } from "../ItemCodes";
import { ProductImage } from "../ProductImage";
import { STOCK_TONES } from "../stockLooks";
import { type ProductRow, rowDiscount, rowPrice, rowStockStatus, rowVariant, totalStock } from "./productRows";

interface Props {
  rows: readonly ProductRow[];
  /** Shown while there is no row. */
  empty: ReactNode;
  /** What some product has: a column without anything in it leaves its room to the names. */
  has: { brand: boolean; discount: boolean };
  /** What the variants of this shop differ in. */
  variantTitle: string;
  /**
   * Changes only the wording of the edit button here; what is opened is up to onEdit.
   */
  isVariantView: boolean;
  /** Goods in stock can't be deleted from the shop server's catalogue. */
  isShared: boolean;
  /** Something is being saved. */
  busy: boolean;
  /** The catalogue could not be read, or not yet. */
  isOutdated: boolean;
  onOpen(row: ProductRow): void;
  onEdit(row: ProductRow): void;
  onSwitch(row: ProductRow): void;
  onDelete(row: ProductRow): void;
}

/**
 * Needs nothing from the props, so it can stand outside the component. It is put among the columns
 * only when has.brand is true.
 */
const BRAND: Column<ProductRow> = {
  key: "brand",
  title: "Brand",
  width: "5.5rem",
  gives: true,
  cell: ({ items }) => <LongText>{items[0].brand}</LongText>,
};
const DISCOUNT: Column<ProductRow> = {
  key: "discount",
  title: "Discount",
  width: "5rem",
  right: true,
  cell: rowDiscount,
};

/**
 * The props that are not named here stay together in table and are handed to Actions in one piece.
 */
export function ProductTable({ rows, empty, has, variantTitle, ...table }: Props) {
  const columns: Column<ProductRow>[] = [
    { key: "product", title: "Product", cell: (row) => <Product row={row} onOpen={table.onOpen} /> },
    {
      key: "barcode",
      title: "Barcode",
      width: "9.25rem",
      // A row of several variants has no single code to show, so a dash takes its place.
      cell: ({ items }) => (items.length > 1 ? "—" : <ItemCodes item={items[0]} />),
    },
    {
      key: "category",
      title: "Category",
      width: "6rem",
      gives: true,
      cell: ({ items }) => <LongText>{items[0].category}</LongText>,
    },
    ...(has.brand ? [BRAND] : []),
    // The expiry date stands at the end of a batch.
    {
      key: "variant",
      title: variantTitle,
      width: "8rem",
      gives: true,
      cell: (row) => <LongText>{rowVariant(row)}</LongText>,
    },
    { key: "price", title: "Price", width: "8.5rem", right: true, cell: (row) => <LongText>{rowPrice(row)}</LongText> },
    ...(has.discount ? [DISCOUNT] : []),
    {
      key: "stock",
      title: "Stock",
      width: "5.25rem",
      right: true,
      // Colour and number both describe the whole row, not its first variant.
      cell: (row) => <Badge tone={STOCK_TONES[rowStockStatus(row)]}>{grouped(totalStock(row))}</Badge>,
    },
    { key: "actions", title: "Actions", width: "7.5rem", right: true, cell: (row) => <Actions row={row} {...table} /> },
  ];
  // The row key is the id of the first item and not productId, because in the variant view several
  // rows can belong to one product and would share that.
  return (
    <DataTable
      label="Products"
      columns={columns}
      rows={rows}
      rowKey={({ items }) => items[0].id}
      onOpen={table.onOpen}
      empty={empty}
    />
  );
}

function Product({ row, onOpen }: { row: ProductRow } & Pick<Props, "onOpen">) {
  const [{ name, image }] = row.items;
  // Also decides how much room the name gets: two lines when in stock, otherwise one line cut off
  // at the end, because the warning takes the line below.
  const status = rowStockStatus(row);
  return (
    <div className="flex items-center gap-2.5">
      <ProductImage src={image} loading="lazy" className="size-9 flex-none rounded-md object-cover" />
      <div className="min-w-0">
        <button
          type="button"
          title="Edit product details and all variants"
          // Packs often differ only in the end of their names.
          className={classes(
            "max-w-full text-left font-semibold leading-tight hover:text-accent",
            status === "In Stock" ? "line-clamp-2 whitespace-normal" : "block truncate",
          )}
          onClick={() => onOpen(row)}
        >
          {name}
        </button>
        {status !== "In Stock" && (
          <div
            className={classes("flex items-center gap-1 text-sm", status === "Low Stock" ? "text-warn" : "text-bad")}
          >
            <TriangleAlert size={12} aria-hidden />
            {status === "Low Stock" ? `Only ${grouped(totalStock(row))} left!` : "Out of stock"}
          </div>
        )}
      </div>
    </div>
  );
}

/**
 * Derived from Props, so a prop added there for the buttons is known here as well. Whatever
 * ProductTable takes out for itself has to be left out here.
 */
type ActionsProps = Omit<Props, "rows" | "empty" | "has" | "variantTitle" | "onOpen"> & { row: ProductRow };

function Actions({ row, isVariantView, isShared, busy, isOutdated, onEdit, onSwitch, onDelete }: ActionsProps) {
  // Switch and pencil ask for the right to edit, the bin for the right to delete. The switch also
  // waits while something is saved or the catalogue is outdated, and the bin while something is
  // saved; the pencil waits for neither.
  const { canFeature } = useAuth();
  const { items } = row;
  const [{ name, stock }] = items;
  const isMany = items.length > 1;
  // One active variant is enough to show the switch as on. With one Active and two Inactive
  // variants, its title offers to mark all of them Inactive.
  const isActive = items.some(({ status }) => status === "Active");
  // This fades the bin and changes its title, but doesn't disable it: a press still reaches
  // onDelete.
  const isKept = isShared && stock > 0;
  const editing = isVariantView ? "Edit this variant only" : "Edit product and all its variants";
  const ofAll = isMany ? "Delete product and all its variants" : "Delete product";
  // The label adds the name to this, as in "Delete product: Shirt 1001", so that the bins of
  // different products can be told apart without seeing the row.
  const deletion = isKept ? `Cannot delete — ${howMany(stock, "unit")} in stock` : ofAll;
  return (
    <div className="flex items-center justify-end gap-1">
      <button
        type="button"
        role="switch"
        aria-checked={isActive}
        aria-label={`${name} is for sale`}
        title={`Click to mark ${isMany ? "all variants " : ""}${isActive ? "Inactive" : "Active"}`}
        disabled={busy || isOutdated || !canFeature("Products", "edit")}
        className="switch mr-1 disabled:opacity-50"
        onClick={() => onSwitch(row)}
      >
        <span className="switch-knob" />
      </button>
      <IconButton
        icon={Pencil}
        title={editing}
        label={`${editing}: ${name}`}
        disabled={!canFeature("Products", "edit")}
        onClick={() => onEdit(row)}
      />
      <IconButton
        icon={Trash2}
        title={deletion}
        label={`${deletion}: ${name}`}
        disabled={busy || !canFeature("Products", "delete")}
        className={classes(isKept && "opacity-50")}
        onClick={() => onDelete(row)}
      />
    </div>
  );
}
