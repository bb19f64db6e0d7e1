const grouped = new Intl.NumberFormat(undefined, { maximumFractionDigits: 2 });

/** An amount with the paisa that it has: "Rs. 1,250.5". */
export const rupees = (amount: number): string => `Rs. ${grouped.format(amount)}`;

/** The same where there is little room, as in the lines of a cart: "Rs.1,250.5". */
export const tightRupees = (amount: number): string => `Rs.${grouped.format(amount)}`;
