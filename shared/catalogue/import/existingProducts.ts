import { digitsKept, isCut, isMadeOf, longNumber } from "../../import/madeOf";
import { readNumber } from "../../import/numberText";
import { isLooseProduct } from "../../money/quantities";
import type { Piecewise } from "../../piecewise";
import type { ProductHeader, Variant } from "../../records/product";
import { normalizeSearch } from "../../searchText";
import { barcodeKey } from "../barcodes";
import { codeLike, MAKERS_CODE } from "../batches";
import { type AttributeField, getBusinessType } from "../businessTypes";
import { isOfBatch, isSamePack, NOT_COMPARED } from "../itemFields";
import { variantToFill } from "../newPack";
import { IMEI, isSameModel, serialOf } from "../oneUnit";
import { plainSize, SIZE_KEYS, sizesIn, withPlainSize } from "../sizes";
import { addTo } from "./addTo";
import { BatchIndex, namedBy, namesOther, OWN_NUMBERS, ownNumbers, withoutOtherDay } from "./batchIndex";
import { type Fits, fitsIn, fitsSize, isMade, isOpen, isSame } from "./fits";
import { isTitleOf } from "./isTitleOf";
import { canShareCode, ItemBatches, itemKey } from "./itemBatches";
import { NameIndex, wordedCodes } from "./nameIndex";
import { isSizeField, type RowFields, sizeAttributeKey, UNIT, VARIANT_ATTR } from "./productFields";

/** What a row means of what the shop has. */
export interface RowMeaning {
  /** The variant that it means; none when it is a new one. */
  saved?: Variant;
  /** Whether only its code is the row's, one of those that each shop gives by itself: then it is another article. */
  isOtherName?: boolean;
  /** Whether others of the shop have its code, too, or the same digits after zeros: of two such rows nobody knows which is which. */
  hasTwin?: boolean;
  /** What it says of the goods and the shop doesn't yet, such as their size. */
  unsaid?: string;
  /** Whether it says nothing that tells one of several batches from the others. */
  isAnyBatch?: boolean;
  /** All phones of the model that it has a new price for. */
  units?: readonly Variant[];
  /** Why nobody can tell, and between which variants. */
  doubt?: { issue: string; variants: readonly Variant[] };
}

const NEW: RowMeaning = {};

/** So many of one name are looked through by their numbers alone. */
const MANY = 100;

/** Variants as the rows of a spreadsheet find them. */
export class SavedProducts {
  readonly #products = new Map<number, ProductHeader>();
  /** By sku and by barcode, as the shop compares codes. */
  readonly #byCode = new Map<string, Variant[]>();
  /** By the barcode of their box, where none has it itself: so a scan finds them, too. */
  readonly #byBox = new Map<string, Variant[]>();
  /** By codes of digits as a spreadsheet program gives them back, where that changes them. */
  readonly #byDigits = new Map<string, Variant[]>();
  readonly #names = new NameIndex();
  readonly #ofItems = new ItemBatches();
  readonly #batches = new BatchIndex();
  /** The products of the phones in stock, by their IMEIs. */
  readonly #phones = new Map<string, ProductHeader>();
  readonly #attributes: readonly AttributeField[];
  readonly #numbers: ReadonlySet<string>;
  readonly #sizeKey: string | undefined;

  private constructor(businessTypeId: string | null) {
    this.#attributes = getBusinessType(businessTypeId).variantAttributes;
    const numbers = this.#attributes.filter(({ kind }) => kind === "number");
    this.#numbers = new Set(numbers.map(({ key }) => VARIANT_ATTR + key));
    this.#sizeKey = sizeAttributeKey(businessTypeId);
  }

