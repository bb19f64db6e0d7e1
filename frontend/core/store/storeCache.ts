import type { SentList, StartUpData } from "../../../shared/bridge/storeChannel";
import { StoredJson } from "./storedJson";

/**
 * What is known of a key that the store holds: its value, that the value is out of date, or that nobody has asked for
 * it yet because it is large and rarely read.
 */
type Knowledge = "held" | "changed" | "lazy";

/**
 * The stored values as this window knows them. Requests and changes are numbered by one running clock, so that an
 * answer that overlapped a change is recognised and never kept.
 */
class StoreCache {
  #clock = 0;
  /** The last version seen of each key, also after it went out of date: the same text keeps its parsed value. */
  readonly #versions = new Map<string, StoredJson>();
  /** The moment of the request that each held version answers. */
  readonly #readAt = new Map<string, number>();
  readonly #changedAt = new Map<string, number>();
  #allChangedAt = 0;
  /** Absent until the first load and after a restore. */
  #keys: Map<string, Knowledge> | null = null;
  #lazyKeys: ReadonlySet<string> = new Set();
  /** Whether a key that is not listed is known to be missing in the store. */
  #complete = false;

  get loaded(): boolean {
    return this.#keys !== null;
  }

  /** A moment for a request that is about to be sent. */
  tick(): number {
    this.#clock += 1;
    return this.#clock;
  }

  changedSince(key: string, moment: number): boolean {
    return Math.max(this.#changedAt.get(key) ?? 0, this.#allChangedAt) > moment;
  }

  isLazy(key: string): boolean {
    return this.#lazyKeys.has(key);
  }

  /** The held value, null when the store has none, undefined when the host must be asked. */
  look(key: string): StoredJson | null | undefined {
    const known = this.#keys?.get(key);
    if (known === "held") return this.#versions.get(key);
    return known || !this.#complete ? undefined : null;
  }

  /** The last value seen, even when it may be out of date. */
  lastKnown(key: string): StoredJson | null {
    return this.#versions.get(key) ?? null;
  }

  /** Lets a value that was just written and read back unchanged keep its parsed form. */
  adopt(key: string, written: StoredJson): void {
    if (this.#versions.get(key)?.text === written.text) this.#versions.set(key, written);
  }

  /** Takes the host's answer to a read sent at this moment. Answers the newest: a later read may have come first. */
  keep(key: string, text: string | SentList | null, sentAt: number): StoredJson | null {
    if (sentAt >= (this.#readAt.get(key) ?? 0)) {
      this.#readAt.set(key, sentAt);
      if (text === null) this.#versions.delete(key);
      else if (!this.lastKnown(key)?.reads(text)) this.#versions.set(key, StoredJson.ofText(text));
    }
    const newest = this.lastKnown(key);
    if (newest) this.#keys?.set(key, "held");
    else this.#keys?.delete(key);
    return newest;
  }

  /**
   * Takes the whole store, as asked for at this moment. False when it was replaced meanwhile. Whoever reads a key whose
   * value is still to follow asks the host.
   */
  fill({ entries, lazy }: StartUpData, following: readonly string[], sentAt: number): boolean {
    if (this.#allChangedAt > sentAt) return false;
    this.#keys = new Map(lazy.map((key) => [key, "lazy"]));
    this.#lazyKeys = new Set(lazy);
    this.#complete = true;
    for (const key of following) this.#outdate(key);
    this.add(entries, sentAt);
    for (const [key, changedAt] of this.#changedAt) if (changedAt > sentAt) this.#outdate(key);
    return true;
  }

  /** Takes the values that have followed. False when the store was replaced meanwhile. */
  add(entries: Record<string, string | SentList>, sentAt: number): boolean {
    if (this.#allChangedAt > sentAt) return false;
    for (const [key, text] of Object.entries(entries)) {
      if (!this.changedSince(key, sentAt)) this.keep(key, text, sentAt);
    }
    return true;
  }

  /** The value of this key has changed: the next read asks the host. */
  drop(key: string): void {
    this.#changedAt.set(key, this.tick());
    this.#outdate(key);
  }

  #outdate(key: string): void {
    this.#keys?.set(key, this.isLazy(key) ? "lazy" : "changed");
  }

  /** Anything may have changed, keys may have come and gone. */
  dropAll(): void {
    this.#allChangedAt = this.tick();
    for (const key of this.#keys?.keys() ?? []) this.#outdate(key);
    this.#complete = false;
  }

  /**
   * Carries a change that was sent at this moment over to the held value. False when the held value is from a later
   * request and may have the change already: it is dropped then.
   */
  change(key: string, sentAt: number, apply: (held: StoredJson) => StoredJson): boolean {
    const held = this.look(key);
    const upToDate = held ? (this.#readAt.get(key) ?? 0) < sentAt : false;
    this.drop(key);
    if (!held || !upToDate) return !held;
    this.#versions.set(key, apply(held));
    this.#readAt.set(key, sentAt);
    this.#keys?.set(key, "held");
    return true;
  }

  /** The key was removed from the store. */
  remove(key: string): void {
    this.drop(key);
    this.#keys?.delete(key);
    this.#versions.delete(key);
  }

  /** The store was replaced: from now on every read asks the host. */
  unload(): void {
    this.dropAll();
    this.#keys = null;
  }
}

/** One for each window. */
export const storeCache = new StoreCache();
