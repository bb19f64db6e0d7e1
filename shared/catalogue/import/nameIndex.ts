import type { Variant } from "../../records/product";
import { normalizeSearch } from "../../searchText";
import { barcodeKey } from "../barcodes";
import { variantToFill } from "../newPack";
import { plainOption, plainSize, SIZE_KEYS } from "../sizes";

/** What goes by a name. */
class Named {
  readonly variants: Variant[] = [];
  /** Those with a code that isn't all digits. */
  readonly worded: Variant[] = [];
  /** Of each item the batch that expires last, or the newest phone. */
  readonly items = new Map<string, Variant>();
  /** Of each item one that has no maker's barcode. */
  readonly uncoded = new Map<string, Variant>();
}

interface Kind {
  item: string;
  isUncoded: boolean;
  unit: string | undefined;
}

const sizedName = (name: string, size: string, unit?: string) => plainSize(`${name} ${plainSize(size, unit)}`);

const shadedName = (name: string) => plainOption("shade", name);

/** Variants by the names of their products. A mobile shop has thousands of one name: its items are few. */
export class NameIndex {
  readonly #byName = new Map<string, Named>();
  /** By their names with the sizes in them, and the spaces, as they are compared. */
  readonly #byPlainName = new Map<string, Named>();
  /** By their names with their sizes behind. */
  readonly #bySized = new Map<string, Named>();
  /** By their names with their shades behind: the hair colour 5G isn't five grams. */
  readonly #byShade = new Map<string, Named>();

  add(name: string, variant: Variant, { item, isUncoded, unit }: Kind): void {
    const { shade = "", ...others } = variant.attributes ?? {};
    const size = SIZE_KEYS.map((key) => others[key]).find(Boolean);
    const isWorded = wordedCodes(variant).length > 0;
    const keys = [
      [this.#byName, normalizeSearch(name)],
      [this.#byPlainName, plainSize(name)],
      [this.#bySized, size && sizedName(name, size, unit)],
      [this.#byShade, !size && shade && shadedName(`${name} ${shade}`)],
    ] as const;
    for (const [index, key] of keys) {
      if (!key) continue;
      const named = index.get(key) ?? new Named();
      index.set(key, named);
      named.variants.push(variant);
      if (isWorded) named.worded.push(variant);
      if (isUncoded) named.uncoded.set(item, variant);
      const other = named.items.get(item);
      named.items.set(item, (other && variantToFill([other, variant])) ?? variant);
    }
  }

  /** Where nothing is called just so, also with the sizes in the name written otherwise: "Surf 1kg" is "Surf 1 KG". */
  called(name = ""): Readonly<Named> | undefined {
    return this.#byName.get(normalizeSearch(name)) ?? this.#byPlainName.get(plainSize(name));
  }

  /** Those whose size one list has in the name and another beside it: "Lux 100g" is "Lux" of 100 gm. */
  calledWithSize(name = "", size = "", unit?: string): Readonly<Named> | undefined {
    const apart = size && this.#byPlainName.get(sizedName(name, size, unit));
    return apart || (this.#bySized.get(plainSize(name)) ?? this.#byShade.get(shadedName(name)));
  }
}

/** The codes of a variant that can look like a number or a day without being all digits. */
export const wordedCodes = ({ sku, barcode }: Variant): string[] =>
  [sku, barcode].map(barcodeKey).filter((code) => !/^\d*$/.test(code));
