import { Refusal } from "../../../../shared/refusal";
import { newRow, type SourceRow, type SourceValue } from "../importSource";
import { BIT, decodeValue, isVariable, outOfRow, type PhysicalColumn, storageLength } from "./columnTypes";

const PRIMARY = 0;
/** A row that outgrew its page and lives on another one. Its first place keeps a stub, which is no row. */
const FORWARDED = 1;
const HAS_NULL_BITMAP = 16;
const HAS_VARIABLE_PART = 32;
const IS_OUT_OF_ROW = 0x8000;
const FIRST_COLUMN = 4;

/** Stored rows that don't fit the layout in use. */
export class ManualLayoutError extends Refusal {
  override name = "ManualLayoutError";

  constructor(message = "Stored columns differ from declared schema; needsManualLayout") {
    super(message);
  }
}

export interface PlacedColumn extends PhysicalColumn {
  /** The byte of a record at which it starts; of one of varying length, -1 for the first of these, -2 for the second. */
  offset: number;
  /** Its place in the null bitmap, from 0. */
  nullBit: number;
  /** Of yes/no columns, eight of which share a byte. */
  bitPosition: number;
}

export interface RecordLayout {
  columns: PlacedColumn[];
  /**
   * Only of a layout that was worked out from declared columns, and so may be wrong: where the part of fixed length
   * ends in a record of 0, 1, 2 … columns.
   */
  fixedEnds?: number[];
}

export interface RecordHeader {
  count: number;
  fixedEnd: number;
  bitmap: Buffer;
  /** Where each value of varying length ends; the highest bit says that it is held out of row. */
  offsets: number[];
  variableStart: number;
}

/** Undefined when the record is no row. `declaredCount` stands in where the record doesn't tell its columns. */
export function recordHeader(record: Buffer, declaredCount: number): RecordHeader | undefined {
  if (record.length < 4) throw new Refusal("Truncated record header");
  const status = record.readUInt8();
  const type = (status >> 1) & 7;
  if (type !== PRIMARY && type !== FORWARDED) return undefined;
  const fixedEnd = record.readUInt16LE(2);
  if (fixedEnd < FIRST_COLUMN || fixedEnd > record.length) throw new Refusal("Invalid fixedEnd");

  let cursor = fixedEnd;
  let count = declaredCount;
  let bitmap = record.subarray(0, 0);
  if (status & HAS_NULL_BITMAP) {
    if (cursor + 2 > record.length) throw new Refusal("Truncated column count");
    count = record.readUInt16LE(cursor);
    cursor += 2;
    const size = Math.ceil(count / 8);
    if (cursor + size > record.length) throw new Refusal("Truncated null bitmap");
    bitmap = record.subarray(cursor, cursor + size);
    cursor += size;
  }

  const offsets: number[] = [];
  if (status & HAS_VARIABLE_PART) {
    if (cursor + 2 > record.length) throw new Refusal("Truncated variable count");
    const variables = record.readUInt16LE(cursor);
    cursor += 2;
    // Beside the columns, a record can hold a hidden value and the way back to a forwarded row's first place.
    if (variables > count + 2 || cursor + 2 * variables > record.length) {
      throw new Refusal("Invalid variable offset array");
    }
    for (let index = 0; index < variables; index++) offsets.push(record.readUInt16LE(cursor + 2 * index));
    cursor += 2 * variables;
  }
  let previous = cursor;
  for (const offset of offsets) {
    const end = offset & ~IS_OUT_OF_ROW;
    if (end < previous || end > record.length) throw new Refusal("Invalid variable end offset");
    previous = end;
  }
  if (type === FORWARDED) offsets.pop();
  return { count, fixedEnd, bitmap, offsets, variableStart: cursor };
}

/** The layout that declared columns have when nothing was changed since: one after the other. */
export function packedLayout(columns: readonly PhysicalColumn[]): Required<RecordLayout> {
  const fixedEnds = [FIRST_COLUMN];
  let cursor = FIRST_COLUMN;
  let bits = 0;
  let bitByte = 0;
  let variables = 0;
  const placed = columns.map((column, nullBit) => {
    let offset: number;
    let bitPosition = 0;
    if (isVariable(column)) offset = -++variables;
    else if (column.xtype === BIT) {
      if (bits % 8 === 0) bitByte = cursor++;
      offset = bitByte;
      bitPosition = bits++ % 8;
    } else {
      const width = storageLength(column);
      if (width < 0) throw new Refusal("Invalid fixed storage length");
      offset = cursor;
      cursor += width;
    }
    fixedEnds.push(cursor);
    return { ...column, offset, nullBit, bitPosition };
  });
  return { columns: placed, fixedEnds };
}

/** Undefined when the record is no row. Every declared column is there, null where the record has no value. */
export function parseRecord(record: Buffer, declared: readonly string[], layout: RecordLayout): SourceRow | undefined {
  const header = recordHeader(record, layout.columns.length);
  if (!header) return undefined;
  assertFits(header, layout);
  const row = newRow();
  for (const name of declared) row[name] = null;
  for (const column of layout.columns) {
    const { nullBit } = column;
    // Rows that are older than the column don't have it.
    if (nullBit >= header.count || isNull(header, nullBit)) continue;
    row[column.name] = column.offset < 0 ? variableValue(record, header, column) : fixedValue(record, header, column);
  }
  return row;
}

function assertFits({ count, fixedEnd, offsets }: RecordHeader, { columns, fixedEnds }: RecordLayout): void {
  if (!fixedEnds) return;
  if (fixedEnds[count] !== fixedEnd) throw new ManualLayoutError();
  const variables = columns.slice(0, count).filter(({ offset }) => offset < 0).length;
  if (offsets.length > variables) throw new ManualLayoutError("Unmapped variable columns");
}

const isNull = ({ bitmap }: RecordHeader, bit: number) => (((bitmap[bit >> 3] ?? 0) >> (bit & 7)) & 1) === 1;

function variableValue(record: Buffer, { offsets, variableStart }: RecordHeader, column: PlacedColumn): SourceValue {
  const index = -column.offset - 1;
  const offset = offsets[index];
  // The last ones aren't stored when they are all empty.
  if (offset === undefined) return null;
  if (offset & IS_OUT_OF_ROW) return outOfRow();
  const start = index === 0 ? variableStart : (offsets[index - 1] as number) & ~IS_OUT_OF_ROW;
  return decodeValue(record.subarray(start, offset), column);
}

function fixedValue(record: Buffer, { fixedEnd }: RecordHeader, column: PlacedColumn): SourceValue {
  const { offset, bitPosition } = column;
  const end = offset + (column.xtype === BIT ? 1 : storageLength(column));
  if (end > fixedEnd) throw new ManualLayoutError("Fixed column exceeds fixedEnd");
  if (column.xtype === BIT) return (((record[offset] as number) >> bitPosition) & 1) === 1;
  return decodeValue(record.subarray(offset, end), column);
}
