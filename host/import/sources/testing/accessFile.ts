/** For tests: an Access 2000 database, made page by page. */

const PAGE = 4096;
const TYPES = {
  boolean: 1,
  integer: 3,
  long: 4,
  currency: 5,
  date: 8,
  text: 10,
  ole: 11,
  memo: 12,
  numeric: 16,
  complex: 18,
};
const WIDTHS: Partial<Record<keyof typeof TYPES, number>> = { integer: 2, long: 4, currency: 8, complex: 4 };
/** What the database's own key leaves of an unlocked file's empty key. */
const EMPTY_KEY = Buffer.from("fb8abc4e", "hex");

interface TestAccessTable {
  name: string;
  /** A calculated one keeps its values as `calculated` writes them. Its properties can tell another type of theirs. */
  columns: [name: string, type: keyof typeof TYPES, isCalculated?: boolean, resultType?: number][];
  /** Values as stored; null for none. */
  rows: (Buffer | null)[][];
  /** So many rows are missing in its count. */
  uncounted?: number;
  /** Its description is continued where it began. */
  isRing?: boolean;
}

/** `linked` tables lie in another file, those `byOdbc` on a server. With a `version` it is one of Access 2007 or later. */
export function accessFile(
  tables: TestAccessTable[],
  { linked = [], byOdbc = [], version }: { linked?: string[]; byOdbc?: string[]; version?: number } = {},
): Buffer {
  const start = Buffer.alloc(PAGE);
  start.write(`\0\x01\0\0Standard ${version ? "ACE" : "Jet"} DB\0`, "latin1");
  start[0x14] = version ?? 1;
  EMPTY_KEY.copy(start, 0x3e);

  // The catalog is laid out as a table like any other. A table's Id is the page of its
  // description: 4 for the first, 6 for the second.
  const objects: TestAccessTable = {
    name: "MSysObjects",
    columns: [
      ["Id", "long"],
      ["Name", "text"],
      ["Type", "integer"],
      ["Flags", "long"],
      ["LvProp", "ole"],
    ],
    rows: [
      ...tables.map((table, index) => [
        long(4 + 2 * index),
        ucs2(table.name),
        long(1).subarray(0, 2),
        long(0),
        properties(table),
      ]),
      ...linked.map((name) => [long(0), ucs2(name), long(6).subarray(0, 2), long(0)]),
      ...byOdbc.map((name) => [long(0), ucs2(name), long(4).subarray(0, 2), long(0)]),
      [long(0), ucs2("A report"), long(0x8004).subarray(0, 2), long(0)],
      [long(2), ucs2("MSysObjects"), long(1).subarray(0, 2), long(2)],
    ],
  };
  const all = [objects, ...tables];
  // Page 1 tells for each table which pages hold its rows: the one after its description.
  const maps = all.map((_, index) => Buffer.concat([Buffer.of(0), long(3 + 2 * index), Buffer.of(1)]));
  // Two pages for each table; all its rows have to fit on the second, since nothing goes on to
  // another page.
  const pages = all.flatMap((table, index) => [
    description(table, index),
    dataPage(
      2 + 2 * index,
      table.rows.map((row) => record(table, row)),
    ),
  ]);
  return Buffer.concat([start, dataPage(0, maps), ...pages]);
}

/**
 * Int32Array wraps numbers of 2 ** 31 and more but keeps their bits, as properties needs for its
 * flag.
 */
export const long = (value: number) => Buffer.from(Int32Array.of(value).buffer);
export const ucs2 = (text: string) => Buffer.from(text, "utf16le");
/** As Access keeps what a formula gives. */
export const calculated = (value: Buffer) => Buffer.concat([Buffer.alloc(16, 7), long(value.length), value]);
/**
 * Money is kept in ten-thousandths: 1.5 becomes 15000. BigInt throws on a fraction, so the product
 * is rounded first.
 */
export const currency = (amount: number) => Buffer.from(BigInt64Array.of(BigInt(Math.round(amount * 10_000))).buffer);

/**
 * A calculated value has 20 bytes in front of it, so it goes into the variable part whatever its
 * type.
 */
const widthOf = ([, type, isCalculated]: TestAccessTable["columns"][number]) =>
  isCalculated ? undefined : WIDTHS[type];

