import type { MovementPage, MovementRow, MovementsAsked } from "../../bridge/figureMethods";
import { endOfDay, startOfDay } from "../../day/businessDay";
import { roundQty } from "../../money/quantities";
import { normalizeSearch, searchesIn, within } from "../../searchText";
import { holdsAny, lineParts, searchLines, wordParts } from "../../searchWords";

/** A bill, a return, or a movement by itself: what its rows have in common. */
export interface MovementSource {
  kind: "sale" | "ret" | "move";
  id: string;
  /** In milliseconds. */
  time: number;
  /** Where it stands in its own list, for those of the same moment. */
  place: number;
  type: string;
  ref: string;
  /** The customer, or who did it. */
  party: string;
  /** The article of a movement by itself: its row is called as the article is now. */
  productId?: number;
}

/** What tells a sold article from the others of its product, or where to read that. */
type Variant = string | number;

export const NONE = "—";
const KINDS = ["sale", "ret", "move"];
const SPARE = 1.5;

/** Numbers in a row, which need a tenth of the memory of a list. */
class Numbers<Kind extends Uint32Array | Float64Array> {
  values: Kind;
  length = 0;
  readonly #make: (length: number) => Kind;

  constructor(make: (length: number) => Kind) {
    this.#make = make;
    this.values = make(1_024);
  }

  add(value: number): void {
    if (this.length === this.values.length) {
      const longer = this.#make(Math.ceil(this.length * SPARE));
      longer.set(this.values);
      this.values = longer;
    }
    this.values[this.length++] = value;
  }
}

const counts = () => new Numbers((length) => new Uint32Array(length));

/** Texts that come again and again, each kept once. */
class Texts {
  readonly all: string[] = [];
  readonly #places = new Map<string, number>();

  placeOf(text: string): number {
    const known = this.#places.get(text);
    if (known !== undefined) return known;
    this.#places.set(text, this.all.length);
    return this.all.push(text) - 1;
  }

  find = (text: string): number => this.#places.get(text) ?? -1;
}

/**
 * Everything that changed the stock: a shop's history has a million rows, which are searched and summed here for every
 * letter that somebody types. Sales and returns are shown by their bills, so that the movements they have also written
 * are left out by whoever fills it.
 */
export class MovementList {
  readonly #sources: MovementSource[] = [];
  readonly #names = new Texts();
  readonly #codes = new Texts();
  /** The rows of movements by themselves. */
  readonly #ofArticles: number[] = [];
  /** What goes by a code mostly has the same name as the last time: looking that up takes longer than all the rest. */
  readonly #lastNames: { name: string; place: number }[] = [];
  readonly #variants: Variant[] = [];
  readonly #sourceOf = counts();
  readonly #nameOf = counts();
  readonly #codeOf = counts();
  readonly #quantities = new Numbers((length) => new Float64Array(length));
  readonly #readVariants: (places: readonly number[]) => ReadonlyMap<number, string>;
  /** What the references are found by, for the first search. */
  readonly #refs: string[] = [];
  #newestFirst: Uint32Array | undefined;

  constructor(readVariants: (places: readonly number[]) => ReadonlyMap<number, string> = () => new Map()) {
    this.#readVariants = readVariants;
  }

  get length(): number {
    return this.#quantities.length;
  }

  /** Answers its number, for its rows. */
  addSource(source: MovementSource): number {
    return this.#sources.push(source) - 1;
  }

