const PACKED_MONEY = Buffer.from('{"$paisa":');
const OPENING_BRACE = 123;
const CLOSING_BRACE = 125;
const MINUS = 45;
const POINT = 46;
const ZERO = 48;
const NINE = 57;

/**
 * The bytes of stored texts with their money in rupees again, like `inRupees`. Works in place, since an amount only gets
 * shorter: the sales of 90 days take a fifth of the time that they would take as a text.
 */
export function inRupeesBytes(packed: Buffer): Buffer {
  let length = packed.indexOf(PACKED_MONEY);
  if (length < 0) return packed;
  for (let at = length; at < packed.length; ) {
    const byte = packed[at] as number;
    const end = byte === OPENING_BRACE ? endOfAmount(packed, at) : 0;
    if (end === 0) {
      packed[length++] = byte;
      at += 1;
      continue;
    }
    length = writeRupees(packed, at + PACKED_MONEY.length, end, length);
    at = end + 1;
  }
  return packed.subarray(0, length);
}

/** The closing brace of the amount that begins here, or 0 where none does. */
function endOfAmount(bytes: Buffer, start: number): number {
  for (let index = 1; index < PACKED_MONEY.length; index += 1) {
    if (bytes[start + index] !== PACKED_MONEY[index]) return 0;
  }
  const first = start + PACKED_MONEY.length;
  let at = bytes[first] === MINUS ? first + 1 : first;
  let amount = 0;
  for (let digit = bytes[at] as number; digit >= ZERO && digit <= NINE; digit = bytes[at] as number) {
    amount = amount * 10 + (digit - ZERO);
    at += 1;
  }
  return bytes[at] === CLOSING_BRACE && Number.isSafeInteger(amount) ? at : 0;
}

/** Writes the paisa between these two places as rupees; answers the place after them. */
function writeRupees(bytes: Buffer, start: number, end: number, target: number): number {
  let at = start;
  let to = target;
  if (bytes[at] === MINUS) bytes[to++] = bytes[at++] as number;
  // Read before anything is written over them.
  const tens = end - at > 1 ? (bytes[end - 2] as number) : ZERO;
  const ones = bytes[end - 1] as number;
  if (end - at < 3) bytes[to++] = ZERO;
  while (at < end - 2) bytes[to++] = bytes[at++] as number;
  if (tens === ZERO && ones === ZERO) return to;
  bytes[to++] = POINT;
  bytes[to++] = tens;
  if (ones !== ZERO) bytes[to++] = ones;
  return to;
}
