/*
 * Lets the owner look through a shop that was restored at setup, then stores the corrections. The
 * value at `REVIEW_KEY` ties the two steps together: `restoreAtSetup` sets it to "true",
 * `reviewStatus` and `finishReview` act only while it is, and finishing sets it to "false".
 * Everything typed is checked and all passwords are hashed before anything changes, so a refusal
 * leaves the shop as it was. If the corrections point to another owner, Google Drive is
 * disconnected and the reports lose the former one.
 */
import { changesOwner, isAnother } from "../../shared/backup/changesOwner";
import { type DayReports, withoutFormerOwner } from "../../shared/backup/withoutFormerOwner";
import type { RestoreReviewStatus, ReviewedDetails } from "../../shared/bridge/backupMethods";
import { MIN_PASSWORD_LENGTH, renamed, SETUP_ADMIN_KEY, USERS_KEY } from "../../shared/people/accounts";
import { hashPassword } from "../../shared/people/passwords";
import { Refusal } from "../../shared/refusal";
import { EMAIL } from "../../shared/reports/emailRecipients";
import { storedAccounts } from "../access/accounts";
import type { HostContext } from "../context";
import { isRecord, parseOrNull } from "../database/engine/jsonValues";
import type { Entries } from "../database/engine/plainTypes";
import type { ShopDatabase } from "../database/engine/types";
import { disconnectDrive } from "./drive/driveAccount";
import { REVIEW_KEY } from "./restoreBackup";

const EDITED = ["biz_name", "biz_owner", "biz_phone", "biz_address", "pos_admin_email"] as const;
/**
 * The two further keys are only shown. `detailsOf` goes through `EDITED`, so a value sent back for
 * them is ignored.
 */
const SHOWN = [...EDITED, "biz_type", "backup_encrypt"] as const;
const REPORTS = ["pos_daily_email", "whatsapp_reports"] as const satisfies readonly (keyof DayReports)[];
const LONGEST_DETAIL = 500;
const LONGEST_PASSWORD = 200;

/** The shop that was restored at the setup of this PC, for as long as nobody has looked it through. */
export function reviewStatus({ database }: HostContext): RestoreReviewStatus {
  if (database.get(REVIEW_KEY) !== "true") return { pending: false };
  const { admin, staff } = storedAccounts(database);
  // The administrator is stored apart from the staff and gets the role here. Without one, the list
  // is just the staff.
  const users = [...(admin ? [{ ...admin, role: "admin" }] : []), ...staff];
  // Four fields are picked from each account, which keeps password hashes out of the answer.
  return {
    pending: true,
    details: Object.fromEntries(SHOWN.map((key) => [key, database.get(key) ?? ""])),
    users: users.map(({ id, name, role, username }) => ({ id, name, role, username })),
  };
}

export interface Review {
  details: ReviewedDetails;
  passwords: readonly { id: string; password: string }[];
}

/**
 * Stores what was corrected, and the new passwords: staff choose one of their own at the next sign-in. Whoever may have sold the
 * shop gets nothing more of it.
 */
export async function finishReview(context: HostContext, { details, passwords }: Review): Promise<void> {
  const { database } = context;
  requirePending();
  const before = detailsOf((key) => database.get(key) ?? "");
  const corrected = detailsOf((key) => detailText(details[key]));
  if (!corrected.biz_name.trim() || !corrected.biz_owner.trim()) {
    throw new Refusal("Enter the shop name and owner name.");
  }
  corrected.pos_admin_email = registeredEmail(before, corrected);
  const hashes = new Map<string, string>();
  // If an id comes twice, its last password counts.
  for (const { id, password } of passwords) hashes.set(id, await newHash(password));

  // Asked again because hashing is awaited, and another review may have been finished meanwhile.
  // From here to `setMany` nothing is awaited, so the accounts read next are still current when
  // they are written.
  requirePending();
  const { admin, staff } = storedAccounts(database);
  // Takes each hash out of the map once it is used, so that what remains belongs to no account.
  // Fields set to undefined vanish in `JSON.stringify`: an old `password` goes, and the
  // administrator, unlike staff, is not asked for another one.
  const withNewPassword = <Account extends { id: string }>(account: Account, isTemporary: boolean) => {
    const passwordHash = hashes.get(account.id);
    if (!passwordHash) return account;
    hashes.delete(account.id);
    return { ...account, passwordHash, password: undefined, mustResetPassword: isTemporary || undefined };
  };
  const owner = isAnother("biz_owner", before, corrected) ? corrected.biz_owner.trim() : undefined;
  const accounts = {
    ...(admin && { [SETUP_ADMIN_KEY]: JSON.stringify(renamed(withNewPassword(admin, false), owner)) }),
    [USERS_KEY]: JSON.stringify(staff.map((account) => withNewPassword(account, true))),
  };
  // Has to come after both kinds of account were gone through. With a hash for "u-9" and only
  // "u-1" stored, one is left over and the review is refused.
  if (hashes.size > 0) throw new Refusal("One of these accounts is not in the restored shop.");
  const isSold = changesOwner(before, corrected);
  // Copies belong in Google Drive all the same, so that an owner who has only another number hears that none arrive.
  if (isSold) disconnectDrive(context);
  // Accounts are written only if the owner's name or a password changed. The flag goes in the same
  // call as the corrections.
  database.setMany({
    ...corrected,
    ...((owner || passwords.length > 0) && accounts),
    ...(isSold && reportsAfter(database, before, corrected)),
    [REVIEW_KEY]: "false",
  });

  function requirePending(): void {
    if (database.get(REVIEW_KEY) !== "true") throw new Refusal("There is no restored shop to review.");
  }
}

const detailsOf = (read: (key: keyof ReviewedDetails) => string) =>
  Object.fromEntries(EDITED.map((key) => [key, read(key)])) as ReviewedDetails;

/** One from the backup may be anything, and stays. */
function registeredEmail(before: ReviewedDetails, { pos_admin_email: typed }: ReviewedDetails): string {
  const email = typed.trim();
  // Empty text passes as well, so the address can be taken out.
  if (email && email !== before.pos_admin_email.trim() && !EMAIL.test(email)) {
    throw new Refusal("Enter a valid email address.");
  }
  return email;
}

function reportsAfter(database: ShopDatabase, before: ReviewedDetails, corrected: ReviewedDetails): Entries {
  const stored = REPORTS.map((key) => [key, parseOrNull(database.get(key))] as const);
  // A report that is not stored, or is no object, is left out here and so is not written back.
  const reports: DayReports = Object.fromEntries(stored.filter(([, settings]) => isRecord(settings)));
  const changed = Object.entries(withoutFormerOwner(before, corrected, reports));
  return Object.fromEntries(changed.map(([key, settings]) => [key, JSON.stringify(settings)]));
}

function detailText(detail: unknown): string {
  // The text comes from outside, so its type is checked too: 500 characters pass, while 501, a
  // number or a missing detail are refused.
  if (typeof detail === "string" && detail.length <= LONGEST_DETAIL) return detail;
  throw new Refusal(`Enter the shop's details with at most ${LONGEST_DETAIL} characters each.`);
}

function newHash(password: unknown): Promise<string> {
  // The length is limited before hashing starts, and 200 characters still pass.
  if (typeof password === "string" && password.length >= MIN_PASSWORD_LENGTH && password.length <= LONGEST_PASSWORD) {
    return hashPassword(password);
  }
  throw new Refusal("New passwords need at least 6 characters and matching confirmation (maximum 200 characters).");
}
