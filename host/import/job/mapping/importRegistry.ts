import type { ValueKey } from "../../../../shared/records/stored";
import { IMPORT_KEYS, type ImportKey } from "../entities";
import type { StoredShop } from "../storedShop";
import { programOf } from "./externalIds";

/** Which record a source's row has become. */
export interface Reference {
  key: ImportKey;
  id: string | number;
}

export const REGISTRY_KEY = "pos_import_references" satisfies ValueKey;

/** What every import so far has made of which rows, so that none of them is imported twice. */
export class ImportRegistry {
  readonly #references: Map<string, Reference>;
  readonly #new = new Set<string>();
  /** The external ids of the imported records that exist, by list and id. */
  readonly #records = new Map<ImportKey, Map<string, string>>();

  constructor(shop: StoredShop) {
    const stored = JSON.parse(shop.database.get(REGISTRY_KEY) ?? "{}") as Record<string, Reference>;
    this.#references = new Map(Object.entries(stored).filter(([, reference]) => IMPORT_KEYS.includes(reference?.key)));
    for (const key of IMPORT_KEYS) {
      for (const { id, externalId } of shop.importedRecords(key)) this.#add(externalId, { key, id });
    }
  }

  /** Whether a program has brought anything whose external id begins like this, up to the name of its table. */
  hasImported(beginning: string, program: number): boolean {
    for (const externalId of this.#references.keys()) {
      if (externalId.startsWith(beginning) && programOf(externalId) === program) return true;
    }
    return false;
  }

  /** The numbers of the programs whose data came by a profile, or only of those that brought what counts. */
  programs(profile: string, counts: (externalId: string, key: ImportKey) => boolean = () => true): number[] {
    const found = new Set<number>();
    for (const [externalId, { key }] of this.#references) {
      if (!externalId.startsWith(`${profile}:`)) continue;
      const program = programOf(externalId);
      if (!found.has(program) && counts(externalId, key)) found.add(program);
    }
    return [...found].sort((a, b) => a - b);
  }

  /** What a program has brought into a list, as long as it exists. */
  *recordsOf(profile: string, program: number, key: ImportKey): Generator<Reference> {
    for (const [externalId, reference] of this.#references) {
      const isWanted = reference.key === key && externalId.startsWith(`${profile}:`);
      if (isWanted && programOf(externalId) === program && this.record(externalId)) yield reference;
    }
  }

  /** What is noted, whether it is still there or not: after a restore it may be gone, or another record have its id. */
  noted(externalId: string): Reference | undefined {
    return this.#references.get(externalId);
  }

  /** The record that was made of the row itself, as long as it exists. */
  record(externalId: string): Reference | undefined {
    const reference = this.#references.get(externalId);
    const isThere = reference && this.#records.get(reference.key)?.get(String(reference.id)) === externalId;
    return isThere ? reference : undefined;
  }

  /** Whether this import has brought the row. */
  isNew = (externalId: string): boolean => this.#new.has(externalId);

  addRecord(externalId: string, reference: Reference): void {
    this.#add(externalId, reference);
    this.#new.add(externalId);
  }

  /** Notes that the row has completed a record that another row has become. */
  addPart(externalId: string, reference: Reference): void {
    this.#references.set(externalId, reference);
    this.#new.add(externalId);
  }

  remove(externalId: string): void {
    const reference = this.record(externalId);
    if (reference) this.#records.get(reference.key)?.delete(String(reference.id));
    this.#references.delete(externalId);
  }

  /** The highest id that was ever given out: a record that is gone may come back under its own. */
  highestId(key: ImportKey): number {
    let highest = 0;
    for (const reference of this.#references.values()) {
      const id = reference.key === key ? Number(reference.id) : 0;
      if (Number.isSafeInteger(id) && id > highest) highest = id;
    }
    return highest;
  }

  /** Forgets all that lies in a list. */
  clear(key: ImportKey): void {
    this.#records.delete(key);
    for (const [externalId, reference] of this.#references) {
      if (reference.key === key) this.#references.delete(externalId);
    }
  }

  /** As it is stored. */
  text(): string {
    return JSON.stringify(Object.fromEntries(this.#references));
  }

  #add(externalId: string, reference: Reference): void {
    this.#references.set(externalId, reference);
    const records = this.#records.get(reference.key) ?? new Map<string, string>();
    this.#records.set(reference.key, records.set(String(reference.id), externalId));
  }
}