  add(source: number, name: string, sku: string, quantity: number, variant: Variant = ""): void {
    const code = this.#codes.placeOf(sku);
    if (this.#lastNames[code]?.name !== name) this.#lastNames[code] = { name, place: this.#names.placeOf(name) };
    this.#sourceOf.add(source);
    this.#codeOf.add(code);
    this.#nameOf.add(this.#lastNames[code]?.place ?? 0);
    this.#quantities.add(quantity);
    this.#variants.push(variant);
    if (this.#sources[source]?.kind === "move") this.#ofArticles.push(this.length - 1);
    this.#newestFirst = undefined;
  }

  /** Calls the rows of movements by themselves as their articles are called now. */
  nameArticles(articles: readonly { id: number; name: string; sku: string }[]): void {
    const known = new Map(articles.map((article) => [String(article.id), article]));
    for (const row of this.#ofArticles) {
      const { productId } = this.#sources[this.#sourceOf.values[row] as number] as MovementSource;
      const { name, sku } = known.get(String(productId)) ?? { name: "(Unknown)", sku: NONE };
      this.#nameOf.values[row] = this.#names.placeOf(name);
      this.#codeOf.values[row] = this.#codes.placeOf(sku);
    }
  }

  page(asked: MovementsAsked, isKnownName: (name: string) => boolean): Omit<MovementPage, "isEmpty"> {
    const rows = this.#find(asked);
    const { page, pageSize, product } = asked;
    const last = Math.max(1, Math.ceil(rows.length / pageSize));
    const start = (Math.min(page, last) - 1) * pageSize;
    return {
      count: rows.length,
      rows: this.#shown(rows.subarray(start, start + pageSize), product),
      totals: this.#totals(rows),
      otherNames: this.#usedNames().filter((name) => !isKnownName(name)),
    };
  }

  #usedNames(): string[] {
    const isUsed = new Uint8Array(this.#names.all.length);
    for (const name of this.#nameOf.values.subarray(0, this.length)) isUsed[name] = 1;
    return this.#names.all.filter((_, place) => isUsed[place]);
  }

  /** By their sources first, which are a third as many and stand nearly in order already. */
  #order(): Uint32Array {
    if (this.#newestFirst) return this.#newestFirst;
    const sources = this.#sources;
    const sorted = sources.map((_, place) => place).sort((one, other) => byTime(sources[one], sources[other]));
    const starts = new Uint32Array(sources.length + 1);
    const { values: sourceOf } = this.#sourceOf;
    const sizes = new Uint32Array(sources.length);
    for (const source of sourceOf.subarray(0, this.length)) sizes[source] = (sizes[source] as number) + 1;
    let start = 0;
    for (const source of sorted) {
      starts[source] = start;
      start += sizes[source] as number;
    }
    const order = new Uint32Array(this.length);
    for (let row = 0; row < this.length; row += 1) {
      const source = sourceOf[row] as number;
      const place = starts[source] as number;
      order[place] = row;
      starts[source] = place + 1;
    }
    this.#newestFirst = order;
    return order;
  }

  #find({ product, type, from, to, until, search: typed }: MovementsAsked): Uint32Array {
    const first = startOfDay(from) || Number.NEGATIVE_INFINITY;
    const last = Math.min(until ?? Number.POSITIVE_INFINITY, endOfDay(to) || Number.POSITIVE_INFINITY);
    const { values: sourceOf } = this.#sourceOf;
    const { values: nameOf } = this.#nameOf;
    let rows = this.#order();
    if (product) {
      const name = this.#names.find(product);
      rows = picked(rows, (row) => nameOf[row] === name);
    }
    if (type || from || to || until !== undefined) {
      const isShown = this.#sources.map(
        (source) => source.time >= first && source.time <= last && (!type || source.type === type),
      );
      rows = picked(rows, (row) => isShown[sourceOf[row] as number] === true);
    }
    const search = normalizeSearch(typed);
    if (!search) return rows;
    const found = this.#search(rows, search);
    return found.length > 0 ? found : this.#search(rows, within(search));
  }

  /** Looks at each text once, however many rows have it. */
  #search(among: Uint32Array, search: string): Uint32Array {
    for (let place = this.#refs.length; place < this.#sources.length; place += 1) {
      this.#refs.push(searchLines([this.#sources[place]?.ref]));
    }
    const { values: sourceOf } = this.#sourceOf;
    const { values: nameOf } = this.#nameOf;
    const { values: codeOf } = this.#codeOf;
    const tests = searchesIn(search).map((query) => {
      const marksOf = marker(query);
      const parties = new Map<string, number>();
      const ofSource = this.#sources.map(({ party }, place) => {
        const known = parties.get(party) ?? marksOf(searchLines([party]));
        parties.set(party, known);
        return known | marksOf(this.#refs[place] as string);
      });
      const ofName = this.#names.all.map((text) => marksOf(searchLines([text])));
      const ofCode = this.#codes.all.map((text) => marksOf(searchLines([text])));
      return (row: number) =>
        ((ofSource[sourceOf[row] as number] as number) |
          (ofName[nameOf[row] as number] as number) |
          (ofCode[codeOf[row] as number] as number)) ===
        ALL;
    });
    return picked(among, (row) => tests.some((isFound) => isFound(row)));
  }

  #totals(rows: Uint32Array): MovementPage["totals"] {
    let stockIn = 0;
    let stockOut = 0;
    for (const row of rows) {
      const quantity = this.#quantities.values[row] as number;
      if (quantity > 0) stockIn += quantity;
      else stockOut -= quantity;
    }
    return { stockIn: roundQty(stockIn), stockOut: roundQty(stockOut), net: roundQty(stockIn - stockOut) };
  }

  #shown(rows: Uint32Array, product: string): MovementRow[] {
    const running = product ? this.#running(rows, product) : undefined;
    const places = [...rows].flatMap((row) => {
      const variant = this.#variants[row];
      return typeof variant === "number" ? variant : [];
    });
    const variants = this.#readVariants(places);
    return Array.from(rows, (row): MovementRow => {
      const { kind, id, time, type, ref, party, productId } = this.#sources[
        this.#sourceOf.values[row] as number
      ] as MovementSource;
      const variant = this.#variants[row] as Variant;
      return {
        // A bill can have the same article on two lines.
        id: `${kind}-${id}-${row}`,
        date: time,
        productName: this.#names.all[this.#nameOf.values[row] as number] as string,
        variant: typeof variant === "number" ? (variants.get(variant) ?? "") : variant,
        ...(productId !== undefined && { productId }),
        sku: this.#codes.all[this.#codeOf.values[row] as number] as string,
        ...{ type, ref, party },
        qty: this.#quantities.values[row] as number,
        ...(running && { running: running.get(row) }),
      };
    });
  }

  /** What was there of a product after each of these rows, which follows from all that ever happened to it. */
  #running(wanted: Uint32Array, product: string): ReadonlyMap<number, number> {
    const running = new Map<number, number>([...wanted].map((row) => [row, 0]));
    const name = this.#names.find(product);
    const order = this.#order();
    let quantity = 0;
    for (let place = order.length - 1; place >= 0; place -= 1) {
      const row = order[place] as number;
      if (this.#nameOf.values[row] !== name) continue;
      quantity = roundQty(quantity + (this.#quantities.values[row] as number));
      if (running.has(row)) running.set(row, quantity);
    }
    return running;
  }
}

/** Several times as quick as the list's own filter. */
function picked(rows: Uint32Array, isWanted: (row: number) => boolean): Uint32Array {
  const found = new Uint32Array(rows.length);
  let count = 0;
  for (const row of rows) if (isWanted(row)) found[count++] = row;
  return found.slice(0, count);
}

const byTime = (one?: MovementSource, other?: MovementSource): number =>
  one && other
    ? other.time - one.time || KINDS.indexOf(one.kind) - KINDS.indexOf(other.kind) || one.place - other.place
    : 0;

const ALL = 0x3fffffff;
const MOST_WORDS = 30;

/** Marks what of a search a text fits: all of it, or some of its words. The others may stand in another text of the row. */
function marker(query: string): (line: string) => number {
  const whole = lineParts(query);
  const words = query.split(" ").slice(0, MOST_WORDS);
  if (words.length === 1) return (line) => (holdsAny(line, whole) ? ALL : 0);
  const rest = ALL & ~((1 << (words.length - 1)) - 1);
  const marks = words.map((word, place) => ({
    parts: wordParts(word),
    mark: place === words.length - 1 ? rest : 1 << place,
  }));
  return (line) =>
    holdsAny(line, whole) ? ALL : marks.reduce((sum, { parts, mark }) => sum | (holdsAny(line, parts) ? mark : 0), 0);
}
