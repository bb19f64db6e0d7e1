import { UserRound } from "lucide-react";
import type { CustomerSalesConfig } from "../../../shared/records/settings";
import { CUSTOMER_SALES_DEFAULTS } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { useStoredState } from "../../core/store/storedState";
import { FormSection, Switch, useFeatureGuard } from "../../kit";

/** Credit needs somebody who owes it: each switch takes the other along where it must. */
const withSelection = ({ creditSales }: CustomerSalesConfig, customerSelection: boolean) => {
  return { customerSelection, creditSales: creditSales && customerSelection };
};
const withCredit = ({ customerSelection }: CustomerSalesConfig, creditSales: boolean) => {
  return { customerSelection: customerSelection || creditSales, creditSales };
};

/** Whether bills can name a customer, and be left unpaid. */
export function CustomerSalesSettings() {
  const [{ customerSelection, creditSales }, set] = useStoredState<"pos_customer_sales_settings">(
    "pos_customer_sales_settings",
    CUSTOMER_SALES_DEFAULTS,
  );
  const mayDo = useFeatureGuard("Settings");
  const change = (next: (stored: CustomerSalesConfig) => CustomerSalesConfig) => {
    if (!mayDo("edit")) return;
    set(next);
    showToast.success("Customer and credit sales settings saved.");
  };
  return (
    <FormSection icon={UserRound} title="Customer & Credit Sales">
      <Switch
        label="Show customer selection in cart"
        hint="Show Walk-in Customer and let the cashier select a customer. Turning this off also disables credit sales."
        checked={customerSelection}
        onChange={(isOn) => change((stored) => withSelection(stored, isOn))}
      />
      <Switch
        label="Allow credit sales"
        hint="Allow unpaid amounts and installments on a selected customer account, subject to staff permissions. Turning this on also enables customer selection."
        checked={creditSales}
        onChange={(isOn) => change((stored) => withCredit(stored, isOn))}
      />
      <p className="text-sm text-muted">
        Existing customers, sales and account balances are kept. These settings apply to new POS sales.
      </p>
    </FormSection>
  );
}
