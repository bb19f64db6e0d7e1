import { rowsByArticle } from "../../../shared/catalogue/articles";
import { itemTitle } from "../../../shared/catalogue/itemTitle";
import { packsLike, packToFill } from "../../../shared/catalogue/newPack";
import { phoneType } from "../../../shared/catalogue/oneUnit";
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
  /** It is this very phone or the like, by its own number. Without that, new ones of its model are meant. */
  isThisUnit?: true;
}

/** The catalogue as a purchase looks things up in it. */
export interface PurchaseGoods {
  /**
   * What can be received, by the text that an item is chosen with. Of its batches, the one to fill comes first; phones and
   * the like are named once a model.
   */
  choices: readonly Choice[];
  /** What a text means: the whole text of a choice, a code, or the name of a single item. */
  find(text: string): FoundGoods | undefined;
  /** Whether a scanner can have typed it: a name typed by hand is none, however soon Enter follows. */
  isCode(text: string): boolean;
  /** Also one that was removed since. */
  item(id: number | null): CatalogueItem | undefined;
  /** An item with its other batches or units. */
  packs(item: CatalogueItem): readonly CatalogueItem[];
  /** Of an item's batches or units the one that goods come into where nobody says which. */
  toFill(item: CatalogueItem): CatalogueItem;
  /** All rows of an item's article, which differ by their batch or number alone: one list for all of them. */
  article(id: number | null): readonly CatalogueItem[] | undefined;
  /** The model whose IMEIs begin like this one, if it is one alone. */
  ofPhoneType(imei: string): CatalogueItem | undefined;
}

/** "Galaxy A15 (Black)": new ones of the model, each with a number of its own. */
export const modelLabel = ({ name, size, color, baseLabel }: CatalogueItem): string =>
  itemTitle({ name, size, color, variantLabel: baseLabel });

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
const modelOf = choicesBy(modelLabel);

/** More of an item. */
export const moreOf = (item: CatalogueItem, weighed?: number): FoundGoods => ({
  item,
  weighed,
  isNewBatch: isExpired(item.expiry, localDay(new Date())),
});

type Rows = readonly [CatalogueItem, ...CatalogueItem[]];

/** The rows of an item, first the one that goods come into. */
function inOrder(rows: Rows): Rows {
  const first = (rows.length > 1 && packToFill(packsLike(rows[0], rows))) || rows[0];
  return first === rows[0] ? rows : [first, ...rows.filter((row) => row !== first)];
}

/** Removed goods can't be received: their codes may belong to others by now. */
export function purchaseGoods(products: readonly CatalogueItem[], scale?: ScaleBarcodeConfig): PurchaseGoods {
  const articles = rowsByArticle(products).map(inOrder);
  const byId = new Map(products.map((item) => [item.id, item]));
  const choices = new Map<string, { choice: Choice; item: CatalogueItem }>();
  for (const rows of articles) {
    // Sold phones are known by their numbers alone. A model that also came without has the name of those.
    const byQuantity = rows.filter(({ serial }) => !serial);
    for (const item of byQuantity.length > 0 ? byQuantity : rows.slice(0, 1)) {
      const choice = item.serial ? modelOf(item) : choiceOf(item);
      if (!choices.has(choice.value)) choices.set(choice.value, { choice, item });
    }
  }
  const articleOf = new Map(articles.flatMap((rows) => rows.map(({ id }) => [id, rows] as const)));
  let byPhoneType: Map<string, ReadonlySet<Rows>> | undefined;
  let units: Map<string, CatalogueItem> | undefined;
  let byName: Map<string, CatalogueItem | undefined> | undefined;

  const packs = (item: CatalogueItem) => packsLike(item, itemsOfProduct(products, item.headerId));
  const toFill = (item: CatalogueItem) => packToFill(packs(item)) ?? item;
  const named = (key: string) => {
    byName ??= itemsByName(articles.map(([first]) => first));
    const item = byName.get(key);
    return item && moreOf(item);
  };
  const coded = (key: string) => {
    const meaning = codeMeaning(products, key, "receive", scale);
    if (!meaning) return undefined;
    const [item] = meaning.batches;
    if (item.serial && !meaning.units) return { ...moreOf(item), isThisUnit: true as const };
    return moreOf(item, isUnitUnsaid(meaning) ? 0 : meaning.weighed);
  };
  return {
    choices: [...choices.values()].map(({ choice }) => choice),
    find(text) {
      const key = normalizeSearch(text);
      const chosen = choices.get(text);
      if (chosen) return moreOf(chosen.item);
      // The text of a row that has this very phone.
      units ??= new Map(articles.flat().flatMap((item) => (item.serial ? [[productLabel(item), item]] : [])));
      const unit = units.get(text);
      if (unit) return { ...moreOf(unit), isThisUnit: true };
      return key ? (coded(key) ?? named(key)) : undefined;
    },
    isCode: (text) => coded(normalizeSearch(text)) !== undefined,
    item: (id) => (id === null ? undefined : byId.get(id)),
    packs,
    toFill,
    article: (id) => (id === null ? undefined : articleOf.get(id)),
    ofPhoneType(imei) {
      byPhoneType ??= rowsByPhoneType(articles);
      const [rows, ...others] = byPhoneType.get(phoneType(imei) ?? "") ?? [];
      const unit = others.length > 0 ? undefined : rows?.find(({ serial }) => serial);
      return unit && toFill(unit);
    },
  };
}

function rowsByPhoneType(articles: readonly Rows[]): Map<string, ReadonlySet<Rows>> {
  const byType = new Map<string, Set<Rows>>();
  for (const rows of articles) {
    for (const { serial = "" } of rows) {
      const type = phoneType(serial);
      if (type) byType.set(type, (byType.get(type) ?? new Set()).add(rows));
    }
  }
  return byType;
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
