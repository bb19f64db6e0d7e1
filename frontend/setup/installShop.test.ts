// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { StandInStore } from "../core/testing/standInStore";
import { installShop, ownerInitials } from "./installShop";
import { NO_ANSWERS } from "./wizardState";

/**
 * The spaces around the shop name, the capital in the username and the leftover tax number are
 * what the first test looks for: it expects them trimmed, lowered and dropped.
 */
const ANSWERS = {
  ...NO_ANSWERS,
  businessTypeId: "grocery",
  shopName: " Rahat Store ",
  adminUsername: "Amina",
  adminPassword: "Secret",
  fbrNTN: "typed before FBR was switched off again",
  dbPath: "E:\\",
};

test("the shop stands even when nobody could be signed in at the end", async () => {
  const store = await new StandInStore({}).open();
  const login = vi.fn().mockRejectedValue(new Error("Please sign in again."));
  // The login rejects, and `installShop` reports that on the console, which is silenced below to
  // keep the test output readable.
  window.posDesktop = { login };
  vi.spyOn(console, "error").mockReturnValue();

  await installShop(ANSWERS);
  expect(login).toHaveBeenCalledWith({ username: "amina", password: "Secret", role: "admin" });
  expect(Object.fromEntries(store.stored)).toMatchObject({
    pos_setup_complete: "true",
    biz_name: "Rahat Store",
    backup_path: "E:\\",
  });
  expect(store.value("pos_fbr_settings")).toMatchObject({ enabled: false, sellerNTN: "" });
});

test("a refused shop leaves nothing that looks like one", async () => {
  const store = await new StandInStore({ biz_type: "garments" }).open();
  await expect(installShop(ANSWERS)).rejects.toThrow("Business type is locked");
  // The FBR settings are written before the refused write, so their key stays, next to the one the
  // store began with.
  expect([...store.stored.keys()]).toEqual(["biz_type", "pos_fbr_settings"]);
});

test("initials come from the owner's first two words", () => {
  // Doubled and outer spaces make empty words, which add no letter; a blank name falls back to
  // "AD".
  expect([" amina  bibi khan ", "amina", " "].map(ownerInitials)).toEqual(["AB", "A", "AD"]);
});
