/** The same bytes in parts of the length that is wanted at the time; only the last can be shorter. */
export function* partsOf(
  pieces: Iterable<Buffer>,
  wanted: () => number,
): Generator<{ bytes: Buffer<ArrayBuffer>; isLast: boolean }> {
  let waiting: Buffer[] = [];
  let size = 0;
  let length = wanted();
  for (const piece of pieces) {
    for (let rest = piece; rest.length > 0; ) {
      // A full part waits for what follows it: else nobody could tell that it is the last.
      if (size === length) {
        yield { bytes: Buffer.concat(waiting), isLast: false };
        waiting = [];
        size = 0;
        length = wanted();
      }
      const taken = rest.subarray(0, length - size);
      waiting.push(taken);
      size += taken.length;
      rest = rest.subarray(taken.length);
    }
  }
  if (size > 0) yield { bytes: Buffer.concat(waiting), isLast: true };
}
