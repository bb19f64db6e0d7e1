/*
 * Lets the administrator save three groups of settings that all counters share, and reads them
 * back for the counters' screens. A save starts with beginSave, which checks the right and the
 * revision and leaves a mark under the policy's own key; the values are written after that.
 * savedPolicies goes by this mark: without it a policy reads as null, whatever values are stored.
 * Tax is saved through an event, the other two write their values directly, and switching off the
 * godown takes an event as well.
 */
import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import { closeGodown } from "../../../shared/events/godownTransfer";
import { settingValues } from "../../../shared/events/shopSettings";
import { setTax } from "../../../shared/events/taxSetting";
import { readSetting, settingOf } from "../../../shared/settings/settingOf";
import type { ShopAction } from "../../../shared/shopServer/commandSchema";
import type { CounterState } from "../../../shared/shopServer/operations";
import type { ShopStore } from "../database/shopStore";
import type { ShopTurn } from "./shopTurn";

type Action<Kind extends ShopAction["kind"]> = Extract<ShopAction, { kind: Kind }>;
export type Policy = "taxPolicy" | "shopSettings" | "cashierPolicy";

/** Several keys are one setting to the screens: what they send back is how often it was saved. No counter gets it. */
export const policyKey = (policy: Policy) => `server:${policy}`;

/**
 * Must come first in a save: both checks throw before anything is written. An expected revision of
 * null is compared as 0, so it fits a policy that nobody has saved yet.
 */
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
  // The permissions replace the stored ones whole; nothing of the earlier save is merged in.
  shop.write({}, { pos_cashier_perms: action.permissions });
  return {};
}

export async function saveShopSettings(shop: ShopTurn, action: Action<"shopSettings">): Promise<ShopAnswer> {
  await beginSave(shop, "shopSettings", action.expectedRevision, "These settings");
  // The two cashier values go to keys of their own below. ShopTurn.write skips undefined, so one
  // that wasn't sent keeps what is stored.
  const { cashierSidebar, cashierFeatures, customerSales, tradeDiscount, ...sent } = action.settings;
  const agri = sent.agri && settingOf("agri_settings", sent.agri);
  const godown = sent.godown && settingOf("godown_settings", sent.godown);
  // An enabled godown is written here. One sent as disabled is left out and goes with its settings
  // to closeGodown; one that wasn't sent does neither.
  shop.write(
    {},
    {
      pos_cashier_sidebar: cashierSidebar,
      pos_cashier_features: cashierFeatures,
      ...settingValues({
        customerSales: customerSales && settingOf("pos_customer_sales_settings", customerSales),
        tradeDiscount,
        agri,
        godown: godown?.enabled ? godown : undefined,
      }),
    },
  );
  // Else goods would stay in a place that nobody sees any more.
  if (godown && !godown.enabled) await shop.perform(closeGodown, { user: shop.user, settings: godown });
  return {};
}

/** The settings as the counters' screens ask for them; each is null until somebody has saved it. */
export function savedPolicies(
  store: Pick<ShopStore, "value">,
): Pick<CounterState, "taxPolicy" | "cashierPolicy" | "shopSettings"> {
  const text = (key: string) => store.value(key)?.text;
  // The callback runs only for a policy that was saved, so nothing is read or parsed for the
  // others.
  const saved = <Setting extends object>(policy: Policy, setting: () => Setting) => {
    const held = store.value(policyKey(policy));
    return held ? { revision: held.editRevision, ...setting() } : null;
  };
  // The stored rate is multiplied by 100 and rounded, because 1.15 gives 114.99999999999999 and
  // must come out as 115. Of the shop settings only the revision is told.
  return {
    taxPolicy: saved("taxPolicy", () => ({
      taxEnabled: readSetting("pos_tax_enabled", text),
      taxRateBasisPoints: Math.round(Number(readSetting("pos_tax_rate", text)) * 100),
    })),
    cashierPolicy: saved("cashierPolicy", () => ({ permissions: JSON.parse(text("pos_cashier_perms") ?? "{}") })),
    shopSettings: saved("shopSettings", () => ({})),
  };
}
