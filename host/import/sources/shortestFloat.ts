/** 32-bit numbers come out as 0.15000000596046448: gives the shortest number that is stored alike, 0.15. */
export function shortestFloat(stored: number): number {
  for (let digits = 6; digits <= 9; digits++) {
    const shorter = Number(stored.toPrecision(digits));
    if (Math.fround(shorter) === stored) return shorter;
  }
  return stored;
}
