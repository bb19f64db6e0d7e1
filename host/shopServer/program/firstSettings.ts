import { COUNTER_PAGES, roleKeys } from "../../../shared/people/roles";
import { policyKey } from "../commands/policyCommands";
import { MAIN_COUNTER } from "../counters/shopCounters";
import type { SharedShop } from "../sharedShop";

/** The tax of the server PC: without a first policy, nothing could be sold on credit. */
export interface FirstTax {
  isCharged: boolean;
  rate: string;
}

/** Another setting of the server PC that holds for every counter from now on, as it is stored. */
export interface FirstSetting {
  key: string;
  text: string;
}

/** What every counter goes by until the owner changes it. */
export interface FirstSettings {
  tax: FirstTax;
  settings: readonly FirstSetting[];
}

export async function storeFirstSettings({ store }: SharedShop, { tax, settings }: FirstSettings): Promise<void> {
  const { pages } = roleKeys("cashier");
  if (store.value(pages)) return;
  await store.change(async (turn) => {
    turn.setValue(pages, JSON.stringify(COUNTER_PAGES), MAIN_COUNTER);
    turn.setValue("pos_tax_enabled", JSON.stringify(tax.isCharged), MAIN_COUNTER);
    turn.setValue("pos_tax_rate", tax.rate, MAIN_COUNTER);
    turn.setValue(policyKey("taxPolicy"), "first", MAIN_COUNTER);
    for (const { key, text } of settings) turn.setValue(key, text, MAIN_COUNTER);
  });
}
