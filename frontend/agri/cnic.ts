/** An identity card number written 5-7-1; empty when there are no digits, null when it can't be one. */
export function formatCnic(text: string): string | null {
  const digits = text.replace(/\D/g, "");
  if (digits === "") return "";
  if (digits.length !== 13 || /^0+$/.test(digits)) return null;
  return `${digits.slice(0, 5)}-${digits.slice(5, 12)}-${digits.slice(12)}`;
}
