import type { RestoreReviewStatus, ReviewedDetails } from "../../shared/bridge/backupMethods";
import { MIN_PASSWORD_LENGTH, SETUP_ADMIN_KEY, USERS_KEY } from "../../shared/people/accounts";
import { hashPassword } from "../../shared/people/passwords";
import { Refusal } from "../../shared/refusal";
import { storedAccounts } from "../access/accounts";
import type { HostContext } from "../context";
import { REVIEW_KEY } from "./restoreBackup";

const EDITED = ["biz_name", "biz_owner", "biz_phone", "biz_address"] as const;
const SHOWN = [...EDITED, "pos_admin_email", "biz_type", "backup_encrypt"] as const;
const LONGEST_DETAIL = 500;
const LONGEST_PASSWORD = 200;

/** The shop that was restored at the setup of this PC, for as long as nobody has looked it through. */
export function reviewStatus({ database }: HostContext): RestoreReviewStatus {
  if (database.get(REVIEW_KEY) !== "true") return { pending: false };
  const { admin, staff } = storedAccounts(database);
  const users = [...(admin ? [{ ...admin, role: "admin" }] : []), ...staff];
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

/** Stores what was corrected, and the new passwords: staff choose one of their own at the next sign-in. */
export async function finishReview({ database }: HostContext, { details, passwords }: Review): Promise<void> {
  requirePending();
  const corrected = Object.fromEntries(EDITED.map((key) => [key, detailText(details[key])]));
  if (!corrected.biz_name?.trim() || !corrected.biz_owner?.trim()) {
    throw new Refusal("Enter the shop name and owner name.");
  }
  const hashes = new Map<string, string>();
  for (const { id, password } of passwords) hashes.set(id, await newHash(password));

  requirePending();
  const { admin, staff } = storedAccounts(database);
  const withNewPassword = <Account extends { id: string }>(account: Account, isTemporary: boolean) => {
    const passwordHash = hashes.get(account.id);
    if (!passwordHash) return account;
    hashes.delete(account.id);
    return { ...account, passwordHash, password: undefined, mustResetPassword: isTemporary || undefined };
  };
  const accounts = {
    ...(admin && { [SETUP_ADMIN_KEY]: JSON.stringify(withNewPassword(admin, false)) }),
    [USERS_KEY]: JSON.stringify(staff.map((account) => withNewPassword(account, true))),
  };
  if (hashes.size > 0) throw new Refusal("One of these accounts is not in the restored shop.");
  database.setMany({ ...corrected, ...(passwords.length > 0 && accounts), [REVIEW_KEY]: "false" });

  function requirePending(): void {
    if (database.get(REVIEW_KEY) !== "true") throw new Refusal("There is no restored shop to review.");
  }
}

function detailText(detail: unknown): string {
  if (typeof detail === "string" && detail.length <= LONGEST_DETAIL) return detail;
  throw new Refusal(`Enter the shop's details with at most ${LONGEST_DETAIL} characters each.`);
}

function newHash(password: unknown): Promise<string> {
  if (typeof password === "string" && password.length >= MIN_PASSWORD_LENGTH && password.length <= LONGEST_PASSWORD) {
    return hashPassword(password);
  }
  throw new Refusal("New passwords need at least 6 characters and matching confirmation (maximum 200 characters).");
}
