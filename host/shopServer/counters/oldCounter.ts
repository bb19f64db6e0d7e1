/** To whom the bills and the cash of an old shop belong: no drawer of today counts them, and nobody closes its days. */
export const OLD_COUNTER = "Old Kavro POS (imported)";