  static *of(
    products: readonly ProductHeader[],
    variants: readonly Variant[],
    businessTypeId: string | null,
  ): Piecewise<SavedProducts> {
    const saved = new SavedProducts(businessTypeId);
    for (const product of products) saved.#products.set(Number(product.id), product);
    for (const variant of variants) {
      yield;
      saved.#add(variant);
    }
    for (const variant of variants) {
      yield;
      const box = saved.#boxOf(variant);
      if (!saved.#byCode.has(box)) saved.#addCode(saved.#byBox, box, variant);
    }
    return saved;
  }

  #add(variant: Variant): void {
    for (const code of new Set([variant.sku, variant.barcode].map(barcodeKey))) {
      this.#addCode(this.#byCode, code, variant);
    }
    this.#batches.add(variant);
    const product = this.productOf(variant);
    if (!product) return;
    if (variant.stock > 0 && IMEI.test(serialOf(variant))) this.#phones.set(serialOf(variant), product);
    const item = itemKey(variant, product);
    this.#ofItems.add(variant, item);
    const isUncoded = codeLike(variant, MAKERS_CODE) === undefined && !MAKERS_CODE.test(this.#boxOf(variant));
    this.#names.add(product.name, variant, { item, isUncoded, unit: product.attributes?.unit });
  }

  #addCode(index: Map<string, Variant[]>, code: string, variant: Variant): void {
    if (!code) return;
    addTo(index, code, variant);
    for (const kept of new Set(digitsKept(code))) if (kept !== code) addTo(this.#byDigits, kept, variant);
  }

  /** What all batches of a medicine have on their boxes. */
  #boxOf(variant: Variant): string {
    return barcodeKey(this.productOf(variant)?.attributes?.gtin);
  }

  /** The name of the product under which a phone is in stock. */
  stockedAs = (imei: string): string | undefined => this.#phones.get(imei)?.name;

  productOf({ productId }: Variant): ProductHeader | undefined {
    return this.#products.get(Number(productId));
  }

  /** The one with its barcode, or without one the only one that its name, options and brand fit. */
  meaningOf(fields: RowFields): RowMeaning {
    return fields.sku ? this.#withCode(fields.sku, fields) : this.#withOptions(fields);
  }

  /** Whether a row means one of them, or can mean several. */
  has(fields: RowFields): boolean {
    if (!fields.sku) return this.#amongAlike(this.#namesakes(fields), fields) !== undefined;
    const { saved, isOtherName } = this.#withCode(fields.sku, fields);
    return Boolean(saved && !isOtherName && (!namesOther(saved, fields) || this.batchOf(saved, fields)));
  }

  /** The batch of the same item, or the phone, that a row names. */
  batchOf(variant: Variant, fields: RowFields): Variant | undefined {
    const product = this.productOf(variant);
    return product && this.#batches.find(product, variant, fields);
  }

  /**
   * The other batches that a row can mean by the barcode that the maker prints on the packs of all of them. One with a code of
   * the shop's own means just that batch, and one that is called by its day, too.
   */
  sharingCode(variant: Variant, { sku = "", name = "" }: RowFields): Variant[] {
    const product = this.productOf(variant);
    if (!product || !(MAKERS_CODE.test(barcodeKey(sku)) || isCut(sku))) return [];
    const isTitled = isTitleOf(name, product, variant);
    return this.#ofItems
      .beside(variant, itemKey(variant, product))
      .filter((other) => canShareCode(other, variant) && (!isTitled || isTitleOf(name, product, other)));
  }

  /**
   * Another batch, or phone, of the item of which a row without a barcode brings a new one: the batch that expires last, or
   * the newest phone. Nothing where several products are called so.
   */
  itemOfNew({ name, brand, sku, ...fields }: RowFields, attributes: Variant["attributes"]): Variant | undefined {
    if (sku || namedBy(fields).length === 0) return undefined;
    const others = [...(this.#names.called(name)?.items.values() ?? [])].filter((variant) => {
      const product = this.productOf(variant);
      const [ofOther, unit] = [product?.brand, product?.attributes?.unit];
      const packs = [withPlainSize(attributes, fields[UNIT] || unit), withPlainSize(variant.attributes, unit)] as const;
      return (
        (!brand || !ofOther || isSame(brand)(ofOther)) &&
        isSamePack(withoutNumber(packs[0]), withoutNumber(packs[1])) &&
        Boolean(attributes?.serial_imei) === Boolean(variant.attributes?.serial_imei)
      );
    });
    return others.length === 1 ? others[0] : undefined;
  }

