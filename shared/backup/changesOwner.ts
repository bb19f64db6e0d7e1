import type { ReviewedDetails } from "../bridge/backupMethods";
import { phoneKey } from "../phoneKey";
import { plainAddress } from "../reports/emailRecipients";
import { normalizeSearch } from "../searchText";

/** What a number has with its country's code and without it. */
const OWN_DIGITS = 9;

const OWNER_SIGNS = {
  biz_owner: normalizeSearch,
  biz_phone: (phone: string) => phoneKey(phone).slice(-OWN_DIGITS),
  pos_admin_email: plainAddress,
} satisfies { [Sign in keyof ReviewedDetails]?: (text: string) => string };
type OwnerSign = keyof typeof OWNER_SIGNS;

/** Whether one of the owner's details has become another one. To fill it in, or to write it in another way, changes nothing. */
export function isAnother(sign: OwnerSign, before: Partial<ReviewedDetails>, after: Partial<ReviewedDetails>): boolean {
  const plain = OWNER_SIGNS[sign];
  const known = plain(before[sign] ?? "");
  return known !== "" && known !== plain(after[sign] ?? "");
}

/** By which of the owner's details somebody else may own the shop now. */
export const otherSigns = (before: Partial<ReviewedDetails>, after: Partial<ReviewedDetails>): readonly OwnerSign[] =>
  (Object.keys(OWNER_SIGNS) as OwnerSign[]).filter((sign) => isAnother(sign, before, after));

/** Whether a shop may belong to somebody else now: what its former owner was sent is no business of theirs then. */
export const changesOwner = (before: Partial<ReviewedDetails>, after: ReviewedDetails): boolean =>
  otherSigns(before, after).length > 0;

/** Whether a shop was sold as it is, with its PC. In one that goes on, an owner gets a new number at times. */
export const isSold = (before: Partial<ReviewedDetails>, after: Partial<ReviewedDetails>): boolean =>
  otherSigns(before, after).length > 1;
