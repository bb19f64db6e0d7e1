import { isLoose, LOOSE_STEP, roundQty } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import { priceLine } from "../../../shared/sale/prices";
import type { CatalogueItem } from "../../catalogue";

type Sold = Pick<CartLine, "unit" | "loose">;

/** What can be sold of a stock: whole pieces, or thousandths of loose goods. */
const available = (line: Sold, stock: number): number => (isLoose(line) ? roundQty(stock) : Math.floor(stock));

/** A quantity as it can be sold: thousandths of loose goods, else at least one whole piece. */
export const requested = (line: Sold, qty: number): number =>
  isLoose(line) ? roundQty(qty) : Math.max(1, Math.round(qty));

/** The key of an item's line: no two lines of a cart have the same. */
export const cartIdOf = ({ id, size }: Pick<CatalogueItem, "id" | "size">): string => `${id}-${size ?? ""}`;

/**
 * The cart with so many more of an item, as far as its stock allows; null when that changes nothing. What is on the bill
 * stays there even where the stock has become less.
 */
export function addLine(
  cart: readonly CartLine[],
  product: CatalogueItem,
  qty = 1,
  wholesale = false,
  udhaar = false,
): CartLine[] | null {
  if (!Number.isFinite(product.stock) || !Number.isFinite(qty) || product.stock <= 0 || qty <= 0) return null;
  const most = available(product, product.stock);
  const wanted = requested(product, qty);
  if (most <= 0 || wanted <= 0) return null;

  const cartId = cartIdOf(product);
  const present = cart.find((line) => line.cartId === cartId);
  if (!present) return [...cart, newLine(cartId, product, Math.min(most, wanted), wholesale, udhaar)];
  const quantity = roundQty(Math.max(present.quantity, Math.min(most, present.quantity + wanted)));
  return quantity === present.quantity ? null : withQuantity(cart, present, quantity);
}

function newLine(
  cartId: string,
  product: CatalogueItem,
  quantity: number,
  wholesale: boolean,
  udhaar: boolean,
): CartLine {
  const line: CartLine = {
    cartId,
    productId: product.id,
    name: product.name,
    sku: product.sku,
    barcode: product.barcode || product.sku,
    brand: product.brand,
    category: product.category,
    size: joined(product.size, product.variantLabel),
    displayVariant: joined(product.size, product.baseLabel),
    colors: [product.color],
    image: product.image,
    unit: product.unit || undefined,
    loose: product.loose,
    quantity,
    stock: product.stock,
    lowStockLimit: product.lowStockLimit,
    batch: product.batch,
    expiry: product.expiry,
    serial: product.serial,
    warrantyMonths: product.warrantyMonths,
    formula: product.formula,
    cartonQty: product.cartonQty,
    packName: product.packName,
    rx: product.rx || undefined,
    agri: product.agri,
    price: product.price,
    originalPrice: product.price,
    discount: product.discount,
    baseDiscount: product.discount,
    wholesalePrice: product.wholesalePrice,
    udhaarPrice: product.udhaarPrice,
  };
  return priceLine(line, wholesale, udhaar);
}

const joined = (...words: string[]): string => words.filter((word) => word && word !== "No Size").join(" · ");

/**
 * Puts a removed line back where it was, or onto the line that has taken its place since. There it can be that the stock
 * doesn't allow all of it.
 */
export function restoreCartLine(cart: readonly CartLine[], removed: CartLine, index: number): CartLine[] {
  const present = cart.find((line) => line.cartId === removed.cartId);
  if (!present) return [...cart.slice(0, index), removed, ...cart.slice(index)];
  const both = roundQty(present.quantity + removed.quantity);
  const most = Math.max(present.quantity, present.stock ?? both);
  return withQuantity(cart, present, Math.min(most, both));
}

/** One step more or less of a line. Less never removes it, more never goes beyond its stock. */
export function stepLine(cart: readonly CartLine[], cartId: string, change: number): CartLine[] {
  return changeLine(cart, cartId, (line) => {
    const step = isLoose(line) ? LOOSE_STEP : 1;
    const least = isLoose(line) ? Math.min(LOOSE_STEP, line.quantity) : 1;
    const quantity = Math.max(least, roundQty(line.quantity + change * step));
    return change > 0 && quantity > (line.stock ?? quantity) ? line.quantity : quantity;
  });
}

/** A typed quantity, as far as the line's stock allows; less always. What is no quantity changes nothing. */
export function setLineQty(cart: readonly CartLine[], cartId: string, value: number): CartLine[] {
  return changeLine(cart, cartId, (line) => {
    if (!Number.isFinite(value) || value <= 0) return line.quantity;
    const wanted = requested(line, value);
    const most = Math.max(line.quantity, available(line, line.stock ?? wanted));
    return wanted > 0 ? Math.min(wanted, most) : line.quantity;
  });
}

/**
 * A line as it will be with the quantity that is still being typed. Of a batch there may be more in the next one, which
 * only leaving the field finds out.
 */
export function lineAsTyped(line: CartLine, value: number): CartLine {
  const { batch, expiry, serial } = line;
  const free = (batch || expiry) && !serial ? { ...line, stock: undefined } : line;
  const [typed = line] = setLineQty([free], line.cartId, value);
  return typed.quantity === line.quantity ? line : { ...line, quantity: typed.quantity };
}

function changeLine(cart: readonly CartLine[], cartId: string, quantityOf: (line: CartLine) => number): CartLine[] {
  const line = cart.find((each) => each.cartId === cartId);
  return line ? withQuantity(cart, line, quantityOf(line)) : [...cart];
}

/** The other lines, and this one where its quantity stays, remain the same objects. */
function withQuantity(cart: readonly CartLine[], changed: CartLine, quantity: number): CartLine[] {
  return cart.map((line) => (line === changed && quantity !== line.quantity ? { ...line, quantity } : line));
}
