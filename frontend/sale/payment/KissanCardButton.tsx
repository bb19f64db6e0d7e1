import { CreditCard } from "lucide-react";
import { getAgriSettings, getBusinessTypeId } from "../../core/settings";
import { useStored } from "../../core/store/useStored";
import { Button } from "../../kit";
import { useSaleScreen } from "../draft/SaleScreenContext";
import { useSaleDraft, useSaleNow } from "../draft/saleDraft";
import { leaveCard, payByCard } from "./kissanCard";

/** Whether the shop sells to farmers at all, and whether it takes their card. */
export const useKissanCardShop = () => useStored(kissanCardShop);

function kissanCardShop(): { isAgri: boolean; takesCard: boolean } {
  const isAgri = getBusinessTypeId() === "agri";
  return { isAgri, takesCard: isAgri && getAgriSettings().kissanCard };
}

/** Pays the whole bill with a farmer's Kissan Card, or leaves that again. */
export function KissanCardButton() {
  const { takesCard } = useKissanCardShop();
  const { customer } = useSaleScreen();
  const [card] = useSaleDraft("kissanCard");
  const sale = useSaleNow();
  if (!takesCard) return null;

  return (
    <Button
      icon={CreditCard}
      aria-pressed={card !== null}
      className="kissan-button"
      onClick={() => (card ? leaveCard(sale) : payByCard(sale, customer))}
    >
      Kissan Card
    </Button>
  );
}
