/** One who gets the day's report by e-mail. */
export interface EmailRecipient {
  name: string;
  email: string;
  /** Only a stored `false` pauses the reports. */
  enabled?: boolean;
  preset?: string;
  scope?: "shop" | "cashier";
  cashierId?: string;
  sections?: Readonly<Record<string, boolean>>;
}

export interface DailyEmailStatus {
  enabled: boolean;
  /** This PC is a till of a shop whose server PC sends the reports. */
  isSentByServer?: boolean;
  /** The address that the reports are sent from; empty while there is none. */
  sender: string;
  registeredSender: string;
  host: string;
  passwordSet: boolean;
  needsServer: boolean;
  owner?: EmailRecipient;
  recipientAccess?: readonly EmailRecipient[];
  ready: boolean;
  /** What is to be mended before a report can be sent. */
  problem?: string;
  /** The business dates whose report still waits. */
  queued: readonly string[];
  last?: { ok: boolean; date: string; at: string; reason?: string };
}

export interface DailyEmailSettings {
  enabled: boolean;
  owner: EmailRecipient;
  recipientAccess: readonly EmailRecipient[];
  recipients: readonly string[];
  password?: string;
  host?: string;
  sender?: string;
}

/** The report of a business date; `closeId` names a close made on this PC. */
interface DayReport {
  date: string;
  closeId?: string;
}

/** The day's report by e-mail and WhatsApp. The reasons are sentences for the user. */
export interface ReportMethods {
  dailyEmailStatus(): Promise<DailyEmailStatus>;
  saveDailyEmail(settings: DailyEmailSettings): Promise<DailyEmailStatus>;
  testDailyEmail(): Promise<{ ok: boolean; to: readonly string[]; reason?: string }>;
  sendDailyReport(report: DayReport): Promise<{ sent: boolean; recipients: readonly string[]; reason?: string }>;
  whatsappReportRecipients(): Promise<readonly { name: string }[]>;
  /** Opens the chat with the recipient at `index`; sending is left to the person. */
  sendWhatsAppDayReport(
    report: DayReport & { index: number },
  ): Promise<{ ok: boolean; name?: string; remaining?: number; reason?: string }>;
}
