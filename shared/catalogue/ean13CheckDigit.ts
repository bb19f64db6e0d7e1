/** The thirteenth digit of an EAN-13 barcode, worked out from the first twelve. */
export function ean13CheckDigit(first12: string): number {
  const sum = Array.from(first12, Number).reduce((total, digit, index) => total + digit * (index % 2 === 0 ? 1 : 3), 0);
  return (10 - (sum % 10)) % 10;
}
