/** Chance that can be had again: the same throws for the same seed. */
export function dice(seed: number) {
  let state = seed;
  /** A number from 0 to 1. */
  const roll = (): number => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  const below = (limit: number): number => Math.floor(roll() * limit);
  return {
    roll,
    below,
    pick: <const Item>(items: readonly Item[]): Item => items[below(items.length)] as Item,
    chance: (part: number): boolean => roll() < part,
  };
}

export type Dice = ReturnType<typeof dice>;
