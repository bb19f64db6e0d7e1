import type { DailyEmailSettings, DailyEmailStatus, EmailRecipient } from "../../../shared/bridge/reportMethods";
import { Refusal } from "../../../shared/refusal";
import {
  defaultOwnerRecipient,
  EMAIL,
  GMAIL_SERVER,
  isConsumerAddress,
  MAX_REPORT_RECIPIENTS,
  plainAddress,
} from "../../../shared/reports/emailRecipients";
import { recipientSections, sectionsWhere } from "../../../shared/reports/reportSections";

/** Somebody whose name, address and reports are being changed. */
export interface EditedRecipient {
  person: EmailRecipient;
  /** As it was at first, to see whether anything has changed. */
  start: string;
  /** The address under which the person is listed; none for a new one. */
  listedAs: string | null;
  isOwner: boolean;
}

/** What stands on the panel, stored or not. */
export interface EmailForm {
  enabled: boolean;
  owner: EmailRecipient;
  recipientAccess: readonly EmailRecipient[];
  /** Of a company's address: whether Gmail sends its mail. */
  usesGmail: boolean;
  /** What is typed as another sending address; none while the stored one stays. */
  sender: string | null;
  password: string;
  changesPassword: boolean;
  edited: EditedRecipient | null;
}

/** The panel with what the service has stored. */
export function storedForm({ enabled, owner, recipientAccess = [], host }: DailyEmailStatus): EmailForm {
  return {
    enabled,
    owner: owner ?? defaultOwnerRecipient(),
    recipientAccess,
    usesGmail: host === GMAIL_SERVER,
    sender: null,
    password: "",
    changesPassword: false,
    edited: null,
  };
}

/** The account that the panel shows: the stored one, or the one that is being typed. */
export function senderOf(status: DailyEmailStatus, { sender, usesGmail, changesPassword }: EmailForm) {
  const address = plainAddress(sender ?? status.sender);
  const isChanging = sender !== null && address !== plainAddress(status.sender);
  const isGmail = isConsumerAddress(address) || usesGmail;
  return {
    address,
    isChanging,
    isGmail,
    isConnected: status.sender !== "" && isGmail && status.passwordSet && !status.needsServer && !isChanging,
    asksPassword: !status.passwordSet || changesPassword || isChanging,
  };
}

export function isUnsaved(status: DailyEmailStatus, form: EmailForm): boolean {
  const stored = storedForm(status);
  const listed = ({ enabled, owner, recipientAccess, usesGmail }: EmailForm) =>
    JSON.stringify([enabled, owner, recipientAccess, usesGmail]);
  return (
    listed(form) !== listed(stored) ||
    form.password !== "" ||
    isEdited(form.edited) ||
    senderOf(status, form).isChanging
  );
}

export const isEdited = (edited: EditedRecipient | null): boolean =>
  edited !== null && JSON.stringify(edited.person) !== edited.start;

/** Begins to change somebody, or to add a person when none is given. */
export function editRecipient(listed?: EmailRecipient, isOwner = false): EditedRecipient {
  const { cashierId: _cashier, ...known } = listed ?? { name: "", email: "", enabled: true };
  const sections = listed ? recipientSections(listed) : sectionsWhere(() => false);
  const person: EmailRecipient = { ...known, preset: "custom", scope: "shop", sections };
  return { person, start: JSON.stringify(person), listedAs: listed?.email ?? null, isOwner };
}

export const isFull = ({ recipientAccess }: EmailForm): boolean => recipientAccess.length + 1 >= MAX_REPORT_RECIPIENTS;

type People = Pick<EmailForm, "owner" | "recipientAccess">;

/** Everybody, the changed person among them. Refuses what can't be sent to. */
export function peopleWith({ owner, recipientAccess }: People, edited: EditedRecipient): People {
  const { listedAs, isOwner } = edited;
  const person = { ...edited.person, name: edited.person.name.trim(), email: plainAddress(edited.person.email) };
  if (!person.name) throw new Refusal("Enter the recipient name.");
  if (!EMAIL.test(person.email)) throw new Refusal("Enter a valid email address.");
  const others = isOwner ? recipientAccess : [owner, ...recipientAccess.filter(({ email }) => email !== listedAs)];
  if (others.some(({ email }) => email === person.email)) {
    throw new Refusal("This email is already in the recipient list.");
  }
  if (isOwner) return { owner: { ...person, name: "Owner" }, recipientAccess };
  if (listedAs === null) return { owner, recipientAccess: [...recipientAccess, person] };
  return { owner, recipientAccess: recipientAccess.map((known) => (known.email === listedAs ? person : known)) };
}

/** What is sent to the service. While reports are off, a half-typed person or account stays out. */
export function settingsOf(status: DailyEmailStatus, form: EmailForm): DailyEmailSettings {
  const { enabled, edited } = form;
  const { owner, recipientAccess } = enabled && edited ? peopleWith(form, edited) : form;
  const account = enabled || form.sender === null ? form : storedForm(status);
  const { password, usesGmail } = account;
  const { address, isChanging } = senderOf(status, account);
  return {
    enabled,
    owner,
    recipientAccess,
    recipients: recipientAccess.map(({ email }) => email),
    ...(password && { password }),
    ...(!isConsumerAddress(address) && { host: usesGmail ? GMAIL_SERVER : "" }),
    ...(isChanging && { sender: address }),
  };
}
