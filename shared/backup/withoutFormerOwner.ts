import type { ReviewedDetails } from "../bridge/backupMethods";
import type { StoredValues } from "../records/storedValues";
import { plainAddress } from "../reports/emailRecipients";
import { normalizeWhatsAppReports, whatsappReportNumber } from "../reports/whatsAppReports";
import { otherSigns } from "./changesOwner";

/** Who gets the day's report, and whether anybody does. */
export type DayReports = Partial<Pick<StoredValues, "pos_daily_email" | "whatsapp_reports">>;

/**
 * The day's reports of a shop that may have another owner now: they are off. Whoever turns them on again finds the new owner in
 * the first line, and turns on each of the others by hand.
 */
export function withoutFormerOwner(
  before: Partial<ReviewedDetails>,
  after: ReviewedDetails,
  { pos_daily_email: mails, whatsapp_reports: chats }: DayReports,
): DayReports {
  const signs = otherSigns(before, after);
  const hasOtherName = signs.includes("biz_owner");
  const hasOtherEmail = signs.includes("pos_admin_email");
  const isSomebodyElse = hasOtherName || hasOtherEmail;
  /** What a former owner was reached by is no business of somebody with another name. */
  const known = (contact: string | undefined) => (hasOtherName ? "" : (contact ?? ""));
  const turnedOff = <Person extends object>(person: Person) =>
    isSomebodyElse ? { ...person, enabled: false } : person;

  const reports: DayReports = {};
  if (mails) {
    const { owner, recipientAccess: people } = mails;
    reports.pos_daily_email = {
      ...mails,
      enabled: false,
      // The registered address sends, until another one is chosen.
      sender: isSomebodyElse ? undefined : mails.sender,
      owner: { ...owner, email: hasOtherEmail ? plainAddress(after.pos_admin_email) : known(owner?.email) },
      recipientAccess: Array.isArray(people) ? people.map(turnedOff) : [],
    };
  }
  if (chats) {
    const { recipients } = normalizeWhatsAppReports(chats);
    const number = signs.includes("biz_phone") ? whatsappReportNumber(after.biz_phone) : known(recipients[0]?.number);
    reports.whatsapp_reports = {
      enabled: false,
      recipients: recipients.map((person, place) => (place === 0 ? { ...person, number } : turnedOff(person))),
    };
  }
  return reports;
}