/** What Access keeps about a table's columns, as a long value that stands in its row. */
function properties({ columns }: TestAccessTable): Buffer | null {
  if (!columns.some(([, , , resultType]) => resultType)) return null;
  const short = (value: number) => long(value).subarray(0, 2);
  const text = (value: string) => Buffer.concat([short(2 * value.length), ucs2(value)]);
  // The length counts its own four bytes and the type's two, so a part without content has 6.
  const part = (type: number, ...content: Buffer[]) => {
    const whole = Buffer.concat([short(type), ...content]);
    return Buffer.concat([long(4 + whole.length), whole]);
  };
  const named = columns.map(([name, , , resultType = 0]) => {
    // 6 is this length itself and the length before the name: the head for Id has 4 + 2 + 4 = 10
    // bytes.
    const head = Buffer.concat([long(6 + 2 * name.length), text(name)]);
    // Each property starts with its own size, here 2 + 2 + 2 + 4 = 10 and for the result type 2 +
    // 2 + 2 + 2 + 1 = 9. The short 0 or 1 is the place of its name in the list below.
    const caption = Buffer.concat([short(10), Buffer.of(0, 10), short(0), text("?")]);
    return part(1, head, caption, short(9), Buffer.of(1, 2), short(1), short(1), Buffer.of(resultType));
  });
  const all = Buffer.concat([Buffer.from("MR2\0"), part(0x80, text("Caption"), text("ResultType")), ...named]);
  return Buffer.concat([long(0x8000_0000 + all.length), Buffer.alloc(8), all]);
}

function description({ columns, rows, uncounted = 0, isRing }: TestAccessTable, index: number): Buffer {
  const page = Buffer.alloc(PAGE);
  page.set([2, 1]);
  page.writeUInt32LE(isRing ? 2 + 2 * index : 0, 4);
  page.writeUInt32LE(rows.length - uncounted, 16);
  page.writeUInt16LE(columns.filter((column) => !widthOf(column)).length, 43);
  page.writeUInt16LE(columns.length, 45);
  // Row and page of the table's map in one number: index 2 gives 0x102, row 2 of page 1.
  page.writeUInt32LE((1 << 8) | index, 55);
  let position = 63 + 25 * columns.length;
  let fixed = 0;
  let variable = 0;
  columns.forEach(([name, type, isCalculated], place) => {
    const column = page.subarray(63 + 25 * place);
    const width = widthOf([name, type, isCalculated]);
    column[0] = TYPES[type];
    column[5] = place;
    column[15] = width ? 3 : 2;
    if (width) {
      // Counted from the end of the record's column count, where record puts the first fixed
      // value.
      column.writeUInt16LE(fixed, 21);
      column.writeUInt16LE(width, 23);
      fixed += width;
    } else column[7] = variable++;
    if (isCalculated) {
      column[16] = 0xc0;
      column.writeUInt16LE(39, 23);
    }
    page.writeUInt16LE(2 * name.length, position);
    page.write(name, position + 2, "utf16le");
    position += 2 + 2 * name.length;
  });
  return page;
}

/**
 * Puts a row together in this order: number of columns, fixed values, variable values, where these
 * lie, and a bit for each column that has a value.
 */
function record({ columns }: TestAccessTable, values: (Buffer | null)[]): Buffer {
  const fixed: Buffer[] = [];
  const variable: Buffer[] = [];
  const present = Buffer.alloc(Math.ceil(columns.length / 8));
  columns.forEach((column, place) => {
    const value = values[place] ?? null;
    // An empty buffer counts as a value; only null leaves the bit clear. The column at place 9 has
    // bit 1 of byte 1.
    if (value) present[place >> 3] = (present[place >> 3] ?? 0) | (1 << (place & 7));
    const width = widthOf(column);
    // A missing fixed value still takes its width, or those behind it would be read at wrong
    // places.
    if (width) fixed.push(value ?? Buffer.alloc(width));
    else variable.push(value ?? Buffer.alloc(0));
  });
  let end = 2 + Buffer.concat(fixed).length;
  // The ends run from last to first. With 4 fixed bytes and texts of 3 and 5 bytes they are 14, 9
  // and 6, where 6 is the start of the first; the count 2 follows.
  const offsets = [end, ...variable.map((value) => (end += value.length))].reverse();
  const tail = variable.length > 0 ? [...offsets, variable.length] : [];
  return Buffer.concat([
    Buffer.from(Uint16Array.of(columns.length).buffer),
    ...fixed,
    ...variable,
    Buffer.from(Uint16Array.from(tail).buffer),
    present,
  ]);
}

function dataPage(owner: number, records: Buffer[]): Buffer {
  const page = Buffer.alloc(PAGE);
  page[0] = 1;
  page.writeUInt32LE(owner, 4);
  page.writeUInt16LE(records.length, 12);
  let position = PAGE;
  // Records fill the page from its end, while their offsets grow from byte 14: a first one of 100
  // bytes lies at 3996.
  records.forEach((bytes, row) => {
    position -= bytes.length;
    bytes.copy(page, position);
    page.writeUInt16LE(position, 14 + 2 * row);
  });
  return page;
}
