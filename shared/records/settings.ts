/** How a shop of farm supplies sells (`agri_settings`). */
export interface AgriConfig {
  /** What happens to a sale above the notified price. */
  notifiedPrice: "warn" | "block";
  pesticideLicence: string;
  fertilizerLicence: string;
  seedLicence: string;
  /** Bags that one customer may buy; 0 = no limit. */
  bagLimit: number;
  /** Category names with commas between them. */
  bagLimitCategories: string;
  /** Month and day (MM-DD) on which the season's credit is due. */
  rabiDue: string;
  kharifDue: string;
  lateChargePercent: number;
  pesticideLicenceExpiry: string;
  fertilizerLicenceExpiry: string;
  seedLicenceExpiry: string;
  returnAlertDays: number;
  kissanCard: boolean;
}

/** The shop's second store room, under the name that its people use (`godown_settings`). */
export interface GodownConfig {
  enabled: boolean;
  name: string;
}

/** Whether bills may name a customer, and may be left unpaid on the customer's account. */
export interface CustomerSalesConfig {
  customerSelection: boolean;
  creditSales: boolean;
}

/** Whether lines may have a trade offer, and in what it is entered. */
export interface TradeOfferConfig {
  enabled: boolean;
  mode: "pkr" | "percent";
}

/** How the labels of a weighing scale are read (`scale_barcode`). */
export interface ScaleBarcodeConfig {
  enabled: boolean;
  prefix: string;
  /** Whether the barcode carries grams or rupees. */
  value: "weight" | "price";
}

/** A key combination that a person chose for something the shop can do. */
export interface CustomShortcut {
  /** The id of what it does. */
  action: string;
  keys: string;
}
