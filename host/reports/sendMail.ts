import { GMAIL_SERVER } from "../../shared/reports/emailRecipients";
import type { Letter, LetterFate } from "../database/queries/reportLetters";

/** Where mail is handed over, always through TLS with a checked certificate. */
export interface MailServer {
  host: string;
  port: number;
  /** For tests: who has signed the server's certificate. */
  ca?: string;
}

export const GMAIL: MailServer = { host: GMAIL_SERVER, port: 465 };

export interface MailAccount {
  address: string;
  password: string;
  /** The shop's name, which the mail comes from. */
  name: string;
}

/** A letter, or a few words without a report. */
type Mail = Omit<Letter, "report" | "date" | "pdf"> & Partial<Pick<Letter, "date" | "pdf">>;

/** Hands one mail over, and says what became of it. */
export async function sendMail({ ca, ...server }: MailServer, account: MailAccount, mail: Mail): Promise<LetterFate> {
  // Loaded with the first mail of the day: the host starts without it.
  const { createTransport } = await import("nodemailer");
  const transport = createTransport({
    ...server,
    secure: true,
    tls: { ca, minVersion: "TLSv1.2" },
    auth: { user: account.address, pass: account.password },
    connectionTimeout: 20_000,
    greetingTimeout: 20_000,
    socketTimeout: 60_000,
    disableFileAccess: true,
    disableUrlAccess: true,
  });
  try {
    await transport.sendMail({
      messageId: `<${mail.id}@${account.address.split("@")[1]}>`,
      date: new Date(mail.made),
      from: { name: account.name, address: account.address },
      to: mail.address,
      subject: mail.subject,
      text: mail.text,
      attachments: mail.pdf && [{ filename: `Day Close ${mail.date}.pdf`, content: mail.pdf }],
    });
    return { state: "sent" };
  } catch (error) {
    return fateAfter(error as MailError, account, mail);
  } finally {
    transport.close();
  }
}

/** Of the library's errors only the codes are read: their texts quote the conversation. */
type MailError = { code?: string; responseCode?: number; originalCode?: string };

function fateAfter(
  { code, responseCode = 0, originalCode = "" }: MailError,
  account: MailAccount,
  mail: Mail,
): LetterFate {
  const isFinal = responseCode >= 500;
  if (code === "EAUTH" && isFinal) {
    return {
      state: "held",
      reason: `Gmail did not accept the app password of ${account.address}. Make a new one in Settings → Day Close Reports.`,
    };
  }
  if (isFinal) return { state: "refused", reason: `Gmail refused the mail to ${mail.address}. Check the address.` };
  if (responseCode > 0) return { state: "waiting", reason: "Gmail is busy. The report is sent again by itself." };
  // By itself that doesn't end: the PC's date is wrong, or a program stands between the shop and its mail.
  if (/CERT|LEAF_SIGNATURE/.test(originalCode)) {
    return {
      state: "held",
      reason:
        "Gmail's certificate was not accepted, so nothing was sent. Set the date of this PC right, or turn off mail " +
        "scanning in its antivirus program. Then send a test email in Settings → Day Close Reports.",
    };
  }
  return {
    state: "waiting",
    reason: "There is no connection to Gmail. The report is sent by itself when the internet is back.",
  };
}
