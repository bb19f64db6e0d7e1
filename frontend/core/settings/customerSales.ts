import { readJson } from "./values";

/** Whether bills may name a customer, and may be left unpaid on the customer's account. */
export interface CustomerSalesConfig {
  customerSelection: boolean;
  creditSales: boolean;
}

export const CUSTOMER_SALES_KEY = "pos_customer_sales_settings";
export const CUSTOMER_SALES_DEFAULTS: Readonly<CustomerSalesConfig> = { customerSelection: true, creditSales: true };

export function getCustomerSalesSettings(): CustomerSalesConfig {
  return readJson<CustomerSalesConfig>(CUSTOMER_SALES_KEY, CUSTOMER_SALES_DEFAULTS);
}
