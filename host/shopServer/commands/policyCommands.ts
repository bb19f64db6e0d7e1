import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import { closeGodown } from "../../../shared/events/godownTransfer";
import { setTax } from "../../../shared/events/taxSetting";
import type { WholeValues } from "../../../shared/events/writes";
import type { AgriConfig } from "../../../shared/records/settings";
import type { ShopAction } from "../../../shared/shopServer/commandSchema";
import type { CounterState } from "../../../shared/shopServer/operations";
import type { ShopStore } from "../database/shopStore";
import type { ShopTurn } from "./shopTurn";

type Action<Kind extends ShopAction["kind"]> = Extract<ShopAction, { kind: Kind }>;
export type Policy = "taxPolicy" | "shopSettings" | "cashierPolicy";

/** Several keys are one setting to the screens: what they send back is how often it was saved. No counter gets it. */
export const policyKey = (policy: Policy) => `server:${policy}`;

async function beginSave(shop: ShopTurn, policy: Policy, expected: number | null, subject: string): Promise<void> {
  shop.requireAdmin();
  await shop.expect(policyKey(policy), "", expected, subject);
  shop.note(policyKey(policy), shop.caller.requestId);
}

export async function saveTaxPolicy(shop: ShopTurn, action: Action<"taxPolicy">): Promise<ShopAnswer> {
  const { expectedRevision: revision, taxEnabled: isCharged, taxRate: rate } = action;
  await beginSave(shop, "taxPolicy", revision, "Tax & GST");
  await shop.perform(setTax, { isCharged, rate, revision });
  return {};
}

export async function saveCashierPolicy(shop: ShopTurn, action: Action<"cashierPolicy">): Promise<ShopAnswer> {
  await beginSave(shop, "cashierPolicy", action.expectedRevision, "The cashiers' permissions");
  shop.write({}, { pos_cashier_perms: action.permissions });
  return {};
}

export async function saveShopSettings(shop: ShopTurn, action: Action<"shopSettings">): Promise<ShopAnswer> {
  await beginSave(shop, "shopSettings", action.expectedRevision, "These settings");
  const { cashierSidebar, cashierFeatures, customerSales, tradeDiscount, agri, godown } = action.settings;
  const values: WholeValues = {
    pos_cashier_sidebar: cashierSidebar,
    pos_cashier_features: cashierFeatures,
    pos_customer_sales_settings: customerSales,
    pos_trade_discount_enabled: tradeDiscount?.enabled,
    pos_trade_discount_mode: tradeDiscount?.mode,
    agri_settings: agri as AgriConfig | undefined,
    ...(godown?.enabled && { godown_settings: godown }),
  };
  shop.write({}, values);
  // Else goods would stay in a place that nobody sees any more.
  if (godown && !godown.enabled) await shop.perform(closeGodown, { user: shop.user, settings: godown });
  return {};
}

/** The settings as the counters' screens ask for them; each is null until somebody has saved it. */
export function savedPolicies(
  store: Pick<ShopStore, "value">,
): Pick<CounterState, "taxPolicy" | "cashierPolicy" | "shopSettings"> {
  const read = (key: string) => {
    const text = store.value(key)?.text;
    return text === undefined ? undefined : JSON.parse(text);
  };
  const saved = <Setting extends object>(policy: Policy, setting: () => Setting) => {
    const held = store.value(policyKey(policy));
    return held ? { revision: held.editRevision, ...setting() } : null;
  };
  return {
    taxPolicy: saved("taxPolicy", () => ({
      taxEnabled: read("pos_tax_enabled") === true,
      taxRateBasisPoints: Math.round(Number(store.value("pos_tax_rate")?.text ?? 0) * 100),
    })),
    cashierPolicy: saved("cashierPolicy", () => ({ permissions: read("pos_cashier_perms") ?? {} })),
    shopSettings: saved("shopSettings", () => ({
      cashierSidebar: read("pos_cashier_sidebar"),
      cashierFeatures: read("pos_cashier_features"),
      customerSales: read("pos_customer_sales_settings"),
      tradeDiscount: {
        enabled: read("pos_trade_discount_enabled"),
        mode: read("pos_trade_discount_mode"),
      },
      agri: read("agri_settings"),
      godown: read("godown_settings"),
    })),
  };
}
