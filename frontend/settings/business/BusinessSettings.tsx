/*
 * Edits the shop's name, owner, contact details and logo, and saves what differs from the stored
 * profile. The form starts from the store, is checked while it is edited, and restarts from the
 * store after a save, so it then shows what was really kept. An administrator's changes may also
 * mean that the shop has another owner: a notice by the save bar says what will end, and saving
 * ends it. The steps of a save run in order, and a failure in one leaves out those after it.
 */
import { useEffect, useState } from "react";
import { EMAIL } from "../../../shared/reports/emailRecipients";
import { useAuth } from "../../core/auth";
import { APP_NAME } from "../../core/look/appName";
import { getShopProfile, saveShopProfile } from "../../core/settings";
import { useBizInfo } from "../../core/settings/useBizInfo";
import { showToast } from "../../core/showToast";
import { isValidPhone } from "../../core/text/phones";
import {
  BusinessPhoneInput,
  Card,
  Field,
  IconInput,
  TextAreaField,
  TextField,
  useAction,
  useDirtyGuard,
  useFeatureGuard,
  useForm,
  useSavedNote,
} from "../../kit";
import { CURRENCIES } from "../../setup";
import { SaveBar } from "../SaveBar";
import { forOwner, hasOtherOwner, saysWhatEnds } from "./newOwner";
import { ShopLogo } from "./ShopLogo";

/** What can be changed; `latestLogo` is one that was chosen and not yet saved. */
function storedFields() {
  // Read for the first values and again after a save, when the empty `latestLogo` makes the saved
  // logo count as no longer pending.
  const { name, owner, phone, address, adminEmail } = getShopProfile();
  return { latestLogo: "", name, owner, phone, address, adminEmail };
}

/**
 * Each entry is `false` or the message to show. An empty phone or email passes. An email equal to
 * the stored one isn't tested, so an address that doesn't fit the pattern can't block a change to
 * another field.
 */
const check = ({ phone, adminEmail }: ReturnType<typeof storedFields>) => ({
  phone: phone !== "" && !isValidPhone(phone) && "Choose the country and enter a valid phone number",
  adminEmail:
    adminEmail.trim() !== "" &&
    adminEmail !== getShopProfile().adminEmail &&
    !EMAIL.test(adminEmail.trim()) &&
    "Enter a valid email address",
});

/** The shop as its receipts, reports and reminders name it. */
export function BusinessSettings() {
  const { logo, currency } = useBizInfo();
  const isAdministrator = useAuth().user?.role === "admin";
  const mayDo = useFeatureGuard("Settings");
  const form = useForm(storedFields(), check);
  const saving = useAction("Business details could not be saved.", showToast.error);
  const [isSaved, saySaved] = useSavedNote();
  const [sendsCopies, noteSendsCopies] = useState(false);
  useDirtyGuard(form.isDirty);
  useEffect(() => {
    // Where the desktop bridge or this method is absent, the whole chain is skipped and the state
    // stays false. A rejected question ends the same way, so neither the notice nor the save then
    // deals with Drive copies.
    window.posDesktop?.sendsDriveCopies?.().then(noteSendsCopies, () => {});
  }, []);

  const save = () => {
    if (!mayDo("edit")) return;
    void saving.run(async () => {
      // `latestLogo` is taken out because it belongs to the form alone; it goes into the profile
      // as `logo`, and an empty one leaves the present logo. A name of blanks becomes the app's
      // own name.
      const { latestLogo, name, adminEmail, ...others } = form.values;
      const profile = {
        ...others,
        logo: latestLogo || logo,
        name: name.trim() || APP_NAME,
        adminEmail: adminEmail.trim(),
      };
      // The email is the administrator's alone, and on a counter it is all that can be changed.
      const before = getShopProfile();
      const stored: Readonly<Record<string, string>> = { ...before };
      // Compares with the store as it is now, not as it was when the form opened. If the phone
      // alone differs, `{ phone }` is all that is sent, so untouched details aren't written again.
      const changed = Object.entries(profile).filter(([detail, text]) => text !== stored[detail]);
      if (isAdministrator && sendsCopies && hasOtherOwner(before, profile)) {
        // Comes before the profile is saved: if the copies can't be ended, the error leaves this
        // function and the old details stay stored, so another try still sees the change of owner.
        await window.posDesktop?.endDriveCopies?.();
        // Noted at once, so that a second try after a failed save doesn't end the copies again.
        noteSendsCopies(false);
      }
      // What changes for the owner goes in the same call as the details. Anyone who isn't an
      // administrator passes an empty object.
      await saveShopProfile(Object.fromEntries(changed), isAdministrator ? forOwner(before, profile) : {});
      form.restart(storedFields());
      saySaved();
    });
  };
  // Worked out from the unsaved values on each render, so the notice appears while the
  // administrator is still typing.
  const ending = isAdministrator ? saysWhatEnds(getShopProfile(), form.values, sendsCopies) : "";
  return (
    <form noValidate className="grid gap-2.5" onSubmit={form.submit(save)}>
      <Card title="Business Information">
        <ShopLogo
          logo={form.values.latestLogo || logo}
          onChoose={(latestLogo) => mayDo("edit") && form.change({ latestLogo })}
        />
        <div className="mt-3.5 grid items-start gap-3 md:grid-cols-2">
          <TextField label="Business Name" {...form.field("name")} />
          <TextField label="Owner Name" placeholder="Owner name" {...form.field("owner")} />
          <Field label="Contact Number" error={form.field("phone").error}>
            {(wiring) => (
              <BusinessPhoneInput {...wiring} value={form.values.phone} onChange={(phone) => form.change({ phone })} />
            )}
          </Field>
          {isAdministrator ? (
            <TextField
              label="Email"
              type="email"
              hint="Only this account's Google Drive gets backups. After a change, connect it again."
              {...form.field("adminEmail")}
            />
          ) : (
            <ReadOnlyField label="Email (read-only)" value={form.values.adminEmail} />
          )}
          <TextAreaField label="Address" rows={2} placeholder="Shop #1, Main Market, City" {...form.field("address")} />
          <ReadOnlyField
            label="Currency (read-only)"
            hint="Selected during setup. Currency cannot be changed after setup."
            value={currencyText(currency)}
          />
        </div>
      </Card>
      <SaveBar isSaved={isSaved} busy={saving.busy} disabled={!form.isDirty && !isSaved}>
        {ending && (
          <p role="status" className="mr-auto rounded-lg bg-warn-soft px-3 py-2 text-warn">
            {ending}
          </p>
        )}
      </SaveBar>
    </form>
  );
}

/**
 * A code that isn't in the list is shown by itself, so the field isn't left blank.
 */
function currencyText(code: string): string {
  const known = CURRENCIES.find((currency) => currency.code === code);
  return known ? `${code} - ${known.name}` : code;
}

function ReadOnlyField({ value, ...texts }: { label: string; hint?: string; value: string }) {
  return <Field {...texts}>{(wiring) => <IconInput {...wiring} readOnly disabled value={value} />}</Field>;
}
