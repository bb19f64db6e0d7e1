/*
 * Checks which customers can be reminded and how the balance reads in the text.
 */
import { expect, test } from "vitest";
import { customerReminderMessage, customerReminderProblem } from "./reminder";

test("who can be reminded, and of what", () => {
  // The phone is missing as well, but the balance is checked first and decides the answer.
  expect(customerReminderProblem(0, "")).toBe("No outstanding balance to remind about.");
  expect(customerReminderProblem(5, "042-35761234")).toBe(
    "Add a valid Pakistani mobile number to this customer first.",
  );
  expect(customerReminderProblem(5, "0300-1234567")).toBeNull();
  expect(customerReminderMessage("Corner Store", "Ali", 12_500.5)).toContain("balance is Rs. 12,500.5.\n");
});
