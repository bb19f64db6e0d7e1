/** An amount as the lines of the cart write it: "Rs.1,250.5". */
export function rupees(amount: number): string {
  return `Rs.${amount.toLocaleString(undefined, { maximumFractionDigits: 2 })}`;
}
