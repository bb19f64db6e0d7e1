/** An amount that may have paisa: "Rs. 1,250.5". */
export function rupees(amount: number): string {
  return `Rs. ${amount.toLocaleString(undefined, { maximumFractionDigits: 2 })}`;
}
