import { isAnother, otherSigns } from "../../../shared/backup/changesOwner";
import { type DayReports, withoutFormerOwner } from "../../../shared/backup/withoutFormerOwner";
import type { ReviewedDetails } from "../../../shared/bridge/backupMethods";
import type { WholeValues } from "../../../shared/events/writes";
import { renamed } from "../../../shared/people/accounts";
import type { ShopProfile } from "../../core/settings";
import { readJson } from "../../core/settings/values";

type Details = Pick<ShopProfile, "name" | "owner" | "phone" | "address" | "adminEmail">;

const reviewed = ({ name, owner, phone, address, adminEmail }: Details): ReviewedDetails => ({
  biz_name: name,
  biz_owner: owner,
  biz_phone: phone,
  biz_address: address,
  pos_admin_email: adminEmail,
});

/** The reports that somebody else's shop doesn't send any more. In a shop that goes on, an owner gets a new number at times. */
function reportsThatEnd(before: Details, after: Details): DayReports {
  const [known, written] = [reviewed(before), reviewed(after)];
  const signs = otherSigns(known, written);
  const isSold = signs.length > 1;
  const [mails, chats] = [readJson("pos_daily_email", null), readJson("whatsapp_reports", null)];
  return withoutFormerOwner(known, written, {
    ...(mails && (isSold || signs.includes("pos_admin_email")) && { pos_daily_email: mails }),
    ...(chats && isSold && { whatsapp_reports: chats }),
  });
}

/** What the shop does for its owner, after the administrator has changed these details. */
export function forOwner(before: Details, after: Details): WholeValues {
  const admin = readJson("pos_setup_admin", null);
  const hasOtherName = isAnother("biz_owner", reviewed(before), reviewed(after)) && after.owner.trim() !== "";
  return {
    ...reportsThatEnd(before, after),
    ...(admin && hasOtherName && { pos_setup_admin: renamed(admin, after.owner.trim()) }),
  };
}

/** What to know before these details are saved; nothing where every report goes on. */
export function saysWhatEnds(before: Details, after: Details): string {
  const ending = reportsThatEnd(before, after);
  const ways = [
    ending.pos_daily_email && readJson("pos_daily_email", null)?.enabled && "email",
    ending.whatsapp_reports && readJson("whatsapp_reports", null)?.enabled && "WhatsApp",
  ].filter(Boolean);
  if (ways.length === 0) return "";
  return `The shop may have another owner now, so the day's reports by ${ways.join(" and ")} will be off. Turn them on again under Day Close Reports.`;
}
