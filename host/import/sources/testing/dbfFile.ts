export interface TestField {
  name: string;
  type: string;
  length: number;
  /** 2 for one that may be null, 4 for a binary one. */
  flags?: number;
}

interface TestTable {
  fields: TestField[];
  /** The fields' bytes in order; text is padded with spaces. */
  records: (string | Buffer)[][];
  version?: number;
  codePageMark?: number;
  /** Which records are marked as deleted. */
  deleted?: number[];
}

/** For tests: a table file as dBase and FoxPro write it. */
export function dbfFile({ fields, records, version = 3, codePageMark = 0, deleted = [] }: TestTable): Buffer {
  const header = Buffer.alloc(32 + 32 * fields.length + 1);
  const recordLength = fields.reduce((sum, { length }) => sum + length, 1);
  header.set([version, 124, 2, 29]);
  header.writeUInt32LE(records.length, 4);
  header.writeUInt16LE(header.length, 8);
  header.writeUInt16LE(recordLength, 10);
  header[29] = codePageMark;
  fields.forEach(({ name, type, length, flags = 0 }, index) => {
    const descriptor = header.subarray(32 + 32 * index);
    descriptor.write(name, "latin1");
    descriptor.write(type, 11, "latin1");
    descriptor[16] = length;
    descriptor[18] = flags;
  });
  header[header.length - 1] = 0x0d;

  const body = records.map((values, record) => {
    const bytes = fields.map(({ length }, index) => {
      const value = values[index] ?? "";
      const padded = Buffer.alloc(length, " ");
      (typeof value === "string" ? Buffer.from(value, "latin1") : value).copy(padded);
      return padded;
    });
    return Buffer.concat([Buffer.from(deleted.includes(record) ? "*" : " "), ...bytes]);
  });
  return Buffer.concat([header, ...body]);
}

export const int32 = (...values: number[]) => {
  const bytes = Buffer.alloc(4 * values.length);
  values.forEach((value, index) => {
    bytes.writeInt32LE(value, 4 * index);
  });
  return bytes;
};
