/*
 * Pins down which edits to a shop's details count as a change of owner: a new name, phone or email
 * does, while the shop's own name, its address or another spelling doesn't.
 */
import { expect, test } from "vitest";
import { changesOwner } from "./changesOwner";

const seller = {
  biz_name: "City Store",
  biz_owner: "Amina  Khan",
  biz_phone: "+922134567890",
  biz_address: "Saddar",
  pos_admin_email: "Amina@example.com",
};

// Both spellings of the phone end in 134567890, the nine digits that are compared.
test.each<[string, Partial<typeof seller>, boolean]>([
  ["nothing", {}, false],
  ["the shop's name and address", { biz_name: "New Store", biz_address: "Clifton" }, false],
  [
    "how the same is written",
    { biz_owner: "amina khan ", biz_phone: "021-34567890", pos_admin_email: " amina@example.com" },
    false,
  ],
  ["the owner's name", { biz_owner: "Bilal Ahmed" }, true],
  ["the phone", { biz_phone: "0300-1234567" }, true],
  ["the email", { pos_admin_email: "bilal@example.com" }, true],
  ["the email, which is taken away", { pos_admin_email: "" }, true],
])("a review that changes %s: another owner is %s", (_, changed, isOther) => {
  expect(changesOwner(seller, { ...seller, ...changed })).toBe(isOther);
});

test("what a backup didn't say is only filled in", () => {
  // "0" has to count as no phone at all, or the seller's number would pass for another one.
  expect(changesOwner({ biz_owner: "", biz_phone: "0" }, seller)).toBe(false);
});
