import iconv from "iconv-lite";

const BEYOND_ASCII = /[\x80-\xff]/;

export type DecodeText = (bytes: Buffer, start?: number, end?: number) => string;

/** Most of a shop's text is plain ASCII, the same in every code page and several times quicker to read. */
export function textDecoder(codePage: string): DecodeText {
  return (bytes, start = 0, end = bytes.length) => {
    const plain = bytes.toString("latin1", start, end);
    return BEYOND_ASCII.test(plain) ? iconv.decode(bytes.subarray(start, end), codePage) : plain;
  };
}
