import { isAnother, isSold, otherSigns } from "../../../shared/backup/changesOwner";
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

/** Whether backups of this PC would go on to the Google Drive of whoever has sold the shop with it. */
export const hasOtherOwner = (before: Details, after: Details): boolean => isSold(reviewed(before), reviewed(after));

/** The reports that somebody else's shop doesn't send any more. */
function reportsThatEnd(before: Details, after: Details): DayReports {
  const [known, written] = [reviewed(before), reviewed(after)];
  const isOthers = isSold(known, written);
  const [mails, chats] = [readJson("pos_daily_email", null), readJson("whatsapp_reports", null)];
  return withoutFormerOwner(known, written, {
    ...(mails && (isOthers || otherSigns(known, written).includes("pos_admin_email")) && { pos_daily_email: mails }),
    ...(chats && isOthers && { whatsapp_reports: chats }),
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

/** What to know before these details are saved; nothing where all goes on. */
export function saysWhatEnds(before: Details, after: Details, sendsCopies: boolean): string {
  const reports = reportsThatEnd(before, after);
  const ways = [
    reports.pos_daily_email && readJson("pos_daily_email", null)?.enabled && "email",
    reports.whatsapp_reports && readJson("whatsapp_reports", null)?.enabled && "WhatsApp",
  ].filter(Boolean);
  const ending: string[] = [];
  const places: string[] = [];
  if (ways.length > 0) {
    ending.push(`the day's reports by ${ways.join(" and ")}`);
    places.push("Day Close Reports");
  }
  if (sendsCopies && hasOtherOwner(before, after)) {
    ending.push("the copies of backups to Google Drive");
    places.push("Backup");
  }
  if (ending.length === 0) return "";
  return `The shop may have another owner now, so ${ending.join(" and ")} will be off. Turn them on again under ${places.join(" and ")}.`;
}
