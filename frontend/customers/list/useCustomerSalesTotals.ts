import { useEffect, useState } from "react";
import { useOrders } from "../../core/providers/orders";
import { readJson } from "../../core/settings";
import { salesStats } from "../../core/store/storeClient";
import { useStored } from "../../core/store/useStored";
import { useWhileShown } from "../../kit";

/** What each customer has bought here, in rupees, by the customer's id as text. */
type CustomerSalesTotals = Readonly<Record<string, number>>;

/** The totals of all counters, when this PC is one of several. */
const totalsOfShop = (): CustomerSalesTotals | null => readJson("mc_customer_purchase_totals", null);

/** What each customer has bought, kept up to date; null until it is known: adding up years of sales takes a moment. */
export function useCustomerSalesTotals(): CustomerSalesTotals | null {
  const sales = useWhileShown(useOrders().completedOrders);
  const ofShop = useStored(totalsOfShop);
  const [recorded, setRecorded] = useState<CustomerSalesTotals | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: every sale changes the totals
  useEffect(() => {
    if (ofShop) return;
    let isOver = false;
    salesStats().then(
      ({ byCustomer }) => isOver || setRecorded(byCustomer),
      (failure) => console.error("The customers' purchases could not be added up.", failure),
    );
    return () => {
      isOver = true;
    };
  }, [sales, ofShop]);
  return ofShop ?? recorded;
}
