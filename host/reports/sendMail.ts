import { GMAIL_SERVER } from "../../shared/reports/emailRecipients";
import type { Letter } from "../database/queries/reportLetters";
import { type MailAnswer, type MailError, readAnswer } from "./mailAnswer";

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
type Mail = Pick<Letter, "id" | "address" | "subject" | "text" | "made"> & Partial<Pick<Letter, "date" | "pdf">>;

/** Hands one mail over, and says how it was taken. */
export async function sendMail({ ca, ...server }: MailServer, account: MailAccount, mail: Mail): Promise<MailAnswer> {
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
    return { kind: "sent" };
  } catch (error) {
    return readAnswer(error as MailError, account.address, mail.address);
  } finally {
    transport.close();
  }
}
