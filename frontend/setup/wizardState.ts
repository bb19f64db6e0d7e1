import type { FormerCounter } from "../../shared/bridge/lostServerOperations";
import { BUSINESS_TYPES } from "../../shared/catalogue/businessTypes";
import { MIN_PASSWORD_LENGTH, validateUsernameFormat } from "../../shared/people/accounts";
import { validBusinessPhone } from "../core/text/businessPhone";

/** The pages of the setup, in their order. */
const STEPS = ["welcome", "info", "details", "admin", "backup", "installing"] as const;

export type Step = (typeof STEPS)[number];

export const stepAfter = (step: Step): Step => STEPS[STEPS.indexOf(step) + 1] ?? step;
export const stepBefore = (step: Step): Step => STEPS[STEPS.indexOf(step) - 1] ?? step;

/** What the owner has told so far. Nothing of it is stored before the installation. */
export const NO_ANSWERS = {
  /** Empty until the chosen type is confirmed. */
  businessTypeId: "",
  shopName: "",
  ownerName: "",
  phone: "",
  currency: "PKR",
  logo: "",
  address: "",
  adminEmail: "",
  fbrRegistered: false,
  fbrPosNumber: "",
  fbrNTN: "",
  fbrToken: "",
  adminUsername: "",
  adminPassword: "",
  confirmPassword: "",
  dbPath: "C:\\KavroPOS\\Backups",
  /** The name of a folder that the browser preview was given. */
  previewFolder: "",
};

export type Answers = typeof NO_ANSWERS;

/** A shop by the keys of its settings. */
export type ShopProfile = FormerCounter["profile"];

export const answersOf = (profile: ShopProfile): Answers => ({
  ...NO_ANSWERS,
  businessTypeId: profile.biz_type ?? "",
  shopName: profile.biz_name ?? "",
  ownerName: profile.biz_owner ?? "",
  phone: profile.biz_phone ?? "",
  address: profile.biz_address ?? "",
  currency: profile.biz_currency || NO_ANSWERS.currency,
});

/** Why answers were refused. The business type's message stays until the type is confirmed: a picked card is no answer yet. */
export type Errors = Partial<Record<keyof Answers | "businessType", string | null>>;

/** What every step with fields works with. */
export interface StepProps {
  answers: Answers;
  errors: Errors;
  /** Takes changed answers; their old messages go. */
  onAnswer(changes: Partial<Answers>, errors?: Errors): void;
  onNext(): void;
  onBack(): void;
}

const isBlank = (text: string) => text.trim() === "";
const hasBusinessType = ({ businessTypeId }: Answers) => BUSINESS_TYPES.some(({ id }) => id === businessTypeId);

type Check = (answers: Answers) => { [Field in keyof Errors]: Errors[Field] | false };

const CHECKS: Partial<Record<Step, Check>> = {
  info: (answers) => ({
    businessType: !hasBusinessType(answers) && "Choose your business type and confirm it below.",
    shopName: isBlank(answers.shopName) && "Shop name is required",
    ownerName: isBlank(answers.ownerName) && "Owner name is required",
    phone:
      !validBusinessPhone(answers.phone) &&
      (answers.phone ? "Choose the country and enter a valid phone number" : "Phone number is required"),
  }),
  details: ({ adminEmail, fbrRegistered, fbrPosNumber, fbrNTN, fbrToken }) => ({
    adminEmail: !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(adminEmail) && "Valid email address is required",
    fbrPosNumber: fbrRegistered && isBlank(fbrPosNumber) && "POS Registration Number is required",
    fbrNTN: fbrRegistered && isBlank(fbrNTN) && "Seller NTN is required",
    fbrToken: fbrRegistered && isBlank(fbrToken) && "Bearer Token is required",
  }),
  admin: ({ adminUsername, adminPassword, confirmPassword }) => ({
    adminUsername: validateUsernameFormat(adminUsername),
    adminPassword:
      adminPassword.length < MIN_PASSWORD_LENGTH && `Password must be at least ${MIN_PASSWORD_LENGTH} characters`,
    confirmPassword: confirmPassword !== adminPassword && "Passwords do not match",
  }),
  backup: (answers) => ({
    businessType: !hasBusinessType(answers) && "Choose and confirm your business type before installation.",
    dbPath: isBlank(answers.dbPath) && "Backup folder is required",
  }),
};

/** What keeps the owner on a step; nothing when all of it is in order. */
export function checkStep(step: Step, answers: Answers): Errors | null {
  const found = Object.entries(CHECKS[step]?.(answers) ?? {}).filter(([, message]) => message);
  return found.length > 0 ? Object.fromEntries(found) : null;
}

/** From 0, too short, over 2, which is still easily guessed, to 4. */
export function passwordStrength(password: string): number {
  if (password.length < MIN_PASSWORD_LENGTH) return 0;
  return 1 + [/[A-Za-z]/, /[0-9]/, /[^A-Za-z0-9]/].filter((kind) => kind.test(password)).length;
}
