/*
 * Lists stock rows, each holding one or more variants of a product, under columns that depend on
 * what the business type records. A row with a single variant shows its own codes, label and
 * actions; a row with several shows counts and a button that leads to the variants. Statuses,
 * prices, sizes and places are worked out by the row helpers, so the cells here only lay them out.
 * An empty table tells a shop without products from filters that match nothing.
 */
import { PackagePlus, PackageSearch } from "lucide-react";
import { flushSync } from "react-dom";
import { useNavigate } from "react-router";
import { ItemCodes, ProductImage, type ProductRow, STOCK_INKS, STOCK_TONES } from "../../catalogue";
import { useBusinessType, useGodownSettings } from "../../core/settings";
import { Badge, Button, type Column, classes, DataTable, EmptyState, LongText, useCanOpen } from "../../kit";
import { ProductRowActions } from "./actionMenus";
import { ColorMark } from "./ColorMark";
import { isDraftRow, rowColors, rowPlaces, rowPrices, rowSizes, rowStatus, rowStock } from "./stockRow";

interface Props {
  rows: readonly ProductRow[];
  /** Each line is a single variant. */
  isVariantView: boolean;
  /** Some of the shop's goods are told apart by more than size and colour, such as a batch. */
  hasLabels: boolean;
  onShowVariants(productName: string): void;
  /** The address that leads back here. */
  returnTo: string;
  /** The shop has no products at all. */
  isNew: boolean;
}

export function InventoryTable({ rows, isVariantView, hasLabels, onShowVariants, returnTo, isNew }: Props) {
  const { variantAttributes } = useBusinessType();
  const { enabled: hasGodown } = useGodownSettings();
  const asksFor = (name: string) => variantAttributes.some(({ key }) => key === name);
  const hasSize = asksFor("size");
  // Needs both: goods that carry such labels, and a text attribute besides size and color in the
  // business type. Either one alone leaves the column out.
  const hasLabel =
    hasLabels && variantAttributes.some(({ key, kind }) => kind === "text" && key !== "size" && key !== "color");

  const columns: Column<ProductRow>[] = [
    // The picture takes its part of it.
    { key: "product", title: "Product", least: "14rem", cell: (row) => <Product row={row} /> },
    { key: "barcode", title: "Barcode", width: "8.25rem", cell: barcodes },
    {
      key: "category",
      title: "Category",
      width: "5.5rem",
      spare: true,
      // The first item speaks for the whole row, here as in the brand, name and picture, so a row
      // must hold at least one item.
      cell: ({ items: [item] }) => <LongText>{item.category}</LongText>,
    },
    {
      key: "brand",
      title: "Brand",
      width: "5.5rem",
      spare: true,
      cell: ({ items: [item] }) => <LongText>{item.brand}</LongText>,
    },
  ];
  // Columns appear in the order they are pushed: the optional ones have to be added here, between
  // the brand and the stock, and not after the closing group below.
  if (hasSize) columns.push({ key: "size", title: "Size", width: isVariantView ? "4rem" : "4.75rem", cell: rowSizes });
  if (asksFor("color")) {
    const color = (row: ProductRow) => <Colors row={row} isNamed={isVariantView} />;
    columns.push({ key: "color", title: "Color", width: isVariantView ? "5.75rem" : "5rem", cell: color });
  }
  if (hasLabel) {
    columns.push({
      key: "variant",
      title: "Variant / Batch",
      // The last digits of an IMEI tell one phone from the next.
      width: (hasSize && "7rem") || (asksFor("serial_imei") ? "10.5rem" : "8.25rem"),
      gives: true,
      cell: variants,
    });
  }
  columns.push(
    {
      key: "stock",
      title: "Stock",
      // Goods without sizes may be weighed: "1250.355 litre".
      width: isVariantView && hasGodown ? "9.25rem" : hasSize ? "6rem" : "8rem",
      right: true,
      // Places are asked for only in the variant view of a shop with a godown, the same condition
      // that widens this column.
      cell: (row) => <Stock row={row} hasPlaces={isVariantView && hasGodown} />,
    },
    {
      key: "price",
      title: "Sale Price",
      width: "7.75rem",
      right: true,
      cell: (row) => <LongText>{rowPrices(row)}</LongText>,
    },
    { key: "status", title: "Status", width: "6.75rem", cell: (row) => <StatusBadge row={row} /> },
    {
      key: "actions",
      title: "Actions",
      width: "7rem",
      right: true,
      // With one variant there is something definite to act on, so its actions are shown. With
      // several, the button asks for the variants by the product's name.
      cell: ({ items }) =>
        items.length === 1 ? (
          <ProductRowActions key={items[0].id} item={items[0]} returnTo={returnTo} />
        ) : (
          <Button
            size="sm"
            title={`View ${items.length} variants`}
            aria-label={`${items.length} variants of ${items[0].name}`}
            onClick={({ currentTarget }) => {
              // Looked up before the update, since the pressed button may be gone from the page
              // afterwards.
              const list = currentTarget.closest("table");
              // Renders the variants before the next line runs. With an ordinary update the search
              // below would still meet the old rows, and the focus would be lost along with the
              // pressed button.
              flushSync(() => onShowVariants(items[0].name));
              list?.querySelector<HTMLElement>("[data-row] button")?.focus();
            }}
          >
            {`${items.length} variants`}
          </Button>
        ),
    },
  );
  return (
    <DataTable
      label={isVariantView ? "Variant Inventory" : "Product Inventory"}
      columns={columns}
      rows={rows}
      rowKey={(_, place) => place}
      empty={isNew ? <NoProducts /> : <EmptyState icon={PackageSearch} title="No products match your filters." />}
    />
  );
}

