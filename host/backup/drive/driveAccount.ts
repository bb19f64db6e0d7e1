import { isSold } from "../../../shared/backup/changesOwner";
import type { ReviewedDetails } from "../../../shared/bridge/backupMethods";
import { Refusal } from "../../../shared/refusal";
import type { HostContext } from "../../context";
import { enteredSecret } from "../enteredSecret";
import { type GoogleClient, googleClient } from "./googleClient";
import type { GoogleTokens } from "./googleSignIn";

/** What it takes to work with the shop's Google Drive. */
export interface DriveAccess {
  client: GoogleClient;
  refreshToken: string;
}

/** The stored sign-in, which counts for the shop's registered e-mail alone, and for its owner. */
interface DriveAccount {
  v: 1;
  accountEmail: string;
  tokens: GoogleTokens;
  /** As far as it is known; earlier versions have not noted it. */
  owner?: Owner;
}

type Owner = Partial<Pick<ReviewedDetails, "biz_owner" | "biz_phone">>;

const savedAccount = enteredSecret<DriveAccount>("google-drive-token.bin");

export const plainEmail = (email: unknown): string =>
  String(email ?? "")
    .trim()
    .toLowerCase();

/** Whether somebody has signed in, also where that counts no more. */
export const hasSignedIn = (context: HostContext): boolean => savedAccount(context).isThere();

/** The e-mail that the shop is registered with. */
export const shopEmail = ({ database }: HostContext): string => plainEmail(database.get("pos_admin_email"));

/** A counter that copies the shop's details has none for a moment: that tells of no other owner. */
function ownerOf({ database }: HostContext): Owner {
  const details = (["biz_owner", "biz_phone"] as const).map((key) => [key, database.get(key)?.trim()]);
  return Object.fromEntries(details.filter(([, text]) => text));
}

/**
 * Nothing while Google Drive isn't connected. A sign-in for another e-mail than the shop's is forgotten, and so is that of
 * whoever has sold the shop since: on a counter nobody else ends it.
 */
export function driveAccess(context: HostContext): DriveAccess | undefined {
  const client = googleClient(context);
  const account = client && savedAccount(context).read();
  if (!account) return undefined;
  const email = shopEmail(context);
  const refreshToken = account.tokens?.refresh_token;
  const [known = {}, now] = [account.owner, ownerOf(context)];
  const isOwners = account.accountEmail === email && !isSold(known, { ...known, ...now });
  if (email && account.v === 1 && isOwners && refreshToken) {
    const owner = { ...now, ...known };
    if (Object.keys(owner).length > Object.keys(known).length) savedAccount(context).write({ ...account, owner });
    return { client, refreshToken };
  }
  disconnectDrive(context);
  return undefined;
}

export function saveDriveAccount(context: HostContext, accountEmail: string, tokens: GoogleTokens): void {
  const account: DriveAccount = { v: 1, accountEmail, tokens, owner: ownerOf(context) };
  if (!savedAccount(context).write(account)) throw new Error("This PC can't protect the sign-in, so it was not kept.");
}

export function disconnectDrive(context: HostContext): void {
  savedAccount(context).remove();
}

/** Google can take a sign-in back, or the person who gave it. Then the shop is not connected any more, and says so. */
export function endOfConnection(
  context: HostContext,
  error: unknown,
): "not_connected" | "drive_scope_missing" | undefined {
  const code = error instanceof Refusal ? error.code : undefined;
  if (code !== "not_connected" && code !== "drive_scope_missing") return undefined;
  disconnectDrive(context);
  return code;
}
