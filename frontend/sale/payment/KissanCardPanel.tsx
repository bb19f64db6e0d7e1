/*
 * Edits the card payment that the sale's draft holds under "kissanCard". That draft is begun by
 * payByCard, often with the customer's name and CNIC already in it, and ended by leaveCard through
 * the close button. Each field writes straight into the draft, so nothing has to be confirmed
 * here.
 */
import { CreditCard, X } from "lucide-react";
import { IconButton, OTHER_CODES, TextField } from "../../kit";
import { useSaleDraft, useSaleNow } from "../draft/saleDraft";
import { useKissanCardShop } from "./KissanCardButton";
import { leaveCard } from "./kissanCard";

/** Whose Kissan Card pays the bill. */
export function KissanCardPanel() {
  const { isAgri } = useKissanCardShop();
  const [card, setCard] = useSaleDraft("kissanCard");
  const sale = useSaleNow();
  // Asks only for the kind of shop, not for takesCard: a card payment already begun stays visible
  // and can be cancelled after the card setting is turned off.
  if (!isAgri || !card) return null;
  const change = (changes: Partial<typeof card>) => setCard({ ...card, ...changes });
  // The CNIC field keeps digits and hyphens only: "35202 1234567x1" becomes "3520212345671". Its
  // 15 characters hold 13 digits and two hyphens. The name takes the focus only if it is empty
  // when the panel appears.
  return (
    <section aria-label="Kissan Card payment" className="grid grid-cols-1 gap-2 rounded-lg border border-input p-2.5">
      <header className="flex items-center gap-2">
        <CreditCard size={15} className="flex-none text-accent" aria-hidden />
        <h3 className="flex-1 font-strong">Kissan Card — whole bill</h3>
        <IconButton icon={X} label="Cancel Kissan Card payment" className="size-6" onClick={() => leaveCard(sale)} />
      </header>
      <p className="text-sm text-muted">Take the payment on the bank terminal or app first. No cash change is given.</p>
      <TextField
        label="Farmer name"
        required
        autoFocus={!card.name}
        className="control-sm"
        value={card.name}
        onChange={(name) => change({ name })}
      />
      <TextField
        label="CNIC"
        required
        inputMode="numeric"
        maxLength={15}
        placeholder="35202-1234567-1"
        className="control-sm"
        value={card.cnic}
        onChange={(typed) => change({ cnic: typed.replace(/[^\d-]/g, "") })}
      />
      <TextField
        label="Transaction ref (optional)"
        {...OTHER_CODES}
        maxLength={60}
        className="control-sm"
        value={card.reference}
        onChange={(reference) => change({ reference })}
      />
    </section>
  );
}
