import { DAILY_EMAIL_SECTIONS, type ReportSection, type ReportSections, sectionsWhere } from "./reportSections";

/** One who gets the day's report on WhatsApp. */
export interface WhatsAppRecipient {
  name: string;
  /** Digits alone, the country's first; empty while there is none. */
  number: string;
  enabled: boolean;
  sections: ReportSections;
}

/** Who gets the day's report on WhatsApp (`whatsapp_reports`); the owner always stands first. */
export interface WhatsAppReportConfig {
  enabled: boolean;
  recipients: WhatsAppRecipient[];
}

export const MAX_WHATSAPP_RECIPIENTS = 2;
const LONGEST_NAME = 40;

/** A small picture has no room for every bill. */
export const WHATSAPP_SECTIONS = DAILY_EMAIL_SECTIONS.filter(({ key }) => key !== "bills");

const USUAL: readonly ReportSection[] = ["sales", "returns", "billChanges", "payments", "drawer"];
export const defaultWhatsAppSections = (): ReportSections => sectionsWhere((section) => USUAL.includes(section));

/** A typed number as WhatsApp takes it: "0300 1234567" as "923001234567". Empty when it is none. */
export function whatsappReportNumber(value: unknown): string {
  const text = String(value ?? "").trim();
  const digits = text.replace(/\D/g, "");
  const number = internationalNumber(text, digits);
  const isValid = number.startsWith("92") ? /^923\d{9}$/.test(number) : /^[1-9]\d{7,14}$/.test(number);
  return isValid ? number : "";
}

function internationalNumber(text: string, digits: string): string {
  if (text.startsWith("+")) return digits;
  if (digits.startsWith("00")) return digits.slice(2);
  if (digits.startsWith("92")) return digits;
  if (digits.startsWith("0")) return `92${digits.slice(1)}`;
  return /^3\d{9}$/.test(digits) ? `92${digits}` : digits;
}

const fieldsOf = (value: unknown) => (typeof value === "object" && value !== null ? value : {}) as Stored;
type Stored = Record<string, unknown>;

/** Any stored value as valid settings. */
export function normalizeWhatsAppReports(raw: unknown): WhatsAppReportConfig {
  const { enabled, recipients } = fieldsOf(raw);
  const stored = Array.isArray(recipients) ? recipients.slice(0, MAX_WHATSAPP_RECIPIENTS) : [];
  const [owner = NOBODY, ...others] = stored.map(fieldsOf).map(readRecipient);
  return { enabled: enabled === true, recipients: [{ ...owner, name: "Owner" }, ...others] };
}

const NOBODY: WhatsAppRecipient = { name: "", number: "", enabled: false, sections: defaultWhatsAppSections() };

function readRecipient({ name, number, enabled, sections }: Stored): WhatsAppRecipient {
  return {
    name: String(name ?? "")
      .trim()
      .slice(0, LONGEST_NAME),
    number: whatsappReportNumber(number),
    enabled: enabled !== false,
    sections: typeof sections === "object" && sections !== null ? readSections(sections as Stored) : NOBODY.sections,
  };
}

/** Older settings have one switch for the sales and everything that changes them. */
const PART_OF_SALES: readonly ReportSection[] = ["returns", "billChanges"];

function readSections(stored: Stored): ReportSections {
  return sectionsWhere((section) => {
    if (section === "bills") return false;
    const isOn = stored[section] ?? (PART_OF_SALES.includes(section) ? stored.sales : false);
    return isOn === true;
  });
}