  /**
   * Whether a row whose code is new here is called like an article that can be the same: with a maker's barcode one of which the
   * shop has none, and with a number that somebody has given, any.
   */
  isCalledLikeOther({ sku, ...fields }: RowFields): boolean {
    if (!sku) return false;
    const kind = MAKERS_CODE.test(barcodeKey(sku)) ? "uncoded" : "items";
    const named = [this.#names.called(fields.name), this.#calledWithSize(fields)];
    const items = named.flatMap((found) => [...(found?.[kind].values() ?? [])]);
    const ofItem = Object.entries(fields).filter(([key]) => !isOfBatch(key.replace(VARIANT_ATTR, "")));
    // A phone with another number is another one.
    const others = items.filter((variant) => !(fields[SERIAL] && serialOf(variant)));
    return this.#amongAlike(others, Object.fromEntries(ofItem)) !== undefined;
  }

  /** Those that go by a name, also as a list writes it that has a line for each size: "Polo (M)". */
  #named(name = "", kind: "variants" | "worded" = "variants"): readonly Variant[] {
    const found = this.#names.called(name);
    if (found) return found[kind];
    const starts = Array.from(name.matchAll(/ \(/g), ({ index }) => name.slice(0, index));
    const titled = starts.flatMap((start) => this.#names.called(start)?.[kind] ?? []);
    return titled.filter((variant) => isTitleOf(name, this.productOf(variant), variant));
  }

  #sizeIn(fields: RowFields): string | undefined {
    return this.#sizeKey && fields[VARIANT_ATTR + this.#sizeKey];
  }

  #calledWithSize(fields: RowFields) {
    return this.#names.calledWithSize(fields.name, this.#sizeIn(fields), fields[UNIT]);
  }

  /** Those that go by a row's name. A mobile shop has thousands of one kind: only those that can have the row's IMEI. */
  #namesakes(fields: RowFields): readonly Variant[] {
    const called = this.#named(fields.name);
    const sized = this.#calledWithSize(fields)?.variants ?? [];
    const ofSize = Object.fromEntries(Object.entries(fields).filter(([key]) => isSizeField(key) || key === UNIT));
    const isApart = sized.length > 0 && this.#withSameOptions(called, ofSize, isMade).length === 0;
    const named = isApart ? sized : called;
    const [number] = OWN_NUMBERS.flatMap((key) => normalizeSearch(fields[VARIANT_ATTR + key]) || []);
    if (!number || named.length < MANY) return named;
    return [...new Set(named.map(({ productId }) => productId))].flatMap((id) => this.#batches.likely(id, number));
  }

