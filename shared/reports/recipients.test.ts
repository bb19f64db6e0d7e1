/*
 * Checks who is told what, and where it is sent: the sections of an e-mail by stored choice and
 * scope, the form of e-mail addresses, and the reading of phone numbers and stored WhatsApp
 * settings. The cases state what broken or partial input must turn into.
 */
import { expect, test } from "vitest";
import { EMAIL } from "./emailRecipients";
import { recipientSections } from "./reportSections";
import { defaultWhatsAppSections, normalizeWhatsAppReports, whatsappReportNumber } from "./whatsAppReports";

/**
 * Lists the keys that are on, in the order of the object; an empty array makes `flatMap` drop a
 * key.
 */
const isOn = (sections: object) => Object.entries(sections).flatMap(([key, on]) => (on ? key : []));

test("by e-mail everything is told that isn't switched off, and less to who looks after one till", () => {
  expect(isOn(recipientSections({}))).toHaveLength(11);
  expect(isOn(recipientSections({ sections: { bills: false } }))).toHaveLength(10);
  const till = ["sales", "returns", "billChanges", "payments", "cashiers", "bills"];
  // Five of the eleven sections are kept for the whole shop, which leaves these six.
  expect(isOn(recipientSections({ scope: "cashier" }))).toEqual(till);
});

test.each([
  ["ali@example.com", true],
  ["ali@example", false],
  ["ali@.com", false],
  ["ali khan@example.com", false],
  ["a@b@example.com", false],
  ["<ali@example.com>", false],
])("%s is an address: %s", (text, valid) => expect(EMAIL.test(text)).toBe(valid));

// Local and international spellings of one number must come out alike, as digits without plus or
// leading zeros. An empty string stands for a number that can't be used.
test.each([
  ["0300 1234567", "923001234567"],
  ["3001234567", "923001234567"],
  ["+92 300 1234567", "923001234567"],
  ["0092 300 1234567", "923001234567"],
  ["+92 42 1234567", ""],
  ["+44 7911 123456", "447911123456"],
  ["1234567", ""],
  [undefined, ""],
])("WhatsApp takes %s as '%s'", (typed, number) => expect(whatsappReportNumber(typed)).toBe(number));

test("any stored value reads as WhatsApp settings", () => {
  const nobody = { name: "Owner", number: "", enabled: false, sections: defaultWhatsAppSections() };
  for (const broken of [null, "text", [], { enabled: "true", recipients: {} }]) {
    // Even the text "true" doesn't switch the reports on, and there is always one recipient to
    // show.
    expect(normalizeWhatsAppReports(broken)).toEqual({ enabled: false, recipients: [nobody] });
  }
  const { enabled, recipients } = normalizeWhatsAppReports({
    enabled: true,
    recipients: [
      { name: "Ali", number: "0300 1234567", sections: { sales: true, returns: false, bills: true } },
      { name: "x".repeat(50) },
      {},
    ],
  });
  // Of three stored recipients two remain, and a name of 50 characters is cut to 40.
  expect([enabled, recipients.length, recipients[1]?.name.length]).toEqual([true, 2, 40]);
  expect(recipients[0]).toMatchObject({ name: "Owner", number: "923001234567", enabled: true });
  expect(recipients.map(({ sections }) => isOn(sections))).toEqual([["sales", "billChanges"], isOn(nobody.sections)]);
});
