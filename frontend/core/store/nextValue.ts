/** What a setter takes, like those of React: the next value, or how it follows from the present one. */
export type NextValue<Value> = Value | ((current: Value) => Value);

export const resolved = <Value, Current>(next: Value | ((current: Current) => Value), current: Current): Value =>
  typeof next === "function" ? (next as (current: Current) => Value)(current) : next;
