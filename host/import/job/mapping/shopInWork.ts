import type { StoredRecord } from "../../../../shared/records/common";
import { Refusal } from "../../../../shared/refusal";
import type { ImportKey } from "../entities";
import type { Fields, ImportedRecord } from "../importProfile";
import { isNumbered, type StoredShop } from "../storedShop";
import type { Staging } from "../writing/staging";
import type { ImportRegistry } from "./importRegistry";

/** Left free for what people enter while the import runs: their screens count on from the ids that they know. */
const SPARE_IDS = 1_000;

/** The lists that later rows refer to, whose new records stay at hand. */
const REFERRED_TO: readonly ImportKey[] = [
  "pos_categories",
  "pos_suppliers",
  "pos_customers",
  "pos_products",
  "pos_variants",
];

/** The shop as it will be after the import: what it has, and what the import adds and changes. */
export class ShopInWork {
  readonly #shop: StoredShop;
  readonly #staging: Staging;
  readonly #known = new Map<ImportKey, Map<string, ImportedRecord | undefined>>(
    REFERRED_TO.map((key) => [key, new Map()]),
  );
  readonly #added = new WeakSet<object>();
  readonly #changes = new Map<ImportedRecord, { key: ImportKey; fields: Fields }>();
  readonly #lastIds = new Map<ImportKey, number>();
  readonly #emptied = new Set<ImportKey>();

  constructor(
    shop: StoredShop,
    staging: Staging,
    readonly registry: ImportRegistry,
  ) {
    this.#shop = shop;
    this.#staging = staging;
  }

  /** Takes a list for empty from now on. */
  empty(key: ImportKey): void {
    this.#emptied.add(key);
    this.registry.clear(key);
  }

  isEmptied = (key: ImportKey): boolean => this.#emptied.has(key);

  find = (key: ImportKey, id: unknown): ImportedRecord | undefined => {
    const known = this.#known.get(key);
    const name = String(id);
    if (known?.has(name)) return known.get(name);
    const record = this.#emptied.has(key) ? undefined : this.#shop.find(key, id);
    known?.set(name, record);
    return record;
  };

  isAdded = (record: ImportedRecord): boolean => this.#added.has(record);

  /** Whether the shop has it and keeps it. */
  isStored = (key: ImportKey, id: unknown): boolean => !this.#emptied.has(key) && this.#shop.has(key, id);

  /** Whether anything, also what is about to be replaced, has this id. */
  isTaken = (key: ImportKey, id: unknown): boolean =>
    this.#known.get(key)?.get(String(id)) !== undefined || this.#shop.has(key, id);

  newId(key: ImportKey): number {
    const id = (this.#lastIds.get(key) ?? this.#highestId(key)) + 1;
    if (!Number.isSafeInteger(id)) throw new Refusal("ID range exhausted");
    this.#lastIds.set(key, id);
    return id;
  }

  #highestId(key: ImportKey): number {
    const highest = Math.max(this.#shop.highestId(key), this.registry.highestId(key));
    return isNumbered(key) ? highest + SPARE_IDS : highest;
  }

  add(key: ImportKey, record: StoredRecord): void {
    this.#staging.add(key, record);
    this.#known.get(key)?.set(String(record.id), record as ImportedRecord);
    this.#added.add(record);
  }

  change(key: ImportKey, record: ImportedRecord, fields: Fields): void {
    Object.assign(record, fields);
    const changed = this.#changes.get(record);
    if (changed) Object.assign(changed.fields, fields);
    else this.#changes.set(record, { key, fields: { ...fields } });
  }

  /** Writes the changes. Those of the shop's own records are made when everything is taken over. */
  finish(): void {
    for (const [record, { key, fields }] of this.#changes) {
      if (this.isAdded(record)) this.#staging.replace(key, record);
      else this.#staging.change(key, record.id, fields);
    }
  }

  /** The records of a list that the import has added. */
  *added(key: ImportKey): Generator<ImportedRecord> {
    for (const record of this.#known.get(key)?.values() ?? []) if (record && this.isAdded(record)) yield record;
  }
}
