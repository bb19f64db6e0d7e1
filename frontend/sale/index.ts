/** What other areas use of the sale. */
export { businessCartLayout } from "./cartView/cartLayouts";
export { findByCode } from "./scan/codeIndex";
export { readScaleBarcode } from "./scan/resolveScan";
