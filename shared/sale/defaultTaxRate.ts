/** What a shop charges on its sales, in percent, until its owner sets another tax. */
export const DEFAULT_TAX_RATE = "5";
