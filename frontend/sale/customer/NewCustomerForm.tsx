import { useState } from "react";
import { localDay } from "../../../shared/day/businessDay";
import { Refusal } from "../../../shared/refusal";
import { showToast } from "../../core/showToast";
import { digitsOnly, isValidPhone } from "../../core/text/phones";
import { createCustomerWithOpening } from "../../customers";
import { Button, PhoneField, TextField, useAction, useFeatureGuard } from "../../kit";
import type { ChosenCustomer, ShopCustomers } from "./customerChoice";

interface Props {
  first: { name: string; phone: string };
  shop: ShopCustomers;
  onAdded(customer: ChosenCustomer): void;
  onBack(): void;
}

/** Adds a customer while the bill is being made. */
export function NewCustomerForm({ first, shop, onAdded, onBack }: Props) {
  const [name, setName] = useState(first.name);
  const [phone, setPhone] = useState(first.phone);
  const { busy, run } = useAction("Customer could not be saved.", showToast.error);
  const may = useFeatureGuard("Customers");

  const store = async () => {
    const details = { name: name.trim(), phone: digitsOnly(phone) };
    if (!details.name) throw new Refusal("Customer name is required");
    if (!isValidPhone(phone)) throw new Refusal("Enter a valid 10 or 11 digit phone number");
    onAdded(shop.isShared ? await addToShop(shop, details) : await createCustomerWithOpening(details));
  };
  const add = () => {
    if (!shop.blocked && may("create")) void run(store);
  };

  return (
    <section
      aria-label="New customer"
      className="grid grid-cols-1 gap-2 rounded-lg border border-input p-2"
      onKeyDown={(event) => {
        event.stopPropagation();
        if (event.key === "Escape") onBack();
        if (event.key !== "Enter" || !(event.target instanceof HTMLInputElement)) return;
        event.preventDefault();
        if (!event.repeat) add();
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
      <div className="grid grid-cols-2 gap-2">
        <Button size="sm" onClick={onBack}>
          Back
        </Button>
        <Button size="sm" variant="main" busy={busy} onClick={add}>
          Add customer
        </Button>
      </div>
    </section>
  );
}

/** The shop server gives the customer an id. */
async function addToShop(shop: ShopCustomers, details: { name: string; phone: string }): Promise<ChosenCustomer> {
  const { customerId } = await shop.submit({
    kind: "profile",
    localId: null,
    expectedRevision: null,
    profile: { ...details, address: "", city: "", status: "Active", creditLimit: 0 },
    opening: { amount: 0, side: "due", date: localDay(new Date()) },
  });
  return { ...details, id: Number(customerId) };
}
