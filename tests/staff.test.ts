/*
 * Drives the staff pages as the admin, mostly by keyboard, in one continuous test. Each part
 * builds on the one before: the employee added first is the one whose attendance, payment and slip
 * are then checked. The clock is set to 2026-03-31, so the attendance labels name that day and the
 * day before.
 */
import { expect, test } from "vitest";
import { openShop } from "./helper/shop";

test("somebody is hired, marked present and paid from the keyboard, and gets a salary slip", async () => {
  const { page, context, origin } = await openShop({ as: "admin", now: "2026-03-31T18:30:00+05:00" });
  const { keyboard } = page;
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await page.goto(`${origin}/employees`);
  const formIsClosed = () => page.getByRole("dialog").waitFor({ state: "hidden" });

  await page.getByRole("button", { name: "Add Employee" }).press("Enter");
  // The tags belong to the name. The slip has to show them as text, since rendered markup would
  // leave just "Ali" in its cell.
  await keyboard.type("<b>Ali</b>");
  await keyboard.press("Enter");
  await keyboard.type("Cashier");
  await keyboard.press("Enter");
  await keyboard.type("30000");
  await keyboard.press("F12");
  await formIsClosed();

  await page.getByRole("tab", { name: "Attendance" }).press("Enter");
  await page.getByRole("spinbutton", { name: "Year" }).press("Tab");
  await keyboard.press("Enter");
  // The 31st already has its one Enter. The arrow moves to the 30th, where two presses lead on to
  // Absent.
  await keyboard.press("ArrowLeft");
  await keyboard.press("Enter");
  await keyboard.press("Enter");
  await page.getByRole("button", { name: "2026-03-30: Absent" }).waitFor();
  await page.getByRole("button", { name: "2026-03-31: Present" }).waitFor();

  await page.getByRole("tab", { name: "Salary Payments" }).press("Enter");
  await page.getByRole("button", { name: "Process Salary" }).press("Enter");
  await page.getByLabel("Gross Salary (Rs)").focus();
  await keyboard.type("30000");
  await page.getByLabel("Paid Amount (Rs)").focus();
  await keyboard.type("12500.5");
  await keyboard.press("F12");
  await keyboard.press("F12");
  await formIsClosed();
  const paid = page.getByRole("row", { name: "Rs 12,500.5" });
  await paid.waitFor();
  // F12 was pressed twice, yet just one payment may come of it.
  expect(await paid.count()).toBe(1);

  await page.getByRole("tab", { name: "Employees" }).press("Enter");
  await page.getByRole("row", { name: "Ali" }).press("Enter");
  // The wait starts before the press, or a slip that opens at once would be missed.
  const opened = context.waitForEvent("page");
  await page.getByRole("button", { name: "Salary Slip" }).press("Enter");
  const slip = await opened;
  await slip.getByRole("cell", { name: "<b>Ali</b>" }).waitFor();
  // 30000 gross less 12500.5 paid leaves 17499.5.
  await slip.getByRole("row", { name: "Remaining Rs 17,499.5" }).waitFor();
});
