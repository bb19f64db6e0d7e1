const END_MARK = 0x06054b50;
const END_LENGTH = 22;

/** How many bytes the files of a ZIP package unpack to, by what its list of them says. */
export function unpackedSize(bytes: ArrayBuffer): number {
  const view = new DataView(bytes);
  let end = bytes.byteLength - END_LENGTH;
  while (view.getUint32(end, true) !== END_MARK) end -= 1;
  let size = 0;
  let entry = view.getUint32(end + 16, true);
  for (let left = view.getUint16(end + 10, true); left > 0; left--) {
    size += view.getUint32(entry + 24, true);
    const [name, extra, comment] = [28, 30, 32].map((place) => view.getUint16(entry + place, true));
    entry += 46 + (name ?? 0) + (extra ?? 0) + (comment ?? 0);
  }
  return size;
}
