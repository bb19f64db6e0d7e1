/*
 * Checks what the review of a restored shop does to the Google Drive copies, the reports and the
 * administrator's account. Each case starts from a shop that is connected to Drive, has both
 * reports enabled and awaits its review. The same owner keeps everything, another owner cuts the
 * former one off, and a refused review changes nothing.
 */
import { expect, test, vi } from "vitest";
import { ADMIN } from "../access/testShop";
import { openDriveShop } from "./drive/testDriveShop";
import { backupsToCopy } from "./driveCopies";
import { REVIEW_KEY } from "./restoreBackup";
import { finishReview, reviewStatus } from "./restoreReview";

vi.mock("./runTask", () => import("./testTasks"));

const DETAILS = {
  biz_name: "City Store",
  biz_owner: "Ayesha Khan",
  biz_phone: "+923001234567",
  biz_address: "Saddar",
  pos_admin_email: "shop@example.com",
};
/**
 * Both reports go to the contacts in `DETAILS`, so a change of email or phone there decides
 * whether they still reach the right person.
 */
const REPORTS = {
  pos_daily_email: {
    enabled: true,
    owner: { name: "Owner", email: "shop@example.com" },
    recipientAccess: [],
    since: 7,
  },
  whatsapp_reports: { enabled: true, recipients: [{ name: "Owner", number: "923001234567" }] },
};

/** A PC on which somebody has signed in to Google to get the shop back. */
async function openRestoredShop() {
  const shop = await openDriveShop();
  const { context, connect } = shop;
  // Connected before the review, so that there is a connection which `finishReview` can keep or
  // end.
  await connect();
  const reports = Object.entries(REPORTS).map(([key, value]) => [key, JSON.stringify(value)]);
  context.database.setMany({ ...DETAILS, ...Object.fromEntries(reports), [REVIEW_KEY]: "true" });
  const stored = (key: string) => JSON.parse(context.database.get(key) ?? "null");
  return { ...shop, stored };
}

test("an owner who only lost the PC keeps the copies and the reports", async () => {
  const { context, google, backUp, stored } = await openRestoredShop();
  // The same owner written differently: "0300-1234567" is +923001234567 in its local form, and the
  // email differs only in capitals. A new shop name does not make another owner either.
  const details = {
    ...DETAILS,
    biz_name: "City Store 2",
    biz_phone: "0300-1234567",
    pos_admin_email: "Shop@Example.com",
  };
  await finishReview(context, { details, passwords: [] });
  expect(await backUp()).toMatchObject({ uploaded: true });
  expect(google.names()).toHaveLength(2);
  expect(Object.keys(REPORTS).map(stored)).toEqual(Object.values(REPORTS));
  expect(stored("pos_setup_admin")).toMatchObject(ADMIN);
});

// The last column holds the email and number left in the reports. Another name empties both;
// another phone replaces only the number, 0321-7654321 becoming 923217654321.
test.each([
  ["name", { biz_owner: "Bilal Ahmed" }, { name: "Bilal Ahmed", initials: "BA" }, ["", ""]],
  ["phone", { biz_phone: "0321-7654321" }, ADMIN, ["shop@example.com", "923217654321"]],
  ["email", { pos_admin_email: "bilal@example.com" }, ADMIN, ["bilal@example.com", "923001234567"]],
])(
  "with another %s, nothing goes to the former owner any more, and the shop says that copies are missing",
  async (_, changed, admin, [email, number]) => {
    const { context, google, backUp, stored, connect } = await openRestoredShop();
    await finishReview(context, { details: { ...DETAILS, ...changed }, passwords: [] });
    expect((await backUp()).driveError).toMatch(/not connected any more/);
    expect(google.names()).toEqual([]);
    expect(stored("pos_daily_email")).toMatchObject({ enabled: false, owner: { email }, since: 7 });
    expect(stored("whatsapp_reports")).toMatchObject({ enabled: false, recipients: [{ number }] });
    expect(stored("pos_setup_admin")).toMatchObject(admin);

    // The new owner connects with the address now stored, and the copies that were held back
    // arrive.
    google.email = context.database.get("pos_admin_email") ?? "";
    expect(await connect()).toEqual({ ok: true });
    await expect.poll(() => google.names()).toHaveLength(2);
    // The next shop's copies begin once this one's has ended.
    await expect.poll(() => backupsToCopy(context)).toEqual([]);
  },
);

test("a review that is refused leaves everything as it was", async () => {
  const { context, backUp } = await openRestoredShop();
  const refuse = (email: string, id = "u-1") =>
    finishReview(context, {
      details: { ...DETAILS, pos_admin_email: email },
      passwords: [{ id, password: "long enough" }],
    });
  await expect(refuse("bilal at example.com")).rejects.toThrow("Enter a valid email address.");
  // This email is valid, so the review gets as far as the accounts and fails on the unknown id,
  // still before Drive is disconnected or anything is stored.
  await expect(refuse("bilal@example.com", "u-9")).rejects.toThrow("not in the restored shop");
  expect(reviewStatus(context)).toMatchObject({ pending: true, details: DETAILS });
  expect(await backUp()).toMatchObject({ uploaded: true });
});
