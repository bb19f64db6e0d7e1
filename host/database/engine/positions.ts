/**
 * The places of a list's rows, where undefined stands for a new one: stored rows stay where they are, new ones come
 * between them, so that no other row is written. Places may be negative or fractions.
 */
export function placeNewRows(stored: readonly (number | undefined)[]): number[] {
  const places: number[] = [];
  for (let start = 0; start < stored.length; ) {
    const kept = stored[start];
    if (kept !== undefined) {
      places.push(kept);
      start += 1;
      continue;
    }
    let end = start;
    while (end < stored.length && stored[end] === undefined) end += 1;
    for (const place of newPlaces(places.at(-1), stored[end], end - start)) places.push(place);
    start = end;
  }
  return places;
}

function newPlaces(before: number | undefined, after: number | undefined, count: number): number[] {
  const place = (index: number) => {
    if (before !== undefined && after !== undefined) return before + ((after - before) * (index + 1)) / (count + 1);
    if (after !== undefined) return after - count + index;
    return (before ?? -1) + 1 + index;
  };
  return Array.from({ length: count }, (_, index) => place(index));
}
