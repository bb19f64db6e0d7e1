import type { HostContext } from "../context";

// biome-ignore lint/suspicious/noExplicitAny: each method knows its own arguments
export type Method = (context: HostContext, ...values: any[]) => unknown;

/** Methods by their full name: `login`, `adminRecovery.create`. */
export type Methods = ReadonlyMap<string, Method>;

/** Joins what the areas serve on one channel. A name served twice stops the start. */
export function joinMethods(...areas: object[]): Methods {
  const joined = new Map<string, Method>();
  for (const [name, method] of areas.flatMap((area) => [...named(area)])) {
    if (joined.has(name)) throw new Error(`Two areas of the host serve the method ${name}.`);
    joined.set(name, method);
  }
  return joined;
}

function* named(area: object, group = ""): Generator<[string, Method]> {
  for (const [name, member] of Object.entries(area)) {
    if (typeof member === "function") yield [group + name, member];
    else yield* named(member, `${group}${name}.`);
  }
}
