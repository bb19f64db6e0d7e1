import type { ShopCommand } from "../bridge/shopCommands";
import { defaultAccess, type Grants } from "../people/roles";
import type { AgriConfig, CustomerSalesConfig, GodownConfig } from "../records/settings";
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
  tradeDiscount: { enabled: boolean; mode: "pkr" | "percent" };
  agri: AgriConfig;
  godown: GodownConfig;
}

/** The settings as they travel to the shop server; those that the shop doesn't have are missing. */
export type SentSettings = Partial<Omit<ShopSettings, "agri"> & { agri: Partial<AgriConfig> }>;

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
  businessType: { text: "biz_type" },
} as const;

type StoredSettings = Answers<typeof SHOP_SETTINGS>;

function settingsAfter(changes: ShopSettingsChange, stored: StoredSettings): ShopSettings {
  const cashier = defaultAccess("cashier");
  return {
    cashierSidebar: { ...cashier.pages, ...stored.pages, ...changes.cashierSidebar } as Grants,
    cashierFeatures: { ...cashier.features, ...stored.features, ...changes.cashierFeatures } as Grants,
    customerSales: customerSalesAfter(changes.customerSales, stored.customerSales),
    tradeDiscount: { enabled: stored.tradeOffer ?? true, mode: stored.tradeMode ?? "pkr", ...changes.tradeDiscount },
    // Whoever reads these puts the usual values in the place of those that are missing.
    agri: { ...stored.agri, ...changes.agri } as AgriConfig,
    godown: { enabled: false, name: "Godown", ...stored.godown, ...changes.godown },
  };
}

/** Credit needs somebody who owes it: each switch takes the other along where it must. */
function customerSalesAfter(
  change: Partial<CustomerSalesConfig> = {},
  stored: Partial<CustomerSalesConfig> = {},
): CustomerSalesConfig {
  const next = { customerSelection: true, creditSales: true, ...stored, ...change };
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
  const isKept = { agri: stored.businessType === "agri", godown: stored.godown ?? changes.godown };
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
    const { customerSales, tradeDiscount, agri, godown } = settingsAfter(changes, stored);
    if (changes.godown?.enabled === false) {
      const closing = closeGodown.plan({ user, settings: godown }, { ...stored, known: stored.godown }, now);
      return { ...closing, answer: undefined };
    }
    const next: WholeValues = {
      ...(changes.customerSales && { pos_customer_sales_settings: customerSales }),
      ...(changes.tradeDiscount && {
        pos_trade_discount_enabled: tradeDiscount.enabled,
        pos_trade_discount_mode: tradeDiscount.mode,
      }),
      ...(changes.agri && { agri_settings: agri }),
      ...(changes.godown && { godown_settings: godown }),
    };
    const known: WholeValues = {
      pos_customer_sales_settings: stored.customerSales,
      pos_trade_discount_enabled: stored.tradeOffer,
      pos_trade_discount_mode: stored.tradeMode,
      agri_settings: stored.agri,
      godown_settings: stored.godown,
    };
    const isStored = Object.entries(next).every(
      ([key, value]) => stableEditJson(value) === stableEditJson(known[key as keyof WholeValues]),
    );
    return { ...(!isStored && { sets: next }), answer: undefined };
  },

  inShop: {
    command: ({ changes, revision }, stored) => shopSettingsCommand(changes, stored, revision),
    answer: () => undefined,
  },
});
