/*
 * Reads the customer sales settings, through a plain getter or, in components, through a hook over
 * that getter.
 */
import type { CustomerSalesConfig } from "../../../shared/records/settings";
import { useStored } from "../store/useStored";
import { getSetting } from "./values";

export const getCustomerSalesSettings = () => getSetting("pos_customer_sales_settings");

/** The settings, kept up to date. */
export function useCustomerSalesSettings(): CustomerSalesConfig {
  return useStored(getCustomerSalesSettings);
}
