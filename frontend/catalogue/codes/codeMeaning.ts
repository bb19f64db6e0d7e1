import { lastDay, SCALE_CODE } from "../../../shared/catalogue/batches";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { ean13CheckDigit } from "../../../shared/catalogue/ean13CheckDigit";
import { fefo } from "../../../shared/catalogue/fefo";
import { packToFill } from "../../../shared/catalogue/newPack";
import { localDay } from "../../../shared/day/businessDay";
import { isExpired } from "../../../shared/day/expiry";
import { roundQty } from "../../../shared/money/quantities";
import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import { whyOffSale } from "../../../shared/sale/whyOffSale";
import { batchesWithCode } from "./codeIndex";
import { modelInBox } from "./modelInBox";

type Products = readonly CatalogueItem[];

/** What is done with the goods whose code was scanned or typed. */
export type Purpose = "sell" | "receive" | "takeBack" | "count";

/** What the label of a weighing scale says besides the article. */
export interface ScaleLabel {
  /**
   * How much of it lies in the packet. Missing where a weight says nothing of that: the label then is like the article's
   * own barcode.
   */
  weighed?: number;
  /** The price on the packet, from which `weighed` was reckoned at today's. */
  rupees?: number;
}

/** What a code means for a purpose. */
export interface CodeMeaning extends ScaleLabel {
  /** The batch that it is about; to be counted, all those between which only the pack itself decides. */
  batches: readonly [CatalogueItem, ...CatalogueItem[]];
  /** It is the label of a weighing scale. */
  isScaleLabel?: true;
  /** The pack may be of another batch: an expired one, or when it is counted any. */
  isDateOpen: boolean;
  /**
   * The phones and the like whose boxes have this code, in stock or sold: it names their model, and never one of them.
   * Whoever has to know which one asks for its number. `batches` then has a piece that came without one, else a phone that
   * stands for the model.
   */
  units?: readonly CatalogueItem[];
}

/** Whether a scale has weighed goods in a packet whose unit it can't say: the label tells the article alone. */
export const isUnitUnsaid = ({ batches: [item], isScaleLabel, weighed }: CodeMeaning): boolean =>
  isScaleLabel === true && weighed === undefined && item.loose;

/** What somebody reads who may have an expired pack in the hand. */
export const LOOK_AT_DATE = "Look at the date on the pack.";

interface Rule {
  choose(batches: Products, day: string): Products;
  /** Whether the pack may have another date than what was chosen, so that somebody has to look at it. */
  isDateOpen(batches: Products, day: string): boolean;
}

const RULES: Readonly<Record<Purpose, Rule>> = {
  sell: {
    choose: (batches, day) => oneOf(toSell(batches, day) ?? whyNone(batches, day)),
    isDateOpen: (batches, day) =>
      toSell(batches, day) !== undefined && expired(batches, day).some(({ stock }) => stock > 0),
  },
  receive: { choose: (batches) => oneOf(packToFill(batches)), isDateOpen: () => false },
  takeBack: {
    choose: (batches, day) => oneOf(toSell(batches, day) ?? packToFill(batches)),
    isDateOpen: (batches, day) => expired(batches, day).length > 0,
  },
  count: {
    choose(batches, day) {
      const onShelf = batches.filter(({ stock, expiry }) => stock > 0 || !isExpired(expiry, day));
      return onShelf.length > 0 ? onShelf : batches;
    },
    isDateOpen: (batches) => batches.length > 1,
  },
};

const oneOf = (batch: CatalogueItem | undefined): Products => (batch ? [batch] : []);

const expired = (batches: Products, day: string): Products => batches.filter(({ expiry }) => isExpired(expiry, day));

const onSale = (batches: Products, day: string): Products => batches.filter((batch) => !whyOffSale(batch, day));

const toSell = (batches: Products, day: string) => fefo(onSale(batches, day), day);

