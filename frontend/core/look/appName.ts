/** The application's own name, also shown where a shop has not given its name yet. */
export const APP_NAME = "Kavro POS";
