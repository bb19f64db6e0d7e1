export const billCount = (count: number): string => `${count} ${count === 1 ? "bill" : "bills"}`;

/** How long a bill has waited for the bank. */
export function waitingText(days: number): string {
  if (days === 0) return "Today";
  return days === 1 ? "1 day" : `${days} days`;
}