const ADD_PRODUCT = "/products/add";

function NoProducts() {
  // Whoever may not open the page for adding products sees the note without the button.
  const canOpen = useCanOpen();
  const navigate = useNavigate();
  return (
    <EmptyState
      icon={PackagePlus}
      title="No products yet"
      note="What you add to Products is kept in stock here."
      action={
        canOpen(ADD_PRODUCT) && (
          <Button variant="main" onClick={() => navigate(ADD_PRODUCT)}>
            Add the first one
          </Button>
        )
      }
    />
  );
}

const barcodes = ({ items }: ProductRow) =>
  items.length === 1 ? <ItemCodes item={items[0]} /> : `${items.length} barcodes`;
const variants = ({ items }: ProductRow) =>
  items.length === 1 ? <LongText>{items[0].variantLabel || "—"}</LongText> : `${items.length} variants`;

function Product({ row }: { row: ProductRow }) {
  const [{ name, image }] = row.items;
  return (
    <div className="flex items-center gap-2.5">
      <ProductImage src={image} loading="lazy" className="size-9 flex-none rounded-md object-cover" />
      <strong className="font-semibold">
        <LongText>{name}</LongText>
      </strong>
      {isDraftRow(row) && <Badge>Draft</Badge>}
    </div>
  );
}

function Colors({ row, isNamed }: { row: ProductRow; isNamed: boolean }) {
  const colors = rowColors(row);
  // At most two colours are drawn and the rest are counted: five give two marks and "+3", with the
  // three names in its tooltip.
  const others = colors.slice(2).map(({ name }) => name);
  if (colors.length === 0) return "—";
  return (
    <div className="flex items-center gap-1.5">
      {colors.slice(0, 2).map(({ name, hex }) => (
        <ColorMark key={name} name={name} hex={hex} />
      ))}
      {isNamed && <span className="truncate">{colors[0]?.name}</span>}
      {others.length > 0 && <span title={others.join(", ")}>{`+${others.length}`}</span>}
    </div>
  );
}

function Stock({ row, hasPlaces }: { row: ProductRow; hasPlaces: boolean }) {
  // Either false or what rowPlaces finds; when it is false or empty, the second line is left out.
  const places = hasPlaces && rowPlaces(row);
  return (
    <>
      <span className={classes("font-semibold", STOCK_INKS[rowStatus(row)])}>{rowStock(row)}</span>
      {places && (
        <div className="text-sm text-muted">
          <LongText>{places}</LongText>
        </div>
      )}
    </>
  );
}

function StatusBadge({ row }: { row: ProductRow }) {
  // Only low stock gets the sign in front; the other statuses are told by their text and tone.
  const status = rowStatus(row);
  return <Badge tone={STOCK_TONES[status]}>{status === "Low Stock" ? `⚠ ${status}` : status}</Badge>;
}
