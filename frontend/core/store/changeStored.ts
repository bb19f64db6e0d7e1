import { type WholeKey, wholeValue } from "../../../shared/events/writes";
import type { Stored } from "../../../shared/records/stored";
import type { StoredTexts } from "../../../shared/records/storedValues";
import { withSerializedDataWrite } from "./withSerializedDataWrite";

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
  await withSerializedDataWrite({ current: key }, (stored) => {
    const current = (stored.current ?? whenUnset) as Stored<Key>;
    const changed = next(current);
    return changed === current ? null : { sets: wholeValue(key, changed) };
  });
}
