import { CreditCard } from "lucide-react";
import { getAgriSettings, getBusinessTypeId } from "../../core/settings";
import { useStored } from "../../core/store/useStored";
import { Button } from "../../kit";
import { useSaleScreen } from "../draft/SaleScreenContext";
import { useSaleDraft } from "../draft/saleDraft";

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
  const [card, setCard] = useSaleDraft("kissanCard");
  const [, setAccount] = useSaleDraft("account");
  const [, setShowSplit] = useSaleDraft("showSplit");
  if (!takesCard) return null;

  const start = () => {
    setShowSplit(false);
    if (customer?.credit) setAccount({ ...customer, credit: false, paid: "", installment: undefined });
    setCard({ name: customer?.name ?? "", cnic: customer?.cnic ?? "", reference: "" });
  };
  return (
    <Button
      icon={CreditCard}
      aria-pressed={card !== null}
      className="kissan-button"
      onClick={() => (card ? setCard(null) : start())}
    >
      Kissan Card
    </Button>
  );
}
