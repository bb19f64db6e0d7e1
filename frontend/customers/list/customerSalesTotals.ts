import { readJson } from "../../core/settings";
import { salesStats } from "../../core/store/storeClient";

/** What each customer has bought here, in rupees, by the customer's id as text. */
export type CustomerSalesTotals = Readonly<Record<string, number>>;

/** Where the totals of all counters lie, when this PC is one of several. */
export const SHOP_TOTALS = "mc_customer_purchase_totals";

export const totalsOfShop = (): CustomerSalesTotals | null => readJson(SHOP_TOTALS, null);

/** Waits for the host to add up all sales: a screen that must not wait takes `useCustomerSalesTotals`. */
export const customerSalesTotals = (): CustomerSalesTotals => totalsOfShop() ?? salesStats().byCustomer;
