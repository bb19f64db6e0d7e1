import type { ShopCommand } from "../bridge/shopCommands";
import { defaultAccess, type Grants } from "../people/roles";
import type { AgriConfig, CustomerSalesConfig, GodownConfig, TradeOfferConfig } from "../records/settings";
import type { SharedKey } from "../records/storageKeys";
import type { Stored } from "../records/stored";
import { stableEditJson } from "../stableJson";
import type { Answers } from "./event";
import { shopEvent } from "./event";
import { closeGodown } from "./godownTransfer";
import type { WholeValues } from "./writes";

/** The settings that hold for the whole shop, on whichever counter somebody sells. */
interface ShopSettings {
  cashierSidebar: Grants;
  cashierFeatures: Grants;
  customerSales: CustomerSalesConfig;
  tradeDiscount: TradeOfferConfig;
  agri: AgriConfig;
  godown: GodownConfig;
}

/** What changes of them: all that isn't named stays as it is stored. */
export type ShopSettingsChange = { [Part in keyof ShopSettings]?: Partial<ShopSettings[Part]> };

/** Where the settings stand on each PC. */
export const SHOP_SETTINGS = {
  pages: "pos_cashier_sidebar",
  features: "pos_cashier_features",
  customerSales: "pos_customer_sales_settings",
  tradeOffer: "pos_trade_discount_enabled",
  tradeMode: "pos_trade_discount_mode",
  agri: "agri_settings",
  godown: "godown_settings",
  chosenGodown: { text: "godown_settings" },
  businessType: { text: "biz_type" },
} as const;

type StoredSettings = Answers<typeof SHOP_SETTINGS>;

type SettingValues = { [Key in SharedKey<"with the settings">]: Stored<Key> | undefined };
type GivenSettings = {
  [Part in Exclude<keyof ShopSettings, "cashierSidebar" | "cashierFeatures">]: ShopSettings[Part] | undefined;
};

/** The settings under their keys, on a PC and at the shop server alike. What isn't given is left as it is. */
export const settingValues = (settings: GivenSettings) =>
  ({
    pos_customer_sales_settings: settings.customerSales,
    pos_trade_discount_enabled: settings.tradeDiscount?.enabled,
    pos_trade_discount_mode: settings.tradeDiscount?.mode,
    agri_settings: settings.agri,
    godown_settings: settings.godown,
  }) satisfies SettingValues;

function settingsAfter(changes: ShopSettingsChange, stored: StoredSettings): ShopSettings {
  const cashier = defaultAccess("cashier");
  return {
    cashierSidebar: { ...cashier.pages, ...stored.pages, ...changes.cashierSidebar } as Grants,
    cashierFeatures: { ...cashier.features, ...stored.features, ...changes.cashierFeatures } as Grants,
    customerSales: customerSalesAfter(changes.customerSales, stored.customerSales),
    tradeDiscount: { enabled: stored.tradeOffer, mode: stored.tradeMode, ...changes.tradeDiscount },
    agri: { ...stored.agri, ...changes.agri },
    godown: { ...stored.godown, ...changes.godown },
  };
}

/** Credit needs somebody who owes it: each switch takes the other along where it must. */
function customerSalesAfter(
  change: Partial<CustomerSalesConfig> = {},
  stored: CustomerSalesConfig,
): CustomerSalesConfig {
  const next = { ...stored, ...change };
  if (change.customerSelection === false) next.creditSales = false;
  if (change.creditSales) next.customerSelection = true;
  return next;
}

/** Tells the shop server of a change, with all the settings beside it: so it knows them from the first one on. */
export function shopSettingsCommand(
  changes: ShopSettingsChange,
  stored: StoredSettings,
  expectedRevision: number | null,
): ShopCommand {
  const { agri, godown, ...settings } = settingsAfter(changes, stored);
  const isKept = { agri: stored.businessType === "agri", godown: stored.chosenGodown ?? changes.godown };
  return {
    to: "customer",
    request: {
      op: "submit",
      action: {
        kind: "shopSettings",
        expectedRevision,
        settings: { ...settings, ...(isKept.agri && { agri }), ...(isKept.godown && { godown }) },
      },
    },
  };
}

interface Request {
  changes: ShopSettingsChange;
  /** Who changes them. */
  user: string;
  /** Which state of the shop server's settings was seen; null when it has none, or there is no server. */
  revision: number | null;
}

/** Changes settings of the whole shop. With the godown turned off, all its goods lie in the shop. */
export const changeShopSettings = shopEvent({
  asks: (_request: Request) => ({ ...SHOP_SETTINGS, variants: "pos_variants" }),

  plan({ changes, user }, stored, now) {
    const settings = settingsAfter(changes, stored);
    if (changes.godown?.enabled === false) {
      const closing = closeGodown.plan({ user, settings: settings.godown }, { ...stored, known: stored.godown }, now);
      return { ...closing, answer: undefined };
    }
    const before: WholeValues = settingValues(settingsAfter({}, stored));
    const changed = Object.entries(settingValues(settings)).filter(
      ([key, value]) => stableEditJson(value) !== stableEditJson(before[key as keyof WholeValues]),
    );
    return { ...(changed.length > 0 && { sets: Object.fromEntries(changed) as WholeValues }), answer: undefined };
  },

  inShop: {
    command: ({ changes, revision }, stored) => shopSettingsCommand(changes, stored, revision),
    answer: () => undefined,
  },
});