/** The batch whose reason says why none can be sold: one that is still there, else one that is sold out. */
function whyNone(batches: Products, day: string): CatalogueItem | undefined {
  const onShelf = batches.filter((batch) => {
    const reason = whyOffSale(batch, day);
    return batch.stock > 0 && (reason === "expired" || reason === "unpriced");
  });
  const reasons = [onShelf, onSale(batches, day), batches].find(({ length }) => length > 0) ?? [];
  return reasons.toSorted((a, b) => lastDay(a).localeCompare(lastDay(b)))[0];
}

/**
 * What a code means for whoever sells, receives, takes back or counts its goods; undefined for a text that is no code.
 * Labels of a weighing scale are read where its settings are given.
 */
export function codeMeaning(
  products: Products,
  code: string,
  purpose: Purpose,
  scale?: ScaleBarcodeConfig,
  day = localDay(new Date()),
): CodeMeaning | undefined {
  const found = batchesWithCode(products, code);
  const read = found.length === 0 && scale ? readScaleLabel(code, products, scale, day) : undefined;
  const { batches: inPack, ...label } = read ?? { batches: found };
  const named = found.find(({ serial }) => serial) ?? found[0];
  const model = named ? modelInBox(named, code, products) : [];
  const units = model.filter(({ serial }) => serial);
  const { choose, isDateOpen } = RULES[purpose];
  const meant = units.length > 0 ? model.filter(({ serial }) => !serial) : inPack;
  const [first, ...others] = choose(meant.length > 0 ? meant : oneOf(packToFill(units)), day);
  if (!first) return undefined;
  return {
    batches: [first, ...others],
    ...(read && { ...label, isScaleLabel: true }),
    isDateOpen: isDateOpen(meant, day),
    ...(units.length > 0 && { units }),
  };
}

/**
 * A weighing scale's label: two digits of prefix, five of the item's code, five of grams or rupees, a check digit. The
 * rupees are reckoned at the price of the batch that is sold.
 */
export function readScaleLabel(
  code: string,
  products: Products,
  scale: ScaleBarcodeConfig,
  day = localDay(new Date()),
): (ScaleLabel & { batches: Products }) | undefined {
  if (!scale.enabled || !/^\d{13}$/.test(code) || !code.startsWith(scale.prefix)) return undefined;
  if (Number(code[12]) !== ean13CheckDigit(code.slice(0, 12))) return undefined;

  const itemCode = code.slice(2, 7);
  const asWritten = batchesWithCode(products, itemCode, SCALE_CODE);
  const batches = asWritten.length > 0 ? asWritten : batchesWithCode(products, String(Number(itemCode)), SCALE_CODE);
  const [sold] = RULES.sell.choose(batches, day);
  const value = Number(code.slice(7, 12));
  if (!sold || value === 0) return undefined;
  if (scale.value === "weight") return { batches, weighed: weightOnLabel(sold, value) };
  // A price says nothing of goods that have none: the code alone counts.
  if (!(sold.price > 0)) return { batches };
  const quantity = value / (sold.price - sold.discount);
  const weighed = sold.loose ? roundQty(quantity) : Math.max(1, Math.round(quantity));
  return Number.isFinite(weighed) && weighed > 0 ? { batches, weighed, rupees: value } : undefined;
}

/** How many grams or millilitres there are in one of a unit. Loose goods without a unit are sold by the kilo. */
const SCALE_UNITS: Readonly<Record<string, number>> = {
  gram: 1,
  ml: 1,
  kg: 1_000,
  kgs: 1_000,
  kilo: 1_000,
  "": 1_000,
  litre: 1_000,
};

/**
 * What a weight that stands on a scale's label means as a quantity of an article. It means none of goods that are sold
 * whole, whose unit tells the size of the pack, and none in a unit that no scale weighs in, such as the pao.
 */
function weightOnLabel({ loose, unit }: Pick<CatalogueItem, "loose" | "unit">, grams: number) {
  const inOne = loose ? SCALE_UNITS[unit.trim().toLowerCase()] : undefined;
  return inOne && roundQty(grams / inOne);
}
