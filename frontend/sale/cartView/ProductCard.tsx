/*
 * Draws a product or cart line either as a picture card or as the cells of a table row, from one
 * set of props. The layout alone decides which: "table" goes to the cells, and anything else, or
 * nothing, to the card. Both take stock state and prices from the same fields, and both show the
 * unit price with the discount taken off. No state is held here; the buttons and notes come in as
 * ready nodes from the caller.
 */
import { TriangleAlert } from "lucide-react";
import type { KeyboardEvent, ReactNode } from "react";
import { grouped } from "../../../shared/money/grouped";
import { wholeRupees } from "../../../shared/money/money";
import { ProductImage } from "../../catalogue";
import { tightRupees } from "../../core/text/rupees";
import { Badge, classes } from "../../kit";
import { DiscountNote } from "./DiscountNote";
import "./productCard.css";

export interface ProductCardProps {
  name: string;
  image?: string;
  sku: string;
  stock: number;
  /** What it says where nothing can be sold, in place of “Out of Stock”. */
  whyOut?: string;
  lowStockLimit: number;
  /** The list price of one unit, and what is taken off. */
  price: number;
  /**
   * An amount per unit in the same money as the price, not a percentage: price 80 with discount 20
   * shows 60.
   */
  discount?: number;
  /** What tells the item from the others of its product. */
  details?: ReactNode;
  /** Stands beside the price. */
  action?: ReactNode;
  /** Makes the whole card a button. */
  onPick?(): void;
  compact?: boolean;
  /** Lies over the card; the last cell of a table row. */
  imageAction?: ReactNode;
  priceNote?: ReactNode;
  footer?: ReactNode;
  /** A card by itself, one across the list, or the cells of a table's row. */
  layout?: "grid" | "row" | "table";
  /** "grocery": a smaller picture, and the name in one line. */
  density?: "grocery";
  /**
   * Read by the table layout only. Without it the total cell falls back to the discounted price of
   * one unit, and either value goes through wholeRupees first.
   */
  lineTotal?: number;
  showTradeColumn?: boolean;
}

/** A product or a line of the cart. */
export function ProductCard(props: ProductCardProps) {
  return props.layout === "table" ? <TableCells {...props} /> : <PictureCard {...props} />;
}

/**
 * Both bounds are strict. With a limit of 5, a stock of 4 is low and 5 is not; 0 counts as out of
 * stock instead, so the two badges never stand together.
 */
const isLow = ({ stock, lowStockLimit }: ProductCardProps) => stock > 0 && stock < lowStockLimit;

/**
 * Returns bare cells, so the caller has to supply the table row around them. There are five, or
 * six with showTradeColumn, and the header must have as many. The footer has no other place here:
 * without that column it is not drawn.
 */
function TableCells(card: ProductCardProps) {
  const {
    name,
    sku,
    stock,
    price,
    discount = 0,
    details,
    action,
    footer,
    imageAction,
    lineTotal,
    showTradeColumn,
  } = card;
  return (
    <>
      <td className="cart-cell">
        <div className="flex min-w-0 items-center gap-1.5">
          <span title={name} className="line-clamp-2 leading-tight font-strong">
            {name}
          </span>
          {isLow(card) && <Badge tone="warn">{`Low · ${grouped(stock)}`}</Badge>}
          {stock <= 0 && <Badge tone="bad">Out of stock</Badge>}
        </div>
        <div className="cart-details">
          {details}
          <span className="cart-code">{sku}</span>
        </div>
      </td>
      <td className="cart-cell text-right">
        <div>{tightRupees(price - discount)}</div>
        <DiscountNote price={price} discount={discount} />
      </td>
      <td className="cart-cell text-right">{action}</td>
      {showTradeColumn && <td className="cart-cell trade-cell">{footer}</td>}
      <td className="cart-cell text-right font-strong">{tightRupees(wholeRupees(lineTotal ?? price - discount))}</td>
      <td className="cart-cell list-actions px-0 text-center">{imageAction}</td>
    </>
  );
}

function PictureCard(card: ProductCardProps) {
  const {
    name,
    image,
    sku,
    stock,
    whyOut = "Out of Stock",
    price,
    discount = 0,
    details,
    action,
    onPick,
    imageAction,
    priceNote,
    footer,
  } = card;
  const { layout = "grid", density, compact } = card;
  const isOut = stock <= 0;
  // The price check keeps a free item from dividing by zero. 20 off 80 gives 25, while 4 off 1000
  // rounds to 0 and gets no label on the picture, though DiscountNote still receives the discount.
  const percent = price > 0 && discount > 0 ? Math.round((discount / price) * 100) : 0;

  const pickByKey = (event: KeyboardEvent) => {
    // Keys pressed on a button inside the card bubble up to here. Without the target check, Enter
    // on such a button would pick the card as well.
    if (event.target !== event.currentTarget || (event.key !== "Enter" && event.key !== " ")) return;
    // Space would otherwise scroll the page.
    event.preventDefault();
    onPick?.();
  };
  // Either false or the badge, made once and placed by layout: over the picture in a grid, beside
  // the action in a row.
  const low = isLow(card) && (
    <Badge tone="warn">
      <TriangleAlert size={11} aria-hidden />
      {`Low · ${grouped(stock)}`}
    </Badge>
  );

  return (
    <div
      {...(onPick && { role: "button", tabIndex: 0, "aria-disabled": isOut, onClick: onPick, onKeyDown: pickByKey })}
      className={classes(
        "product-card",
        `product-${layout}`,
        density && "product-dense",
        compact && "product-compact",
        isOut && "opacity-60",
      )}
    >
      <div className="product-picture">
        <ProductImage src={image ?? ""} alt="" loading="lazy" className="size-full object-cover" />
        {isOut && <span className="product-veil">{whyOut}</span>}
        {layout === "grid" && low && <span className="absolute top-1.5 left-1.5">{low}</span>}
        {percent > 0 && <span className="product-percent">{`-${percent}%`}</span>}
      </div>
      {imageAction && <div className="product-corner">{imageAction}</div>}
      <div className="product-texts">
        <p title={name} className={classes("font-strong", density ? "truncate" : "line-clamp-2")}>
          {name}
        </p>
        <p title={sku} className="cart-code truncate">
          {sku}
        </p>
        {details && <div className="cart-details">{details}</div>}
      </div>
      <div className="product-pricing">
        <div className="min-w-0">
          <div className="font-strong">{tightRupees(price - discount)}</div>
          <DiscountNote price={price} discount={discount} />
          {priceNote}
        </div>
        <div className="flex flex-none flex-wrap items-center justify-end gap-1.5">
          {layout === "row" && low}
          {action}
        </div>
      </div>
      {footer && <div className="product-footer">{footer}</div>}
    </div>
  );
}
