/*
 * Adds or edits a supplier, and while adding can also put back a deleted one of the same name.
 * Both ways send `saveSupplier` through `shop.perform` and share one action, so they share its
 * busy state and error message. The form closes after success; while the shop is blocked by
 * something else it draws nothing but stays mounted with its values.
 */
import { Contact, MapPin, Truck, Wallet } from "lucide-react";
import { useState } from "react";
import { toPutBack, withBalance } from "../../../shared/events/deletedAccounts";
import { saveSupplier } from "../../../shared/events/supplier";
import type { Supplier } from "../../../shared/records/party";
import { useLedger } from "../../core/providers/ledger";
import type { Shop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { useStoredList } from "../../core/store/storedState";
import {
  FormDialog,
  FormSection,
  PhoneField,
  PutBackNotice,
  StatusSwitch,
  TextField,
  useAction,
  useFeatureGuard,
  useForm,
} from "../../kit";
import { fieldsOf, namesakes, supplierProblems } from "./supplierFields";

interface Props {
  /** Whom the form changes; without it, it adds somebody. */
  supplier?: Supplier;
  shop: Shop;
  onClose(): void;
}

/** Adds or changes a supplier. It is open while it is rendered. */
export function SupplierForm({ supplier, shop, onClose }: Props) {
  // The check gets the stored phone beside the typed fields, so it can tell an unchanged number
  // from a new one.
  const form = useForm(fieldsOf(supplier), (fields) => supplierProblems(fields, fieldsOf(supplier).phone));
  const action = useAction("Could not save supplier.", showToast.error);
  const may = useFeatureGuard("Suppliers");
  // Stays the same for as long as the form is mounted, so every try from this form is sent under
  // one id.
  const [formId] = useState(() => crypto.randomUUID());

  // Editing and adding need different rights, and the presence of `supplier` decides which one is
  // asked for.
  const save = () => {
    if (!may(supplier ? "edit" : "create")) return;
    void action.run(async () => {
      // `onClose` below is reached only when this succeeds. A failure leaves the form open, with
      // what was typed, for another try.
      await shop.perform(saveSupplier, { supplier, formId, fields: form.values }, onClose);
      onClose();
    });
  };
  const suppliers = useStoredList("pos_suppliers");
  const { balanceFor } = useLedger();
  // The ledger is asked with the id as text, whatever type the record holds.
  const balanceOf = ({ id }: Supplier) => balanceFor("supplier", String(id));
  // Worked out again at each drawing, so the offer follows the name as it is typed. An edit never
  // gets an offer, since the form then already stands for a stored supplier.
  const deleted = supplier ? undefined : toPutBack(namesakes(form.values.name, suppliers), balanceOf);
  // Puts a deleted supplier back in the list. It needs the "edit" right, not "create", because an
  // existing record is changed.
  const listAgain = (person: Supplier) => {
    if (!may("edit")) return;
    void action.run(async () => {
      // Sends the fields of the stored record, not those of the form. If the user has typed a new
      // phone or city beside the old name, these are not taken over.
      await shop.perform(saveSupplier, { supplier: person, formId, fields: fieldsOf(person) }, onClose);
      showToast.success(`${person.name} is in the list again, with the old account.`);
      onClose();
    });
  };
  // What was typed waits here until the shop server can be asked again.
  if (shop.blocked && !action.busy) return null;
  // The same dialog serves both uses; only the title and the button text depend on `supplier`.
  return (
    <FormDialog
      title={supplier ? "Edit Supplier" : "Add New Supplier"}
      note="Only the name is required."
      icon={Truck}
      size="lg"
      form={form}
      action={action}
      submitLabel={supplier ? "Save Changes" : "Add Supplier"}
      onSave={save}
      onClose={onClose}
    >
      <FormSection icon={Contact} title="Contact details">
        <div className="grid grid-cols-2 gap-3">
          <TextField label="Name" required placeholder="Supplier name" {...form.field("name")} />
          <PhoneField label="Phone" checked {...form.field("phone")} />
          <TextField label="Email" type="email" placeholder="name@example.com" {...form.field("email")} />
          <TextField label="Company" placeholder="Company name" {...form.field("company")} />
        </div>
      </FormSection>
      {deleted && (
        <PutBackNotice
          text={`${deleted.name} was deleted${withBalance(balanceOf(deleted))}.`}
          busy={action.busy}
          onPutBack={() => listAgain(deleted)}
        />
      )}
      <FormSection icon={MapPin} title="Address">
        <div className="grid grid-cols-2 gap-3">
          <TextField label="Address" placeholder="Street address" {...form.field("address")} />
          <TextField label="City" placeholder="City" {...form.field("city")} />
        </div>
      </FormSection>
      <FormSection icon={Wallet} title="Account">
        <div>
          <span className="field-label">Status</span>
          <StatusSwitch
            label="Supplier status"
            status={form.values.status}
            onToggle={() => form.change({ status: form.values.status === "Active" ? "Inactive" : "Active" })}
          />
        </div>
      </FormSection>
    </FormDialog>
  );
}
