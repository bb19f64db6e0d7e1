/*
 * Draws the section that turns trade offers on or off and chooses between rupees per item and a
 * percentage. Both controls show the stored setting and send a change of one key through
 * useSettingSwitch, which needs ShopSettingsCards around it.
 */
import { BadgePercent } from "lucide-react";
import { useTradeOfferMode, useTradeOffers } from "../../core/settings";
import { FormSection, SelectField, Switch } from "../../kit";
import { useSettingSwitch } from "./shopSettings";

/** Whether a bill can have trade offers, and how they are typed. */
export function TradeDiscountSettings() {
  const isOn = useTradeOffers();
  const mode = useTradeOfferMode();
  // Returns at once without the right to edit, and shows a failed save by itself, so the handlers
  // have nothing to await.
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
