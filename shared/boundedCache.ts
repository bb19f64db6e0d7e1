const LIMIT = 200_000;

/** Keeps a worked-out value; a full cache starts again empty, which is cheaper than choosing what to drop. */
export function remember<Key, Value>(cache: Map<Key, Value>, key: Key, value: Value): Value {
  if (cache.size >= LIMIT) cache.clear();
  cache.set(key, value);
  return value;
}
