/*
 * Pure steps between the stored WhatsApp settings and the panel's form. initial() reads stored
 * settings into the form, the with… functions and without() return changed copies, and
 * settingsToStore() checks the form and turns it back. Typed numbers are kept apart from the
 * settings, so half-typed text can stay on the screen. The two lists are matched by place, so a
 * person added or removed must be added or removed in both.
 */
import { Refusal } from "../../../shared/refusal";
import {
  defaultWhatsAppSections,
  normalizeWhatsAppReports,
  type WhatsAppRecipient,
  type WhatsAppReportConfig,
  whatsappReportNumber,
} from "../../../shared/reports/whatsAppReports";
import { getShopProfile } from "../../core/settings";

/** What stands on the panel: the settings, and the numbers as they are typed, one for each person. */
export interface WhatsAppForm {
  settings: WhatsAppReportConfig;
  /**
   * The number inside settings is not updated while typing; this text is what counts on saving.
   */
  numbers: readonly string[];
}

/**
 * Stored numbers have no plus: 923001234567 is shown as +923001234567, while an empty one stays
 * empty.
 */
const shown = (number: string) => number && `+${number}`;
const ownerPhone = () => getShopProfile().phone.trim();

/** The panel with what is stored. A shop that never looked at it is offered its own phone. */
export function initial(saved: unknown): WhatsAppForm {
  const settings = normalizeWhatsAppReports(saved);
  const numbers = settings.recipients.map(({ number }) => shown(number));
  const phone = ownerPhone();
  // Null and undefined both mean that nothing was ever stored. Once something is stored, even with
  // no number in it, the shop's phone is not offered again.
  if (saved != null || numbers[0] || !phone) return { settings, numbers };
  return withNumber({ settings, numbers }, 0, phone);
}

/** A number that can be written to turns its person on. */
export function withNumber(form: WhatsAppForm, place: number, typed: string): WhatsAppForm {
  const numbers = form.numbers.map((number, index) => (index === place ? typed : number));
  // An incomplete number leaves the person's switch as it was, so typing doesn't turn anybody off.
  return whatsappReportNumber(typed)
    ? withPerson({ ...form, numbers }, place, { enabled: true })
    : { ...form, numbers };
}

export function withPerson(
  { settings, numbers }: WhatsAppForm,
  place: number,
  changes: Partial<WhatsAppRecipient>,
): WhatsAppForm {
  const recipients = settings.recipients.map((person, index) => (index === place ? { ...person, ...changes } : person));
  return { settings: { ...settings, recipients }, numbers };
}

export function withAnother({ settings, numbers }: WhatsAppForm): WhatsAppForm {
  const person = { name: "", number: "", enabled: true, sections: defaultWhatsAppSections() };
  // The empty text keeps the numbers as long as the recipients.
  return { settings: { ...settings, recipients: [...settings.recipients, person] }, numbers: [...numbers, ""] };
}

export function without({ settings, numbers }: WhatsAppForm, place: number): WhatsAppForm {
  const others = <Entry>(entries: readonly Entry[]) => entries.filter((_, index) => index !== place);
  return { settings: { ...settings, recipients: others(settings.recipients) }, numbers: others(numbers) };
}

/** What is stored. Refuses numbers that are none, and reports that nobody would get. */
export function settingsToStore({ settings, numbers }: WhatsAppForm): WhatsAppReportConfig {
  const recipients = settings.recipients.map((person, place) => ({
    ...person,
    number: whatsappReportNumber(numbers[place]),
  }));
  // A blank field is no mistake, just a person without a number. With "+923001234567" and "12345"
  // typed, the first wrong place is 1, and a nameless person there is called "person 2".
  const wrong = recipients.findIndex(({ number }, place) => !number && numbers[place]?.trim());
  if (wrong >= 0) {
    const who = recipients[wrong]?.name || `person ${wrong + 1}`;
    throw new Refusal(`Enter a valid WhatsApp number for ${who}: choose the country and type the mobile number.`);
  }
  const reachable = recipients.filter(({ number }) => number);
  const [paused] = reachable;
  // Checked just while the reports are on; switched off, they may be stored with nobody to reach.
  // The first person with a number is named when all who have one are off.
  if (settings.enabled && !reachable.some(({ enabled }) => enabled)) {
    throw new Refusal(
      paused
        ? `${paused.name || "This person"} has a number but is OFF. Turn ${paused.name || "them"} ON in the list, or turn WhatsApp reports OFF.`
        : "Add a WhatsApp number (Access → WhatsApp number), or turn WhatsApp reports OFF.",
    );
  }
  return normalizeWhatsAppReports({ ...settings, recipients });
}
