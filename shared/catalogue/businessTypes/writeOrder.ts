import { PROFILE_KEY } from "./attributeLists";

const FIRST_KEYS = ["biz_type", PROFILE_KEY];

/**
 * The entries of several storage keys in the order in which they are written: a change of the business type
 * rewrites the option lists, so that lists sent along with it must come after.
 */
export function orderedEntries<Value>(values: Readonly<Record<string, Value>>): [string, Value][] {
  const entries = Object.entries(values);
  const first = FIRST_KEYS.flatMap((key) => entries.filter(([name]) => name === key));
  return [...first, ...entries.filter(([name]) => !FIRST_KEYS.includes(name))];
}
