/*
 * Checks the form logic for e-mail reports without drawing any component: which people are
 * refused, how an edited person is put back, and what is sent for the typed account. The cases
 * start from one stored status, which the helpers turn into a form or an edited person with a few
 * fields changed.
 */
import { expect, test } from "vitest";
import type { DailyEmailStatus, EmailRecipient } from "../../../shared/bridge/reportMethods";
import { GMAIL_SERVER } from "../../../shared/reports/emailRecipients";
import { type EmailForm, editRecipient, isUnsaved, peopleWith, senderOf, settingsOf, storedForm } from "./emailForm";

const person = (email: string, more: Partial<EmailRecipient> = {}): EmailRecipient => ({ name: "Ali", email, ...more });
/**
 * A working Gmail account, so a case has to change something to lose the connection. Ali starts
 * out tied to a cashier, which the test of a changed person relies on.
 */
const status: DailyEmailStatus = {
  enabled: true,
  sender: "shop@gmail.com",
  registeredSender: "shop@gmail.com",
  host: "",
  passwordSet: true,
  needsServer: false,
  owner: person("owner@example.com", { name: "Owner" }),
  recipientAccess: [person("ali@example.com", { scope: "cashier", cashierId: "u-1" })],
  ready: true,
  queued: [],
};
const form = (changes: Partial<EmailForm> = {}): EmailForm => ({ ...storedForm(status), ...changes });
/**
 * Changes the person after editRecipient has run, as typing would, so start and listedAs still
 * describe the untouched entry.
 */
const typed = (changes: Partial<EmailRecipient>, listed?: EmailRecipient, isOwner = false) => {
  const edited = editRecipient(listed, isOwner);
  return { ...edited, person: { ...edited.person, ...changes } };
};

// The first row fails on the name because a new person starts with an empty one. The last two
// cover duplicates from both sides: a new person with the owner's address in other letters, and
// the owner with Ali's.
test.each([
  [typed({ email: "sara@example.com" }), "Enter the recipient name."],
  [typed({ name: "Sara", email: "sara@example" }), "Enter a valid email address."],
  [typed({ name: "Sara", email: " OWNER@example.com" }), "This email is already in the recipient list."],
  [typed({ email: "ali@example.com" }, status.owner, true), "This email is already in the recipient list."],
])("a person is refused who can't be written to (%#)", (edited, sentence) => {
  // The call is wrapped in a function so that expect can catch what it throws.
  expect(() => peopleWith(form(), edited)).toThrow(sentence);
});

test("a changed person keeps the place, and counts for the whole shop from then on", () => {
  const [ali] = status.recipientAccess ?? [];
  const { recipientAccess } = peopleWith(form(), typed({ name: " Ali Khan " }, ali));
  expect(recipientAccess).toEqual([
    expect.objectContaining({ name: "Ali Khan", email: "ali@example.com", scope: "shop", preset: "custom" }),
  ]);
  // toEqual with objectContaining would let an extra cashierId pass, so its absence is checked
  // separately.
  expect(recipientAccess[0]).not.toHaveProperty("cashierId");
  expect(recipientAccess[0]?.sections).toMatchObject({ drawer: false, sales: true });
  // Sara has no listed address, so she is appended after Ali instead of replacing him.
  expect(peopleWith(form(), typed({ name: "Sara", email: "Sara@example.com" })).recipientAccess).toHaveLength(2);
});

test("what is half typed stays out while reports are off", () => {
  const edited = typed({ name: "", email: "" });
  const account = { sender: "new@", password: "ab cd" };
  // Sender and password are both dropped here because settingsOf falls back to the stored account
  // when reports are off and another sender is typed.
  const { enabled, recipients, ...sent } = settingsOf(status, form({ enabled: false, edited, ...account }));
  expect([enabled, recipients]).toEqual([false, ["ali@example.com"]]);
  expect(Object.keys(sent)).toEqual(["owner", "recipientAccess"]);
  // The same half-typed person is refused once reports are on.
  expect(() => settingsOf(status, form({ edited }))).toThrow("Enter the recipient name.");
});

test.each<[Partial<EmailForm>, object, object]>([
  [{}, { isConnected: true, asksPassword: false }, {}],
  [{ sender: " Shop@Gmail.com" }, { isConnected: true, isChanging: false }, {}],
  [{ sender: "New@gmail.com" }, { isConnected: false, asksPassword: true, isGmail: true }, { sender: "new@gmail.com" }],
  [{ sender: "a@shop.pk" }, { isConnected: false, isGmail: false }, { sender: "a@shop.pk", host: "" }],
  [{ sender: "a@shop.pk", usesGmail: true }, { isGmail: true }, { sender: "a@shop.pk", host: GMAIL_SERVER }],
  [{ password: " ab cd" }, { asksPassword: false }, { password: " ab cd" }],
])("with %j the account is %j and %j is sent", (changes, account, sent) => {
  const changed = form(changes);
  expect(senderOf(status, changed)).toMatchObject(account);
  // Takes out the fields that are sent every time, leaving those that depend on the account.
  const {
    enabled: _on,
    owner: _owner,
    recipientAccess: _people,
    recipients: _addresses,
    ...rest
  } = settingsOf(status, changed);
  expect(rest).toEqual(sent);
  // Ties the two functions together: as the people stay the same in these rows, the form is
  // unsaved exactly when an account field is sent.
  expect(isUnsaved(status, changed)).toBe(Object.keys(sent).length > 0);
});
