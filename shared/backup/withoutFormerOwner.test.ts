/*
 * Checks what becomes of the day's reports when a shop's details change. Each case lays its
 * changes over the seller's details, then looks at the owner's email and number, the sender and
 * the son, who stands for the other recipients in both mail and chat.
 */
import { expect, test } from "vitest";
import { defaultWhatsAppSections } from "../reports/whatsAppReports";
import { withoutFormerOwner } from "./withoutFormerOwner";

const seller = {
  ...{ biz_name: "City Store", biz_owner: "Aslam Khan", biz_phone: "0300-1234567", biz_address: "Saddar" },
  pos_admin_email: "aslam@example.com",
};
const sections = defaultWhatsAppSections();
const son = { name: "Son", email: "son@example.com", enabled: true };
/**
 * The owner's report address differs from the admin email, so the last case can tell a kept
 * address from one copied out of the details.
 */
const reports = {
  pos_daily_email: {
    ...{ enabled: true, since: 7, recipients: [], sender: "till@gmail.com" },
    owner: { name: "Owner", email: "aslam.home@example.com", enabled: true },
    recipientAccess: [son],
  },
  whatsapp_reports: {
    enabled: true,
    recipients: [
      { name: "Owner", number: "923009999999", enabled: true, sections },
      { name: "Son", number: "923008888888", enabled: true, sections },
    ],
  },
};

// A new name alone empties both contacts, as nothing replaces the former owner's. A new phone
// alone replaces the number and leaves the rest.
test.each<[string, Partial<typeof seller>, { email: string; number: string; sender?: string; son: boolean }]>([
  [
    "a buyer",
    { biz_owner: "Bashir", biz_phone: "0345 1112222", pos_admin_email: " Bashir@example.com" },
    { email: "bashir@example.com", number: "923451112222", son: false },
  ],
  ["a buyer who has given no more than a name", { biz_owner: "Bashir" }, { email: "", number: "", son: false }],
  [
    "an owner with a new number",
    { biz_phone: "0345 1112222" },
    { email: "aslam.home@example.com", number: "923451112222", sender: "till@gmail.com", son: true },
  ],
])("%s turns the day's reports on again: nobody else is written to as the owner", (_, changed, expected) => {
  const { pos_daily_email: mails, whatsapp_reports: chats } = withoutFormerOwner(
    seller,
    { ...seller, ...changed },
    reports,
  );
  expect([mails?.enabled, chats?.enabled]).toEqual([false, false]);
  // The undefined sender comes first so that a case which names one overrides it.
  expect({
    ...{ email: mails?.owner.email, number: chats?.recipients[0]?.number, sender: mails?.sender },
    son: mails?.recipientAccess[0]?.enabled,
  }).toEqual({ sender: undefined, ...expected });
  // Apart from the switch, the second recipient has to come through unchanged.
  expect(chats?.recipients[1]).toEqual({ ...reports.whatsapp_reports.recipients[1], enabled: expected.son });
});
