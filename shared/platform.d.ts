// What Node and every browser have alike, and shared code may therefore use.
declare const crypto: {
  randomUUID(): string;
  /**
   * Fills the given array itself and returns it.
   */
  getRandomValues<T extends Uint8Array>(array: T): T;
  /**
   * Browsers leave this undefined on pages outside a secure context.
   */
  subtle: {
    digest(algorithm: string, data: Uint8Array): Promise<ArrayBuffer>;
    importKey(
      format: "raw",
      key: Uint8Array,
      algorithm: string,
      extractable: boolean,
      usages: string[],
    ): Promise<object>;
    /**
     * The length counts bits: 256 gives 32 bytes.
     */
    deriveBits(
      algorithm: { name: string; hash: string; salt: Uint8Array; iterations: number },
      key: object,
      length: number,
    ): Promise<ArrayBuffer>;
  };
};
/**
 * Throws on characters above U+00FF, so other text must be encoded first.
 */
declare function btoa(data: string): string;
declare function atob(data: string): string;
declare class TextEncoder {
  encode(text: string): Uint8Array<ArrayBuffer>;
}
