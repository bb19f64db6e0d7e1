import type { CustomerSalesConfig } from "../../../shared/records/settings";
import { useStored } from "../store/useStored";
import { readJson } from "./values";

export const CUSTOMER_SALES_DEFAULTS: Readonly<CustomerSalesConfig> = { customerSelection: true, creditSales: true };

export function getCustomerSalesSettings(): CustomerSalesConfig {
  return readJson("pos_customer_sales_settings", CUSTOMER_SALES_DEFAULTS);
}

/** The settings, kept up to date. */
export function useCustomerSalesSettings(): CustomerSalesConfig {
  return useStored(getCustomerSalesSettings);
}
