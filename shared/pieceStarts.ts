/** Where the pieces of a long list begin, in the order in which they are added to the end or the `front` of another. */
export function pieceStarts(length: number, size: number, front = false): number[] {
  const starts = Array.from({ length: Math.ceil(length / size) }, (_, piece) => piece * size);
  // Each piece goes before what the other list has by then.
  return front ? starts.reverse() : starts;
}