  #withCode(written: string, fields: RowFields): RowMeaning {
    const code = barcodeKey(written);
    const exact = this.#byCode.get(code) ?? [];
    const spoilt = this.#byDigits.get(longNumber(code)) ?? [];
    const { name = "" } = fields;
    const isNamed = (variant: Variant) => {
      const product = this.productOf(variant);
      return isMade(name)(product?.name ?? "") || isTitleOf(name, product, variant);
    };
    const inBox = this.#byBox.get(code);
    if (inBox) {
      const named = inBox.filter(isNamed);
      if (named[0]) return { ...this.#amongBoxed(named, fields), hasTwin: true };
      return { ...this.#amongBoxed(inBox, fields), ...(!MAKERS_CODE.test(code) && { isOtherName: true }) };
    }
    const alike = spoilt.filter(isNamed);
    const [first, ...others] = exact.filter(isNamed);
    if (first) {
      // Older data has batches that share their barcode.
      const { saved = first, isAnyBatch } = (others.length > 0 && this.#amongAlike([first, ...others], fields)) || {};
      return { saved, isAnyBatch, hasTwin: alike.length > 0 };
    }

    // Other codes than those of digits can look like a number or a day, too.
    const isCodedLike = (variant: Variant) => wordedCodes(variant).some((each) => isMadeOf(written, each));
    // An earlier list had lost the zeros that this one has.
    const shortened = (this.#byCode.get(code.replace(/^0+(?=\d{9,}$)/, "")) ?? []).filter(isNamed);
    const likely = alike.length > 0 ? alike : shortened;
    const possible = likely[0] || exact[0] ? likely : this.#named(name, "worded").filter(isCodedLike);
    // Of the numbers of SIM cards, a spreadsheet program keeps only the digits that a whole box shares.
    if (possible.length > 1) return this.#amongAlike(possible, fields) ?? severalFit(possible, fields);
    const [saved = exact[0]] = possible;
    // Another row with the same first digits can be another article.
    if (isCut(written)) return { saved, hasTwin: true };
    const [other] = spoilt;
    const isOtherName = saved && !possible[0] && this.productOf(saved) && !MAKERS_CODE.test(code);
    if (saved || !other) return { saved, ...(isOtherName && { isOtherName }) };
    const codes = [other.sku, other.barcode, this.#boxOf(other)].map(barcodeKey);
    const whole = codes.find((each) => digitsKept(each).includes(longNumber(code)));
    const issue = `Barcode ${written} can be ${whole} of "${this.productOf(other)?.name}". Write all its digits, or the name as it is there`;
    return { doubt: { issue, variants: spoilt } };
  }

  /** The batch that a row means by the barcode of its box. Sizes can share one, and by mistake two products. */
  #amongBoxed(packs: readonly Variant[], fields: RowFields): RowMeaning {
    const known = this.#amongAlike(packs, fields);
    if (known && !known.doubt) return known;
    const options = Object.fromEntries(
      Object.entries(fields).filter(([key]) => !NOT_COMPARED.has(key.replace(VARIANT_ATTR, ""))),
    );
    // Of a batch that isn't there, the others know the price.
    const fitting = this.#withSameOptions(packs, options, isOpenBothWays);
    if (fitting[0] && isOneItem(fitting)) return anyOf(fitting);
    const issue = `The shop has barcode ${fields.sku} on the boxes of several articles. Write name and size as they are there, or the article's own code`;
    return { doubt: { issue, variants: packs } };
  }

  #withOptions(fields: RowFields): RowMeaning {
    const namesakes = this.#namesakes(fields);
    const meaning = this.#amongAlike(namesakes, fields);
    if (meaning) return meaning;

    const ofOthers = this.#withSameOptions(namesakes, withoutOtherDay(fields) ?? fields, isOpen);
    const [other] = ofOthers;
    if (!other) return NEW;
    const issue = `The shop has "${fields.name}" of the brand "${this.productOf(other)?.brand}". Write its barcode, or a longer name if this is another product`;
    return { doubt: { issue, variants: ofOthers } };
  }

  /** Which of several variants has a row's options and brand; nothing where none of them has. */
  #amongAlike(variants: readonly Variant[], fields: RowFields): RowMeaning | undefined {
    const others = withoutOtherDay(fields);
    const meaning = this.#withAll(variants, fields) ?? (others && this.#withAll(variants, others));
    return (
      meaning ??
      this.#amongUnbranded(variants, fields) ??
      this.#amongUnsized(variants, fields) ??
      this.#amongNumbered(variants, others ?? fields)
    );
  }

  #withAll(variants: readonly Variant[], fields: RowFields): RowMeaning | undefined {
    for (const fits of [isSame, isMade, isOpen]) {
      const found = this.#ofBrand(this.#withSameOptions(variants, fields, fits), fields, fits);
      if (found.length === 1) return { saved: found[0] };
      if (found.length > 1) {
        return isOneItem(found) ? anyOf(found) : (allOfModel(found, fields) ?? severalFit(found, fields));
      }
    }
    return undefined;
  }

