/*
 * Builds a small shop of a chosen trade from dice and lets it change as a real one would, by
 * receiving and removing packs. The constructor stocks each product, and work then takes random
 * steps through the same code that plans deliveries and deletions. Removed variants stay in the
 * list with their mark, so its length only grows; ids, codes and serials are counted from that
 * length. A separate function writes expiry dates in the various ways of packs.
 */
import { removeVariants } from "../../../events/productRemoval";
import type { ProductHeader, Variant } from "../../../records/product";
import type { Dice } from "../../../testing/dice";
import { packLike } from "../../newPack";

/** What tells the packs of a trade apart, and the columns that say so. */
export const TRADES = {
  pharmacy: { batch_no: "Batch No", expiry_date: "Exp" },
  agri: { pack_size: "Packing", batch_no: "Lot No", expiry_date: "Expiry" },
  grocery: { pack_size: "Pack Size", expiry_date: "Best Before" },
  electronics: { spec: "Spec", serial_imei: "IMEI" },
} satisfies Record<string, Record<string, string>>;
export type Trade = keyof typeof TRADES;

const NAMES = ["Panadol", "Surf Excel", "Galaxy A15", "Olper's Milk"];
const SIZES = ["250 ml", "1 L", "6/128"];
const BATCHES = ["2027-01-A", "2027-01-B", "B7", "007", "PN12", "12E4", "2-27"];
/** Months as people and as lists have entered them, and the days of what keeps for weeks. */
const EXPIRIES = ["2028-05-31", "2028-06", "2029-01-31", "2027-11", "2027-02-17", "2027-02-21"];

const NOW = "2026-12-30T10:00:00.000Z";

/** A shop that receives and deletes at random. */
export class RandomShop {
  products: readonly ProductHeader[];
  variants: Variant[] = [];

  constructor(
    readonly trade: Trade,
    readonly dice: Dice,
  ) {
    const { below, pick } = dice;
    this.products = NAMES.map((name, at) => {
      const attributes = "batch_no" in TRADES[trade] && below(2) > 0 ? { gtin: `896400010001${at}` } : {};
      return { id: at + 1, name, brand: "", status: "Active", attributes } as ProductHeader;
    });
    for (const { id: productId } of this.products) {
      const isSized = trade !== "pharmacy";
      for (const size of SIZES.slice(0, isSized ? 1 + below(3) : 1)) {
        // For a pharmacy this is false, and spreading false adds nothing.
        const ofSize = isSized && { [trade === "electronics" ? "spec" : "pack_size"]: size };
        const sku = pick([`896410010${1000 + this.variants.length}`, this.#ownCode()]);
        this.#add({ productId, sku, barcode: sku, attributes: { ...ofSize, ...this.newBatch(productId) } });
      }
    }
  }

  get live(): Variant[] {
    return this.variants.filter(({ deletedAt }) => !deletedAt);
  }

  work() {
    const { below } = this.dice;
    for (let left = below(6); left > 0; left -= 1) {
      // With fewer than three live packs the shop only receives, so a removal has at least three
      // to pick from.
      if (below(3) > 0 || this.live.length < 3) this.#receive();
      else this.#remove();
    }
  }

  #ownCode = () => String(1001 + this.variants.length);

  #add(pack: Partial<Variant>) {
    const id = this.variants.length + 1;
    const figures = { price: 100 + id, cost: 80, discount: 0, lowStockLimit: 0 };
    // The stock comes after the spread because packLike gives 0, and a received pack must count as
    // one in stock.
    this.variants.push({ id, ...figures, status: "Active", ...pack, stock: 1 } as Variant);
  }

  newBatch(productId: number): Record<string, string> {
    const { pick } = this.dice;
    // The count of variants keeps each serial different, and the sum stays at 15 digits, which
    // labels write as an IMEI.
    if (this.trade === "electronics") return { serial_imei: String(356938035640000 + this.variants.length) };
    const known = this.variants.filter((each) => each.productId === productId);
    // Numbers of deleted batches are left out too, since known is taken from all variants of the
    // product.
    const number = BATCHES.filter((each) => known.every(({ attributes }) => attributes?.batch_no !== each));
    // Urea has no lot.
    const isNumbered = this.trade === "pharmacy" || (this.trade === "agri" && productId > 1);
    return { ...(isNumbered && { batch_no: pick(number) }), expiry_date: pick(EXPIRIES) };
  }

  #receive() {
    const like = this.dice.pick(this.live);
    const attributes = this.newBatch(like.productId);
    const own = { sku: attributes.serial_imei ?? this.#ownCode(), barcode: "", cost: 90, attributes };
    // packLike returns no productId, so it is added here.
    this.#add({ ...packLike(like, own, "2026-12-30"), productId: like.productId });
  }

  #remove() {
    const request = { id: "", at: NOW, variantIds: [this.dice.pick(this.live).id], userName: "" };
    const { changes } = removeVariants.plan(request, this as never, new Date(NOW));
    // Rows are replaced in place by id, which keeps order and length; without newer rows the list
    // stays as it was.
    const changed = <Row extends { id: number }>(rows: readonly Row[], newer: readonly Row[] = []) =>
      rows.map((row) => newer.find(({ id }) => id === row.id) ?? row);
    this.products = changed(this.products, changes?.pos_products?.upsert);
    this.variants = changed(this.variants, changes?.pos_variants?.upsert);
  }
}

const MONTHS = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"];

/** An expiry as it stands on packs, in one of several ways. */
export function printed(expiry: string, way: number): string {
  // A date without a day gets 31 and so takes the month forms below, as does any day from 28 on.
  const [year = "", month = "", day = "31"] = expiry.split("-");
  const name = MONTHS[Number(month) - 1];
  // "2027-02-17" becomes "17/02/2027" for way 1 and "17-Feb-27" for way 2.
  if (Number(day) < 28) return [expiry, `${day}/${month}/${year}`, `${day}-${name}-${year.slice(2)}`][way % 3] ?? "";
  const months = [`${month}/${year.slice(2)}`, `${month}/${year}`, `${name}-${year.slice(2)}`, `${year}-${month}`];
  // "2028-06" gives "06/28" for way 0 and "Jun-28" for way 2; a way above 3 writes the first of
  // the month, "2028-06-01".
  return months[way] ?? `${year}-${month}-01`;
}
