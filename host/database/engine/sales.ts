export { createRecordReader as createSaleReader } from "./records";
