/*
 * Lays out the rules of the sale screen as sections in one card, with the agri card added for the
 * business type "agri". They stand within ShopSettingsCards, which gives them one shared save
 * function; useSettingSwitch throws when its section is rendered outside it. The switches and the
 * list keep no state of their own: they show stored values and send the changed key, so a change
 * that is refused or fails leaves the stored value on screen.
 */
import { BadgePercent, UserRound } from "lucide-react";
import type { CustomerSalesConfig } from "../../../shared/records/settings";
import { useBusinessType, useCustomerSalesSettings, useTradeOfferMode, useTradeOffers } from "../../core/settings";
import { Card, FormSection, SelectField, Switch } from "../../kit";
import { AgriSettingsCard } from "./AgriSettingsCard";
import { GodownSettingsCard } from "./GodownSettingsCard";
import { ShopSettingsCards, useSettingSwitch } from "./shopSettings";

/** The rules of the sale screen. Each acts the moment it is changed. */
export function PosSettings() {
  const { id } = useBusinessType();
  return (
    <Card title="POS Settings" subtitle="Configure discounts, customer selection and credit sales.">
      <ShopSettingsCards>
        <TradeDiscountSettings />
        <CustomerSalesSettings />
        <GodownSettingsCard />
        {id === "agri" && <AgriSettingsCard />}
      </ShopSettingsCards>
    </Card>
  );
}

/** Whether a bill can have trade offers, and how they are typed. */
function TradeDiscountSettings() {
  // Switching sends `enabled` alone and choosing a type sends `mode` alone. While trade offers are
  // off, the type stays visible but cannot be changed.
  const isOn = useTradeOffers();
  const mode = useTradeOfferMode();
  // This checks the right to edit and shows a failed save itself, so the handlers below neither
  // wait for it nor catch anything.
  const change = useSettingSwitch();
  return (
    <FormSection icon={BadgePercent} title="Discount">
      <Switch
        label="Trade Offer"
        name="Enable Trade Offer"
        hint={
          isOn ? "On: available to roles with Trade Offer permission." : "Off: no trade discount applies to POS sales."
        }
        checked={isOn}
        onChange={(enabled) => change({ tradeDiscount: { enabled } }, enabled ? "Trade Offer on." : "Trade Offer off.")}
      />
      <SelectField
        label="Discount type"
        aria-label="Trade discount type"
        hint="Enter whole numbers on POS. Percentage applies to the item rate after product or wholesale discount. Cashier access requires the Trade Offer permission."
        disabled={!isOn}
        value={mode}
        onChange={(next) => change({ tradeDiscount: { mode: next } }, "Trade discount type saved.")}
      >
        <option value="pkr">PKR per item / pack</option>
        <option value="percent">Percentage (%)</option>
      </SelectField>
    </FormSection>
  );
}

/** Whether bills can name a customer, and be left unpaid. */
function CustomerSalesSettings() {
  const { customerSelection, creditSales } = useCustomerSalesSettings();
  const change = useSettingSwitch();
  // Both switches share this sentence, and each sends its own key, for example { creditSales: true
  // }. The link between the two that the hints describe is not made in this component.
  const turn = (customerSales: Partial<CustomerSalesConfig>) =>
    change({ customerSales }, "Customer and credit sales settings saved.");
  return (
    <FormSection icon={UserRound} title="Customer & Credit Sales">
      <Switch
        label="Show customer selection in cart"
        hint="Show Walk-in Customer and let the cashier select a customer. Turning this off also disables credit sales."
        checked={customerSelection}
        onChange={(isOn) => turn({ customerSelection: isOn })}
      />
      <Switch
        label="Allow credit sales"
        hint="Allow unpaid amounts and installments on a selected customer account, subject to staff permissions. Turning this on also enables customer selection."
        checked={creditSales}
        onChange={(isOn) => turn({ creditSales: isOn })}
      />
      <p className="text-sm text-muted">
        Existing customers, sales and account balances are kept. These settings apply to new POS sales.
      </p>
    </FormSection>
  );
}
