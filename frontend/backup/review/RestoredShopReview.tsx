/*
 * Lets the owner check a restored shop's details and users, then sends everything to the host in
 * one call and reloads the page. `form` holds the five details that can be edited, and `passwords`
 * just those users who get a new one, so a user without an entry keeps the old password. `finish`
 * checks both before it calls the host. A refusal or a failed call shows in the error line and
 * leaves the form as typed, ready for another try.
 */
import { useState } from "react";
import { changesOwner } from "../../../shared/backup/changesOwner";
import type { RestoreReviewStatus, ReviewedDetails } from "../../../shared/bridge/backupMethods";
import { MIN_PASSWORD_LENGTH } from "../../../shared/people/accounts";
import { Refusal } from "../../../shared/refusal";
import { AppBrand, Button, ErrorLine, PausedFields, TextField, useAction } from "../../kit";
import { BACKUPS_ARE_OFF } from "../rules/backupTexts";
import { type NewPassword, ReviewedUser } from "./ReviewedUser";

type Review = Required<RestoreReviewStatus>;

const LONGEST_PASSWORD = 200;
/**
 * The fields in the order they are drawn. The business type is not among them: it is shown as
 * plain text and cannot be changed here.
 */
const DETAILS: readonly [name: keyof ReviewedDetails, label: string][] = [
  ["biz_name", "Shop name"],
  ["biz_owner", "Owner name"],
  ["biz_phone", "Phone"],
  ["biz_address", "Address"],
  ["pos_admin_email", "Registered email"],
];

const ANOTHER_OWNER =
  "With another owner's name, phone or email, the former owner gets nothing more: Google Drive is disconnected, and the day's reports by email and WhatsApp are off. Is it still your shop? Connect Google Drive again under Settings → Backup, and turn the reports on under Day Close Reports.";

/**
 * Both limits are included. Fields that were opened and left empty do match each other, but their
 * length of 0 is below the minimum, so such a user holds up the finish until a password is typed
 * or the old one is kept.
 */
const isSound = ({ password, confirmation }: NewPassword) =>
  password === confirmation && password.length >= MIN_PASSWORD_LENGTH && password.length <= LONGEST_PASSWORD;

/** What the owner of a restored shop looks at before anybody signs in. */
export function RestoredShopReview({ details, users }: Pick<Review, "details" | "users">) {
  // Read once, on mount; later edits live in `form` alone while `details` stays the state to
  // compare with. Only these five are picked, so other details such as `backup_encrypt` are not
  // sent back. A missing one becomes empty text, which gives its input a value from the start.
  const [form, setForm] = useState<ReviewedDetails>(() => {
    const { biz_name = "", biz_owner = "", biz_phone = "", biz_address = "", pos_admin_email = "" } = details;
    return { biz_name, biz_owner, biz_phone, biz_address, pos_admin_email };
  });
  const [passwords, setPasswords] = useState<ReadonlyMap<string, NewPassword>>(new Map());
  const { busy, error, run } = useAction("Could not save the shop review. Retry.");

  const setPassword = (id: string, password: NewPassword | null) => {
    // A copy, because React compares state by identity: a change within the old map would not be
    // drawn.
    const changed = new Map(passwords);
    // Null stands for keeping the old password and removes the entry. An object with two empty
    // texts is truthy and therefore stays in the map.
    if (password) changed.set(id, password);
    else changed.delete(id);
    setPasswords(changed);
  };
  const finish = () =>
    run(async () => {
      // A name of spaces alone counts as empty. The other three details may be left blank.
      if (!form.biz_name.trim() || !form.biz_owner.trim()) throw new Refusal("Enter the shop name and owner name.");
      // `every` is true for an empty map, so an owner who sets no new password passes.
      if (![...passwords.values()].every(isSound)) {
        throw new Refusal(
          "New passwords need at least 6 characters and matching confirmation (maximum 200 characters).",
        );
      }
      // The confirmation has served its purpose in the check above; the host gets the id and the
      // password alone.
      const chosen = Array.from(passwords, ([id, { password }]) => ({ id, password }));
      // A rejection leaves here, before the reload, so everything typed is still there for a
      // retry. Without a host the call is skipped and the page just reloads.
      await window.posDesktop?.finishRestoreReview?.({ details: form, passwords: chosen });
      // `reload` returns while the page is still there. The wait after it does not settle, which
      // keeps `busy` on and the fields paused until the page goes.
      location.reload();
      // Until then nothing else is to be pressed.
      await new Promise(() => {});
    });

  return (
    <form
      noValidate
      className="flex h-dvh flex-col"
      onSubmit={(event) => {
        event.preventDefault();
        void finish();
      }}
    >
      <main className="min-h-0 flex-1 overflow-y-auto px-6 py-5">
        <PausedFields disabled={busy} className="mx-auto grid w-full max-w-3xl gap-3.5">
          <AppBrand />
          <header>
            <h1 className="text-2xl font-heavy tracking-tight">Review your restored shop</h1>
            <p className="text-muted">Review the restored shop details before continuing to login.</p>
          </header>
          <section className="card grid gap-3 p-4 sm:grid-cols-2">
            {DETAILS.map(([name, label]) => (
              <TextField
                key={name}
                label={label}
                maxLength={500}
                value={form[name]}
                onChange={(text) => setForm({ ...form, [name]: text })}
              />
            ))}
            <div className="min-w-0">
              <p className="field-label">Business type</p>
              <p className="truncate py-1 text-muted" title={details.biz_type}>
                {details.biz_type || "—"}
              </p>
            </div>
          </section>
          <p className="text-muted">
            Passwords are stored as protected hashes and cannot be displayed. Keep the old password or set a new one
            below. Staff with a reset password choose their own at next sign-in.
          </p>
          <ul className="grid gap-2">
            {users.map((user) => (
              <ReviewedUser
                key={user.id}
                user={user}
                password={passwords.get(user.id)}
                onChange={(password) => setPassword(user.id, password)}
              />
            ))}
          </ul>
        </PausedFields>
      </main>
      <footer className="flex-none border-t border-border bg-card px-6 py-3">
        <div className="mx-auto grid max-w-3xl gap-2.5">
          <p>
            {BACKUPS_ARE_OFF}
            {details.backup_encrypt === "true" &&
              " Enter the backup password there again: it has stayed on the old PC."}
          </p>
          {changesOwner(details, form) && (
            <p role="status" className="rounded-lg bg-warn-soft px-3 py-2 text-warn">
              {ANOTHER_OWNER}
            </p>
          )}
          <ErrorLine>{error}</ErrorLine>
          <Button type="submit" size="lg" variant="main" autoFocus busy={busy}>
            {busy ? "Verifying and saving…" : "Continue to login"}
          </Button>
        </div>
      </footer>
    </form>
  );
}
