/*
 * Shows the dialog in which a customer's details are typed, and saves them through the shop. The
 * typed values live in one form state, which the sections below read and change through the form
 * handed to them. Saving asks for the user's rights first and then runs inside an action, so a
 * refusal thrown there is handled together with failures of the write. While somebody new is
 * typed, the phone is also looked up among deleted customers, and putting one back is a second way
 * to finish.
 */
import { Contact, Scale, Sprout, UserPen, UserPlus, Wallet } from "lucide-react";
import { useState } from "react";
import { flushSync } from "react-dom";
import { saveCustomer } from "../../../shared/events/customer";
import { NO_CREDIT_BY_HAND } from "../../../shared/events/ledgerEntry";
import type { Customer } from "../../../shared/records/party";
import { Refusal } from "../../../shared/refusal";
import { useAuth } from "../../core/auth";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { useBusinessType } from "../../core/settings";
import type { Shop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import {
  Button,
  Checkbox,
  DateField,
  type Form,
  FormDialog,
  FormSection,
  NumberField,
  PhoneField,
  PutBackNotice,
  SelectField,
  StatusSwitch,
  TextField,
  useAction,
  useFeatureGuard,
  useForm,
} from "../../kit";
import { type CustomerFields, customerProblems, detailsOf, fieldsOf, openingOf } from "./customerFields";
import { useDeletedOwner } from "./useDeletedOwner";

interface Props {
  /** Whom the form changes; without it, it adds somebody. */
  customer?: Customer;
  /**
   * Taken whole: the form leaves out the customer being changed by itself, and looks for a deleted
   * owner of the phone in the same list.
   */
  customers: readonly Customer[];
  shop: Pick<Shop, "perform" | "blocked">;
  onClose(): void;
}

/** Adds or changes a customer. It is open while it is rendered. */
export function CustomerForm({ customer, customers, shop, onClose }: Props) {
  const isAgri = useBusinessType().id === "agri";
  // Without the customer being changed, who would otherwise be compared with their own entry. For
  // a new one there is no id to match, so everybody stays.
  const others = customers.filter(({ id }) => id !== customer?.id);
  // Taken once, when the form opens. A customer or business day that changes meanwhile doesn't
  // overwrite what is being typed.
  const [start] = useState(() => fieldsOf(customer, currentBusinessDay()));
  // One id for as long as the form is open, so a second try after a failure carries the same id as
  // the first.
  const [formId] = useState(() => crypto.randomUUID());
  // The phone from the start goes along when a customer is changed, so the check can tell an
  // untouched number from a new one; for somebody new it is undefined.
  const form = useForm(start, (fields) => customerProblems(fields, others, customer && start.phone));
  const action = useAction("Could not save customer.", showToast.error);
  const may = useFeatureGuard("Customers");
  const { user } = useAuth();

  const save = () => {
    // An opening balance is a posting to the account, so somebody new with an amount above zero
    // needs the "account" right besides "create". With zero, "create" is enough.
    const opening = openingOf(form.values);
    if (!may(customer ? "edit" : "create")) return;
    if (!customer && opening.amount > 0 && !may("account")) return;
    void action.run(async () => {
      // An advance means that the shop owes the customer, which a cashier may not enter by hand.
      // An opening balance that the customer owes isn't stopped here.
      const isGift = !customer && opening.amount > 0 && opening.side === "advance";
      if (isGift && user?.role === "cashier") throw new Refusal(NO_CREDIT_BY_HAND);
      const details = detailsOf(form.values, isAgri);
      // If this rejects, the onClose below isn't reached and the action reports the failure.
      await shop.perform(saveCustomer, { customer, formId, details, opening }, onClose);
      onClose();
    });
  };
  // The hook has to run at each render, so a customer being changed is handed over as an empty
  // phone instead of skipping the call.
  const deleted = useDeletedOwner(customer ? "" : form.values.phone, customers);
  const putBack = () => {
    // Putting back changes a customer who is already known, so it needs "edit", not "create".
    if (!deleted || !may("edit")) return;
    void action.run(async () => {
      await deleted.putBack(shop, formId, onClose);
      onClose();
    });
  };
  // What was typed waits here until the shop server can be asked again.
  if (shop.blocked) return null;
  return (
    <FormDialog
      title={customer ? "Edit Customer" : "New Customer"}
      note={customer ? "Update this customer's details." : "Name and phone are required."}
      icon={customer ? UserPen : UserPlus}
      size="lg"
      form={form}
      action={action}
      submitLabel={customer ? "Update Customer" : "Save Customer"}
      onSave={save}
      onClose={onClose}
    >
      <ContactDetails form={form} />
      {deleted && <PutBackNotice text={deleted.text} busy={action.busy} onPutBack={putBack} />}
      {isAgri && <FarmerDetails form={form} />}
      <FormSection icon={Wallet} title="Account">
        <div className="grid grid-cols-2 gap-3">
          <NumberField label="Credit Limit (Rs.)" placeholder="0 = no limit" {...form.field("creditLimit")} />
          <div>
            <span className="field-label">Status</span>
            <StatusSwitch
              label="Customer status"
              status={form.values.status}
              onToggle={() => form.change({ status: form.values.status === "Active" ? "Inactive" : "Active" })}
            />
          </div>
        </div>
      </FormSection>
      {!customer && <OpeningBalance form={form} />}
    </FormDialog>
  );
}

interface SectionProps {
  form: Form<CustomerFields>;
}

/**
 * A phone is required, but a customer without one can still be saved: once the empty field has
 * been refused, a button offers to say so.
 */
function ContactDetails({ form }: SectionProps) {
  const phone = form.field("phone");
  return (
    <FormSection icon={Contact} title="Contact details">
      <div className="grid grid-cols-2 gap-3">
        <TextField label="Name" required placeholder="Full name" {...form.field("name")} />
        <div className="grid content-start gap-1">
          <PhoneField label="Phone" required checked {...phone} />
          {phone.error && phone.value === "" && (
            <Button
              size="sm"
              className="justify-self-start"
              onClick={({ currentTarget: { form: whole } }) => {
                // This button goes with the refusal, and then belongs to no form.
                flushSync(() => form.change({ hasNoPhone: true, phone: "" }));
                // Submits the whole form as its own button would, so the checks run again. The
                // change has to be rendered by then, or the save would still see the old values
                // and refuse the phone once more.
                whole?.requestSubmit();
              }}
            >
              Has no phone
            </Button>
          )}
        </div>
        <TextField label="Address" placeholder="Street address" {...form.field("address")} />
        <TextField label="City" placeholder="e.g. Karachi" {...form.field("city")} />
      </div>
    </FormSection>
  );
}

/**
 * The CNIC field drops whatever is neither digit nor hyphen, so "35202 1234567-1" becomes
 * "352021234567-1". Its onChange must stay after the spread, which would otherwise put the plain
 * one back. Fifteen characters are the 13 digits and two hyphens.
 */
function FarmerDetails({ form }: SectionProps) {
  const cnic = form.field("cnic");
  return (
    <FormSection icon={Sprout} title="Farmer details">
      <div className="grid grid-cols-2 gap-3">
        <TextField
          label="CNIC"
          inputMode="numeric"
          placeholder="35202-1234567-1"
          maxLength={15}
          {...cnic}
          onChange={(text) => cnic.onChange(text.replace(/[^\d-]/g, ""))}
        />
        <TextField label="Village / Mauza" placeholder="e.g. Chak 45 GB" {...form.field("village")} />
        <TextField label="Crops" placeholder="e.g. Wheat, Cotton" maxLength={80} {...form.field("crops")} />
        <NumberField label="Land (acres)" placeholder="e.g. 12.5" {...form.field("acres")} />
      </div>
      <Checkbox
        label="Dealer (wholesale customer)"
        hint="Another shop buying for resale: the POS turns on wholesale rates when this customer is chosen."
        checked={form.values.dealer}
        onChange={(dealer) => form.change({ dealer })}
      />
    </FormSection>
  );
}

/**
 * Rendered for new customers alone. The type chosen here decides whether the save treats the
 * amount as a debt or as an advance.
 */
function OpeningBalance({ form }: SectionProps) {
  return (
    <FormSection icon={Scale} title="Opening balance (optional)">
      <div className="grid grid-cols-3 gap-3">
        <NumberField
          label="Amount (Rs.)"
          aria-label="Opening balance"
          placeholder="0"
          {...form.field("openingBalance")}
        />
        <SelectField label="Balance type" aria-label="Opening balance type" {...form.field("openingSide")}>
          <option value="due">Customer owes us</option>
          <option value="advance">Customer advance</option>
        </SelectField>
        <DateField label="Opening date" aria-label="Opening balance date" {...form.field("openingDate")} />
      </div>
      <p className="text-sm text-muted">
        Old balance brought forward. It does not add a sale or money to the Cash Book. Leave zero for a new account.
      </p>
    </FormSection>
  );
}
