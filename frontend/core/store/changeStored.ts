import { shopEvent } from "../../../shared/events/event";
import { type WholeKey, wholeValue } from "../../../shared/events/writes";
import type { Stored } from "../../../shared/records/stored";
import type { StoredTexts } from "../../../shared/records/storedValues";
import { performEvent } from "./performEvent";

type ChangeableKey = Exclude<WholeKey, keyof StoredTexts>;

/**
 * Changes a key that is kept as one value, from what is stored when the change gets its turn, or from `whenUnset`:
 * changes that are started together build on each other. The same value again writes nothing.
 */
export async function changeStored<Key extends ChangeableKey>(
  key: Key,
  whenUnset: Stored<Key>,
  next: (current: Stored<Key>) => Stored<Key>,
): Promise<void> {
  const change = shopEvent({
    asks: () => ({ current: key }),
    plan(_request: null, stored) {
      const current = (stored.current ?? whenUnset) as Stored<Key>;
      const changed = next(current);
      return { ...(changed !== current && { sets: wholeValue(key, changed) }), answer: undefined };
    },
  });
  await performEvent(change, null);
}
