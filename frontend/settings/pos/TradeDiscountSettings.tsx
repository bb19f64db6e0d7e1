import { BadgePercent } from "lucide-react";
import { showToast } from "../../core/showToast";
import { useStoredState } from "../../core/store/storedState";
import { FormSection, SelectField, Switch, useFeatureGuard } from "../../kit";

/** Whether a bill can have trade offers, and how they are typed. */
export function TradeDiscountSettings() {
  const [isOn, turn] = useStoredState("pos_trade_discount_enabled", true);
  const [mode, setMode] = useStoredState("pos_trade_discount_mode", "pkr");
  const mayDo = useFeatureGuard("Settings");
  return (
    <FormSection icon={BadgePercent} title="Discount">
      <Switch
        label="Trade Offer"
        name="Enable Trade Offer"
        hint={
          isOn ? "On: available to roles with Trade Offer permission." : "Off: no trade discount applies to POS sales."
        }
        checked={isOn}
        onChange={(next) => {
          if (!mayDo("edit")) return;
          turn(next);
          showToast.success(next ? "Trade Offer on." : "Trade Offer off.");
        }}
      />
      <SelectField
        label="Discount type"
        aria-label="Trade discount type"
        hint="Enter whole numbers on POS. Percentage applies to the item rate after product or wholesale discount. Cashier access requires the Trade Offer permission."
        disabled={!isOn}
        value={mode}
        onChange={(next) => {
          if (!mayDo("edit")) return;
          setMode(next);
          showToast.success("Trade discount type saved.");
        }}
      >
        <option value="pkr">PKR per item / pack</option>
        <option value="percent">Percentage (%)</option>
      </SelectField>
    </FormSection>
  );
}
