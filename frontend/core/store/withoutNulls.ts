const tidied = new WeakMap<readonly unknown[], readonly unknown[]>();

/**
 * A stored value; a list without the nulls that an old backup can have among its records: one of them would take down
 * every page that reads the list. The same list gives the same answer.
 */
export function withoutNulls<Value>(value: Value): Value {
  if (!Array.isArray(value)) return value;
  const known = tidied.get(value);
  if (known) return known as Value;
  const tidy = value.includes(null) ? value.filter((item) => item !== null) : value;
  tidied.set(value, tidy);
  return tidy as Value;
}
