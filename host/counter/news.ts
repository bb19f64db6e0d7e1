import type { RowsFromElsewhere } from "../../shared/bridge/storeChannel";
import { keyRule } from "../../shared/records/storageKeys";
import type { PushToScreens } from "../context";
import type { Mirrored } from "../database/engine/mirrorWrites";

/** For more records of a list, the screens read all of it again. */
const FEW = 200;

/** What was copied from the shop server and the screens have not heard of yet. */
export class News {
  readonly #push: PushToScreens;
  readonly #listeners = new Set<(keys: readonly string[]) => void>();
  #changed: Mirrored = new Map();

  constructor(push: PushToScreens) {
    this.#push = push;
  }

  /** The host hears it too: which lists have changed. Answers how to end that. */
  listen(listener: (keys: readonly string[]) => void): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  add(changed: Mirrored): void {
    for (const [key, rows] of changed) {
      const known = this.#changed.get(key);
      this.#changed.set(key, this.#changed.has(key) ? joined(known, rows) : rows);
    }
  }

  tell(): void {
    if (this.#changed.size === 0) return;
    const changed = [...this.#changed];
    this.#changed = new Map();
    // What not everybody may see, the screens ask for.
    const lists = changed.filter(
      (each): each is [string, RowsFromElsewhere] => each[1] !== undefined && !keyRule(each[0]).seenOn,
    );
    const sent = lists.map(([key]) => key);
    const keys = changed.map(([key]) => key).filter((key) => !sent.includes(key));
    if (lists.length > 0) this.#push("posData.onRowsFromElsewhere", Object.fromEntries(lists));
    if (keys.length > 0) this.#push("posData.onExternalChange", keys);
    for (const listener of this.#listeners) listener(changed.map(([key]) => key));
  }
}

/** Two changes of one list; undefined where all of it is to be read again. */
function joined(before?: RowsFromElsewhere, after?: RowsFromElsewhere): RowsFromElsewhere | undefined {
  if (!before || !after || before.removed.length > 0 || before.front !== after.front) return undefined;
  if (before.ids.length + after.ids.length > FEW) return undefined;
  return {
    ids: [...before.ids, ...after.ids],
    inserted: [...before.inserted, ...after.inserted],
    rows: [...before.rows, ...after.rows],
    removed: after.removed,
    front: after.front,
  };
}