  /** Goods that came in without their brand are known by the rest: only some of the lists with their prices name one. */
  #amongUnbranded(variants: readonly Variant[], { brand, ...fields }: RowFields): RowMeaning | undefined {
    if (!brand) return undefined;
    const unbranded = variants.filter((variant) => !this.productOf(variant)?.brand);
    const meaning = this.#amongAlike(unbranded, fields);
    return meaning && { unsaid: "brand", ...meaning };
  }

  /**
   * Goods that came in without their size are known by the rest, or the same list would bring them once more. What is sold
   * loose has none, and a bag of it is another article; so is each size of clothes, shoes and cosmetics, unless it stands in
   * the name.
   */
  #amongUnsized(variants: readonly Variant[], fields: RowFields): RowMeaning | undefined {
    const key = this.#sizeKey;
    const size = this.#sizeIn(fields);
    if (!key || !size) return undefined;
    const isUnsized = (variant: Variant) => {
      if (variant.attributes?.[key]) return false;
      const { name = "", attributes } = this.productOf(variant) ?? {};
      const ofName = [...sizesIn(name), lastWord(name)];
      return (
        ofName.includes(plainSize(size, fields[UNIT] || attributes?.unit)) ||
        (key !== "size" && !isLooseProduct(attributes))
      );
    };
    const meaning = this.#amongAlike(variants.filter(isUnsized), { ...fields, [VARIANT_ATTR + key]: "" });
    const { doubt } = meaning ?? {};
    if (!doubt) return meaning && { ...meaning, unsaid: "size" };
    return { doubt: { ...doubt, issue: `${doubt.issue}, or give them their sizes in Products first` } };
  }

  /** The batch whose number a row has, also where the row says more of it than the shop, such as its shade. */
  #amongNumbered(variants: readonly Variant[], fields: RowFields): RowMeaning | undefined {
    const numbers = Object.fromEntries(ownNumbers(fields).map((key) => [key, fields[key]]));
    if (Object.keys(numbers).length === 0) return undefined;
    const packed = variants.filter((variant) => !isLooseProduct(this.productOf(variant)?.attributes));
    const numbered = this.#withSameOptions(packed, numbers, isMade);
    const found = this.#ofBrand(this.#withSameOptions(numbered, fields, isOpenBothWays), fields, isOpen);
    if (found.length > 1) return severalFit(found, fields);
    const unsaid = this.#attributes.find(({ key }) => fields[VARIANT_ATTR + key] && !found[0]?.attributes?.[key]);
    return found[0] && { saved: found[0], unsaid: unsaid?.label.toLowerCase() };
  }

  #ofBrand(variants: readonly Variant[], { brand }: RowFields, fits: Fits): readonly Variant[] {
    return brand === undefined
      ? variants
      : variants.filter((variant) => fits(brand)(this.productOf(variant)?.brand ?? ""));
  }

  #withSameOptions(variants: readonly Variant[], fields: RowFields, fits: Fits): Variant[] {
    const options = Object.entries(fields).filter(
      ([key]) => key === "size" || (key.startsWith(VARIANT_ATTR) && !this.#numbers.has(key)),
    );
    const unit = fields[UNIT];
    return variants.filter((variant) => {
      const ofStored = this.productOf(variant)?.attributes?.unit;
      return options.every(([key, text = ""]) => {
        const fitsField = isSizeField(key) ? fitsSize(key, fits, { unit, ofStored }) : fitsIn(key, fits);
        return optionOf(key, variant).some(fitsField(text));
      });
    });
  }
}

const lastWord = (name: string): string => plainSize(name.slice(name.lastIndexOf(" ") + 1));

/** Nor does the shop say everything. */
const isOpenBothWays: Fits = (cell) => (stored) => !stored || isOpen(cell)(stored);

const SERIAL = `${VARIANT_ATTR}serial_imei`;

/** Whether packs differ by their batch alone. */
const isOneItem = ([first, ...others]: readonly Variant[]): boolean =>
  others.every((each) => each.productId === first?.productId && isSamePack(each.attributes, first.attributes));

const isOneModel = ([first, ...others]: readonly Variant[]): boolean =>
  others.every((each) => first && isSameModel(each, first));

const withoutNumber = (attributes: Variant["attributes"]) => ({ ...attributes, serial_imei: "" });

/** A row that names no batch means what came last: the first ones can be sold out. */
const anyOf = (batches: readonly Variant[]): RowMeaning => ({ saved: variantToFill(batches), isAnyBatch: true });

/**
 * A price list names phones by their model: its price is for each that the shop has of it, and for those that come next. Where
 * they sell for different ones, as a used one does, or the row brings some, nobody knows which it means.
 */
function allOfModel(found: readonly Variant[], { sku, price, stock }: RowFields): RowMeaning | undefined {
  const newest = variantToFill(found);
  if (!newest || sku || !(readNumber(price) > 0) || readNumber(stock) > 0) return undefined;
  if (!found.every(serialOf) || !isOneModel(found)) return undefined;
  const units = found.filter((unit) => unit === newest || unit.stock > 0);
  return units.every((unit) => unit.price === newest.price) ? { saved: newest, units } : undefined;
}

function severalFit(variants: readonly Variant[], { name, sku }: RowFields): RowMeaning {
  // A price list of phones names the model: no code that somebody could write means all of them.
  if (!sku && variants.every(serialOf) && isOneModel(variants)) {
    const issue = `The shop has ${variants.length} of "${name}", each with a number of its own. Write that number, or set the price of all of them in Products`;
    return { doubt: { issue, variants } };
  }
  const missing = sku ? `all of its barcode, not ${sku}` : "its barcode";
  return {
    doubt: { issue: `The shop has ${variants.length} products "${name}" that this can be. Write ${missing}`, variants },
  };
}

/** What a variant has of an option; of the plain size whatever says how large it is. */
function optionOf(key: string, { attributes }: Variant): string[] {
  const keys = key === "size" ? SIZE_KEYS : [key.slice(VARIANT_ATTR.length)];
  return keys.map((each) => String(attributes?.[each] ?? ""));
}
