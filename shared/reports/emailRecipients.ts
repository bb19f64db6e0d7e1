import type { EmailRecipient } from "../bridge/reportMethods";
import { sectionsWhere } from "./reportSections";

/** The server that the reports are sent through. */
export const GMAIL_SERVER = "smtp.gmail.com";
/** Where Google gives out the password that a program signs in with. */
export const GMAIL_APP_PASSWORD_URL = "https://myaccount.google.com/apppasswords";

/** The owner among them. */
export const MAX_REPORT_RECIPIENTS = 5;

export const EMAIL = /^[^\s@<>,;"]+@[^\s@<>,;"]+\.[^\s@<>,;"]+$/;

/** Google's mail for everybody; a company's Gmail has the company's own address. */
export const isConsumerAddress = (address: string): boolean => /@(?:gmail|googlemail)\.com$/i.test(address);

/** An address as it is stored and compared. */
export const plainAddress = (address: string | undefined): string => (address ?? "").trim().toLowerCase();

/** The owner of a shop that has not said where to write yet. */
export function defaultOwnerRecipient(): EmailRecipient {
  return {
    name: "Owner",
    email: "",
    enabled: false,
    preset: "custom",
    scope: "shop",
    sections: sectionsWhere(() => false),
  };
}
