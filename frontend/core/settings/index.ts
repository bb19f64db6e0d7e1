/** The shop's settings: their keys, their defaults, and what belongs together when it is saved. */
export * from "./agri";
export * from "./backups";
export * from "./businessType";
export * from "./customerSales";
export * from "./fbr";
export * from "./godown";
export * from "./invoices";
export * from "./preferences";
export * from "./printers";
export * from "./receiptOptions";
export * from "./saleKeys";
export * from "./scaleBarcode";
export * from "./setup";
export * from "./shopProfile";
export * from "./shopSign";
export * from "./tax";
export * from "./values";
