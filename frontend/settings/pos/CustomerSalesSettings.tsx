/*
 * Shows two switches that depend on each other: credit needs a customer to owe it. Both display
 * the stored settings and keep no state of their own, so a switch moves once the setting has
 * changed.
 */
import { UserRound } from "lucide-react";
import type { CustomerSalesConfig } from "../../../shared/records/settings";
import { useCustomerSalesSettings } from "../../core/settings";
import { FormSection, Switch } from "../../kit";
import { useSettingSwitch } from "./shopSettings";

/** Whether bills can name a customer, and be left unpaid. */
export function CustomerSalesSettings() {
  const { customerSelection, creditSales } = useCustomerSalesSettings();
  const change = useSettingSwitch();
  // Only the pressed switch is passed on, and the other one is adjusted where the change is
  // stored. With both on, turning customer selection off sends just that, and both end up off;
  // turning credit on from there brings both back.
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
