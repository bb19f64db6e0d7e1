/*
 * Turns a typed name and phone into a customer for the open bill: a newly stored one, one who
 * already has the number, or a deleted one who is put back. Storing and putting back both go
 * through `run`, which reports failures, and `store`, which marks the sale with this form's id and
 * hands the customer on only if that mark still stands when the answer comes. Owners of the number
 * are offered first, but adding anyway stays possible.
 */
import { useRef, useState } from "react";
import { saveCustomer } from "../../../shared/events/customer";
import type { Customer } from "../../../shared/records/party";
import { Refusal } from "../../../shared/refusal";
import type { Shop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { digitsOnly, isValidPhone } from "../../core/text/phones";
import { ownersOf, useDeletedOwner } from "../../customers";
import { Button, PhoneField, PutBackNotice, TextField, useAction, useFeatureGuard } from "../../kit";
import { useSaleNow } from "../draft/saleDraft";
import { CustomerMatches } from "./CustomerMatches";
import type { ChosenCustomer } from "./customerChoice";
import { isFunctionKey } from "./keepTyping";

interface Props {
  first: { name: string; phone: string };
  /** Whom the shop has already, the deleted ones too, and their codes by id. */
  known: { customers: readonly Customer[]; codes: ReadonlyMap<string, string> };
  shop: Pick<Shop, "perform" | "blocked">;
  onChoose(customer: ChosenCustomer): void;
  onBack(): void;
}

/** Adds a customer while the bill is being made, or finds out that the number is somebody's already. */
export function NewCustomerForm({ first, known, shop, onChoose, onBack }: Props) {
  // Made once and kept while the form is mounted, so a second try after a failure sends the same
  // `formId`. The same id is the mark under `addingCustomer`.
  const [formId] = useState(() => crypto.randomUUID());
  const [name, setName] = useState(first.name);
  const [phone, setPhone] = useState(first.phone);
  const { busy, run } = useAction("Customer could not be saved.", showToast.error);
  const may = useFeatureGuard("Customers");
  const sale = useSaleNow();
  const offers = useRef<HTMLDivElement>(null);
  // A customer who is being stored appears in the list before the answer.
  const isAsked = isValidPhone(phone) && !busy;
  const owners = isAsked ? ownersOf(phone, known.customers).filter(({ deletedAt }) => !deletedAt) : [];
  const owner = useDeletedOwner(phone, known.customers);
  // A settled account holds up no queue.
  const deleted = owner?.isOpen ? owner : undefined;

  const store = async (save: () => Promise<ChosenCustomer>) => {
    sale.set("addingCustomer", formId);
    // Once the sale is cleared, the next one is another customer's.
    const isWanted = () => sale.get("addingCustomer") === formId;
    try {
      const customer = await save();
      // If the sale was cleared meanwhile, the customer stays stored but isn't put on the bill
      // that is open now.
      if (isWanted()) onChoose(customer);
    } finally {
      // Runs after a failure too. The mark is emptied only while it holds this id, so that of
      // another form is left alone.
      if (isWanted()) sale.set("addingCustomer", "");
    }
  };
  const add = (hasNoPhone = false) => {
    if (shop.blocked || !may("create")) return;
    void run(async () => {
      const details = { name: name.trim(), phone: digitsOnly(phone) };
      // Thrown inside `run`, so a refusal is reported the way a failed save is, and before
      // anything is sent to the shop.
      if (!details.name) throw new Refusal("Customer name is required");
      if (!hasNoPhone && !isValidPhone(phone)) throw new Refusal("Enter a valid 10 or 11 digit phone number");
      await store(async () => ({ ...details, id: await shop.perform(saveCustomer, { formId, details }) }));
    });
  };
  const putBack = () => {
    if (deleted && !shop.blocked && may("edit")) void run(() => store(() => deleted.putBack(shop, formId)));
  };

  return (
    <section
      aria-label="New customer"
      className="grid grid-cols-1 gap-2 rounded-lg border border-input p-2"
      onKeyDown={(event) => {
        if (!isFunctionKey(event)) event.stopPropagation();
        if (event.key === "Escape") onBack();
        if (event.key !== "Enter" || !(event.target instanceof HTMLInputElement)) return;
        event.preventDefault();
        if (event.repeat) return;
        const offer = offers.current?.querySelector("button");
        // While an owner or a deleted customer is offered, Enter only moves to the first button
        // there. Adding anyway then takes a press of its own button.
        if (offer) return offer.focus();
        add();
        // Enter can't add a name without a valid number, so the cursor goes on to the phone field.
        // Without a name it stays where it is, as the name is refused first.
        if (name.trim() && !isValidPhone(phone)) {
          event.currentTarget.querySelector<HTMLInputElement>("input[inputmode=tel]")?.focus();
        }
      }}
    >
      <TextField
        label="Name"
        hideLabel
        placeholder="Name"
        autoFocus
        value={name}
        onChange={setName}
        className="control-sm"
      />
      <PhoneField
        label="Phone (03xx xxxxxxx)"
        hideLabel
        placeholder="Phone (03xx xxxxxxx)"
        value={phone}
        onChange={setPhone}
        className="control-sm"
      />
      {phone === "" && (
        <Button size="sm" variant="quiet" disabled={busy} className="justify-self-start" onClick={() => add(true)}>
          Has no phone
        </Button>
      )}
      <div ref={offers} className="grid grid-cols-1 gap-2 empty:hidden">
        {owners.length > 0 && (
          <div role="status" className="grid grid-cols-1 gap-1">
            <p className="text-sm text-warn">This number already belongs to:</p>
            <CustomerMatches {...known} customers={owners} onChoose={onChoose} />
          </div>
        )}
        {deleted && <PutBackNotice text={deleted.text} busy={busy} onPutBack={putBack} />}
      </div>
      <div className="grid grid-cols-2 gap-2">
        <Button size="sm" onClick={onBack}>
          Back
        </Button>
        <Button size="sm" variant="main" busy={busy} onClick={() => add()}>
          {owners.length > 0 || deleted ? "Add anyway" : "Add customer"}
        </Button>
      </div>
    </section>
  );
}
