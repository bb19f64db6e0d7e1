/*
 * Builds the host's handlers for mailing the day's report and sending it on WhatsApp, each of
 * which checks the caller's rights before it does anything else. The e-mail handlers pass the work
 * on and hand back its outcome. On WhatsApp one call serves one receiver: the caller names a
 * position in the list of receivers, and the answer says how many come after it. That list is read
 * from the settings anew on every call, so a position holds only as long as the settings stay the
 * same.
 */
import type { HostSide } from "../../shared/bridge/channel";
import type { ReportMethods } from "../../shared/bridge/reportMethods";
import { validBusinessDate } from "../../shared/day/businessDay";
import { Refusal } from "../../shared/refusal";
import { normalizeWhatsAppReports } from "../../shared/reports/whatsAppReports";
import { requireAdministrator, requirePage, requireSignedIn } from "../access/rights";
import type { HostContext } from "../context";
import { openChat } from "../whatsapp/whatsAppMethods";
import { emailStatus, saveEmailSettings } from "./emailSettings";
import { reportBlocks } from "./reportBlocks";
import { type AskedDay, readReportedDay } from "./reportedDay";
import { PICTURE_WIDTH, reportPicture } from "./reportPage";
import { GMAIL } from "./sendMail";
import { mailReport, mailTest } from "./sendReports";

/** The day's report by e-mail, through the given server, and on WhatsApp. */
export function createReportMethods(server = GMAIL): HostSide<ReportMethods, HostContext> {
  return {
    async dailyEmailStatus(context) {
      requireSignedIn(context);
      return emailStatus(context);
    },

    async saveDailyEmail(context, settings) {
      requireAdministrator(context);
      saveEmailSettings(context, settings);
      return emailStatus(context);
    },

    async testDailyEmail(context) {
      requireAdministrator(context);
      const { sent, recipients, reason } = await mailTest(context, server);
      return { ok: sent, to: recipients, reason };
    },

    async sendDailyReport(context, day) {
      requirePage(context, "Day Close");
      // `checked` runs first, so a bad date is refused before any mail is begun.
      return mailReport(context, server, checked(day));
    },

    async whatsappReportRecipients(context) {
      requireSignedIn(context);
      return whatsappReceivers(context).map(({ name }) => ({ name }));
    },

    // Taking `index` out leaves the date and the close in `asked`, which is what `checked`
    // expects.
    async sendWhatsAppDayReport(context, { index, ...asked }) {
      requirePage(context, "Day Close");
      const receivers = whatsappReceivers(context);
      const receiver = receivers[index];
      // The list can have become shorter since the caller counted it, and then the position points
      // past its end.
      if (!receiver) return { ok: false, reason: "This person no longer receives the report on WhatsApp." };
      const { name, number, sections } = receiver;
      // This stands before the `try`, so a bad date rejects the call instead of coming back as a
      // failed delivery to this person.
      const day = readReportedDay(context, checked(asked));
      const html = reportPicture(day, reportBlocks(day, sections));
      try {
        await openChat(context, { number, html, widthPx: PICTURE_WIDTH });
        // Of three receivers, index 0 leaves 2 and index 2 leaves 0.
        return { ok: true, name, remaining: receivers.length - index - 1 };
      } catch (error) {
        // Only a refusal becomes an answer with its reason; other errors go on to the caller. The
        // `await` above is needed for that, as a promise returned without it would reject outside
        // this `try`.
        if (!(error instanceof Refusal)) throw error;
        return { ok: false, name, reason: error.message };
      }
    },
  };
}

export const reportMethods = createReportMethods();

function checked({ date, closeId }: AskedDay): AskedDay {
  if (!validBusinessDate(date)) throw new Refusal("Choose the day of the report.");
  // An empty `closeId` is left out altogether, and a numeric one such as 12 becomes "12".
  return { date, ...(closeId && { closeId: String(closeId) }) };
}

/** Those with a number to write to, each with a name that the screens can say. */
function whatsappReceivers({ database }: HostContext) {
  const { enabled, recipients } = normalizeWhatsAppReports(JSON.parse(database.get("whatsapp_reports") ?? "null"));
  // Positions count after this filter, so listing and sending must both take their people from
  // here.
  return (enabled ? recipients : [])
    .filter((person) => person.enabled && person.number)
    .map((person) => ({ ...person, name: person.name || `+${person.number}` }));
}
