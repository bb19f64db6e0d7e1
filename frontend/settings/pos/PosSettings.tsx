import { useBusinessType } from "../../core/settings";
import { Card } from "../../kit";
import { AgriSettingsCard } from "./AgriSettingsCard";
import { CustomerSalesSettings } from "./CustomerSalesSettings";
import { GodownSettingsCard } from "./GodownSettingsCard";
import { TradeDiscountSettings } from "./TradeDiscountSettings";

/** The rules of the sale screen. Each acts the moment it is changed. */
export function PosSettings() {
  const { id } = useBusinessType();
  return (
    <Card title="POS Settings" subtitle="Configure discounts, customer selection and credit sales.">
      <div className="grid items-start gap-3 xl:grid-cols-2">
        <TradeDiscountSettings />
        <CustomerSalesSettings />
        <GodownSettingsCard />
        {id === "agri" && <AgriSettingsCard />}
      </div>
    </Card>
  );
}
