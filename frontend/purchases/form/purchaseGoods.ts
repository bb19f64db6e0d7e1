import { rowsByArticle } from "../../../shared/catalogue/articles";
import { itemTitle } from "../../../shared/catalogue/itemTitle";
import { packsLike, packToFill } from "../../../shared/catalogue/newPack";
import { ON_BOXES } from "../../../shared/catalogue/oneUnit";
import { localDay } from "../../../shared/day/businessDay";
import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import { normalizeSearch } from "../../../shared/searchText";
import { type CatalogueItem, codeMeaning, isExpired, isUnitUnsaid, itemsOfProduct } from "../../catalogue";
import type { Choice } from "../../kit";

/** What a text means that somebody has typed or scanned. */
export interface FoundGoods {
  item: CatalogueItem;
  /** What a weighing scale has written into the code; 0 where somebody has to say how much it is. */
  weighed?: number;
  /** It has expired: what comes in now is a new batch, unless somebody says otherwise. */
  isNewBatch: boolean;
  /** Each unit has a number, and none of those that the shop knows is meant: it may have been sold long ago. */
  isNewUnit: boolean;
  /** Somebody has pointed at this very row of the catalogue. */
  isPicked?: true;
}

/** The catalogue as a purchase looks things up in it. */
export interface PurchaseGoods {
  /**
   * What can be received, by the text that an item is chosen with. Of its batches, the one to fill comes first; of phones
   * and the like the new ones.
   */
  choices: readonly Choice[];
  /** What a text means: the whole text of a choice, a code, or the name of a single item. */
  find(text: string): FoundGoods | undefined;
  isChoice(text: string): boolean;
  /** Whether a scanner can have typed it: a name typed by hand is none, however soon Enter follows. */
  isCode(text: string): boolean;
  /** Also one that was removed since. */
  item(id: number | null): CatalogueItem | undefined;
  /** An item with its other batches or units. */
  packs(item: CatalogueItem): readonly CatalogueItem[];
  /** Of an item's batches or units the one that goods come into where nobody says which. */
  toFill(item: CatalogueItem): CatalogueItem;
}

/** "Galaxy A15 (Black): new, by IMEI / serial" */
export const newUnitLabel = ({ name, size, color, baseLabel }: CatalogueItem): string =>
  `${itemTitle({ name, size, color, variantLabel: baseLabel })}: new, by IMEI / serial`;

type Described = Pick<CatalogueItem, "name" | "size" | "variantLabel" | "color" | "sku" | "barcode">;

/** "Polo Shirt — M / Navy (Barcode: MED-1001-NVY)" */
export function productLabel({ name, size, variantLabel, color, sku, barcode }: Described): string {
  const about = [size, variantLabel, color.name === "No Color" ? "" : color.name].filter(Boolean).join(" / ");
  // A former program had given the goods numbers of its own.
  const packet = barcode && barcode !== sku ? ` · ${barcode}` : "";
  return `${name}${about && ` — ${about}`} (Barcode: ${sku})${packet}`;
}

/** A sale gives a new list in which nearly all items are the old ones: their texts are made once. */
function choicesBy(labelOf: (item: CatalogueItem) => string): (item: CatalogueItem) => Choice {
  const choices = new WeakMap<CatalogueItem, Choice>();
  return (item) => {
    const known = choices.get(item);
    if (known) return known;
    const label = labelOf(item);
    const choice = { value: label, label, tail: label.length - item.name.length };
    choices.set(item, choice);
    return choice;
  };
}

const choiceOf = choicesBy(productLabel);
const newUnitOf = choicesBy(newUnitLabel);

/** An item that nobody has picked from its batches. */
export const unpicked = (item: CatalogueItem, weighed?: number): FoundGoods => ({
  item,
  weighed,
  isNewBatch: isExpired(item.expiry, localDay(new Date())),
  isNewUnit: Boolean(item.serial),
});

export const picked = (item: CatalogueItem): FoundGoods => ({ ...unpicked(item), isNewUnit: false, isPicked: true });

/** Whether a code is the number of this very unit, and not the barcode on the boxes of all: lists bring both. */
const isNumberOf = (key: string, { sku, serial = "" }: CatalogueItem): boolean =>
  serial !== "" && (normalizeSearch(serial) === key || (normalizeSearch(sku) === key && !ON_BOXES.test(key)));

/** The rows of an item, first the one that goods come into. */
function inOrder(rows: readonly [CatalogueItem, ...CatalogueItem[]]): readonly [CatalogueItem, ...CatalogueItem[]] {
  const first = (rows.length > 1 && packToFill(packsLike(rows[0], rows))) || rows[0];
  return first === rows[0] ? rows : [first, ...rows.filter((row) => row !== first)];
}

/** Removed goods can't be received: their codes may belong to others by now. */
export function purchaseGoods(products: readonly CatalogueItem[], scale?: ScaleBarcodeConfig): PurchaseGoods {
  const articles = rowsByArticle(products).map(inOrder);
  const live = articles.flat();
  const byId = new Map(products.map((item) => [item.id, item]));
  const byChoice = new Map(live.toReversed().map((item) => [choiceOf(item).value, item]));
  const models = articles.map(([first]) => first).filter(({ serial }) => serial);
  const byNewUnit = new Map(models.toReversed().map((item) => [newUnitOf(item).value, item]));
  let byName: Map<string, CatalogueItem | undefined> | undefined;

  const packs = (item: CatalogueItem) => packsLike(item, itemsOfProduct(products, item.headerId));
  const toFill = (item: CatalogueItem) => packToFill(packs(item)) ?? item;
  const named = (key: string) => {
    byName ??= itemsByName(articles.map(([first]) => first));
    const item = byName.get(key);
    return item && unpicked(item);
  };
  const coded = (key: string) => {
    const meaning = codeMeaning(products, key, "receive", scale);
    if (!meaning) return undefined;
    const [item] = meaning.batches;
    if (isNumberOf(key, item)) return picked(item);
    // The phone that has the code of the boxes is the oldest, and what it cost is long past.
    return unpicked(item.serial ? toFill(item) : item, isUnitUnsaid(meaning) ? 0 : meaning.weighed);
  };
  return {
    choices: articles.flatMap((rows) => {
      const [first] = rows;
      const isModel = first.serial !== undefined && byNewUnit.get(newUnitOf(first).value) === first;
      return [...(isModel ? [newUnitOf(first)] : []), ...rows.map(choiceOf)];
    }),
    find(text) {
      const key = normalizeSearch(text);
      const item = byChoice.get(text);
      if (item) return picked(item);
      const model = byNewUnit.get(text);
      if (model) return unpicked(model);
      return key ? (coded(key) ?? named(key)) : undefined;
    },
    isChoice: (text) => byChoice.has(text) || byNewUnit.has(text),
    isCode: (text) => coded(normalizeSearch(text)) !== undefined,
    item: (id) => (id === null ? undefined : byId.get(id)),
    packs,
    toFill,
  };
}

/** A name that several items have means none of them. */
function itemsByName(items: readonly CatalogueItem[]): Map<string, CatalogueItem | undefined> {
  const byName = new Map<string, CatalogueItem | undefined>();
  for (const item of items) {
    const key = normalizeSearch(item.name);
    byName.set(key, byName.has(key) ? undefined : item);
  }
  return byName;
}
