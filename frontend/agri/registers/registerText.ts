const quantities = new Intl.NumberFormat(undefined, { maximumFractionDigits: 3 });

export const quantity = (amount: number): string => quantities.format(amount);

/** What nobody knows or has entered. */
export const orDash = (text: string): string => text || "—";
