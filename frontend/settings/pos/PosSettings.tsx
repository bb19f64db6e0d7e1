import { useBusinessType } from "../../core/settings";
import { Card } from "../../kit";
import { AgriSettingsCard } from "./AgriSettingsCard";
import { CustomerSalesSettings } from "./CustomerSalesSettings";
import { GodownSettingsCard } from "./GodownSettingsCard";
import { ShopSettingsCards } from "./shopSettings";
import { TradeDiscountSettings } from "./TradeDiscountSettings";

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
