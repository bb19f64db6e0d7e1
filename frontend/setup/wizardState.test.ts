/*
 * Checks the rules of the wizard's steps and the password rating. Each refusal case starts from
 * one complete set of answers and spoils a few of them, so only the spoiled fields may be
 * reported.
 */
import { expect, test } from "vitest";
import { type Answers, checkStep, NO_ANSWERS, passwordStrength, type Step } from "./wizardState";

/**
 * Every case builds on this, so it must pass all the checks.
 */
const COMPLETE: Answers = {
  ...NO_ANSWERS,
  businessTypeId: "grocery",
  shopName: "Rahat Store",
  ownerName: "Amina Khan",
  phone: "+923001234567",
  adminEmail: "amina@example.com",
  adminUsername: "amina",
  adminPassword: "secret",
  confirmPassword: "secret",
};

test("complete answers pass every step", () => {
  const steps: Step[] = ["info", "details", "admin", "backup"];
  expect(steps.map((step) => checkStep(step, COMPLETE))).toEqual([null, null, null, null]);
});

test.each<[Step, Partial<Answers>, string[]]>([
  ["info", NO_ANSWERS, ["businessType", "shopName", "ownerName", "phone"]],
  ["info", { phone: "+92300" }, ["phone"]],
  ["details", { adminEmail: " amina@example.com" }, ["adminEmail"]],
  ["details", { adminEmail: "amina@.com" }, ["adminEmail"]],
  ["details", { fbrRegistered: true, fbrNTN: "1234567-8", fbrToken: " " }, ["fbrPosNumber", "fbrToken"]],
  ["admin", { adminUsername: "a b", adminPassword: "short" }, ["adminUsername", "adminPassword", "confirmPassword"]],
  ["backup", { businessTypeId: "", dbPath: " " }, ["businessType", "dbPath"]],
])("the %s step refuses %j", (step, changes, refused) => {
  // The order of the keys counts too: it follows the order of the fields in the step's check.
  expect(Object.keys(checkStep(step, { ...COMPLETE, ...changes }) ?? {})).toEqual(refused);
});

// "abc1!" has three kinds but is too short, hence 0; "secret" has one kind, giving 1 + 1 = 2.
test("a password is stronger the more kinds of characters it has", () => {
  expect(["abc1!", "secret", "123456", "secret1", "secret1!"].map(passwordStrength)).toEqual([0, 2, 2, 3, 4]);
});
