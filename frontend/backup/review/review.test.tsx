// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { openScreen } from "../../core/testing/openScreen";
import { RestoredShopReview } from "./RestoredShopReview";

afterEach(() => {
  delete window.posDesktop;
  vi.unstubAllGlobals();
});

test("the owner corrects the restored shop and gives new passwords where they are wanted", async () => {
  const reload = vi.fn();
  // The review ends with a reload; this stub lets the test count it.
  vi.stubGlobal("location", { reload });
  // The first call fails and later ones succeed, so one run covers both the error and the retry.
  const finishRestoreReview = vi
    .fn()
    .mockRejectedValueOnce(new Error("The disk is full."))
    .mockResolvedValue(undefined);
  window.posDesktop = { finishRestoreReview };
  // The two roles give different button texts, so "Reset password" can only mean Bilal and "Set a
  // new password" only Amina.
  const users = [
    { id: "1", name: "Amina", role: "admin", username: "amina" },
    { id: "2", name: "Bilal", role: "Cashier", username: "bilal" },
  ];
  const details = {
    biz_name: "City Store",
    biz_owner: "Amina",
    biz_phone: "",
    biz_address: "",
    pos_admin_email: "a@b.pk",
  };
  const { press, type, texts } = await openScreen(<RestoredShopReview details={details} users={users} />);
  // Expects exactly one alert, so an earlier message must have gone when the next one appears.
  const refusedWith = async (reason: string) => {
    await press("Continue to login");
    expect(texts("[role=alert]")).toEqual([expect.stringContaining(reason)]);
  };
  await type("Shop name", " ");
  await refusedWith("Enter the shop name and owner name.");
  await type("Shop name", "City Store 2");
  // Another shop name alone is no change of owner; the new email below is.
  expect(texts("[role=status]")).toEqual([]);
  await type("Registered email", "c@d.pk");
  expect(texts("[role=status]")).toEqual([expect.stringContaining("the former owner gets nothing more")]);
  await press("Reset password");
  // Bilal's fields are open but empty, which is enough to be refused.
  await refusedWith("New passwords need at least 6 characters");
  // Takes Bilal out again, which is why only id "1" is sent at the end.
  await press("Keep old password");
  await press("Set a new password");
  await type("New password", "secret-1");
  await refusedWith("matching confirmation");
  await type("Confirm password", "secret-1");
  // The checks pass for the first time here, so this is the first call that reaches the host.
  await refusedWith("The disk is full.");
  // Nothing is typed again before this press: the failed call must have left the form as it was.
  await press("Continue to login");
  expect(finishRestoreReview).toHaveBeenLastCalledWith({
    details: { ...details, biz_name: "City Store 2", pos_admin_email: "c@d.pk" },
    passwords: [{ id: "1", password: "secret-1" }],
  });
  // Once for two calls: the failed one must not reload.
  expect(reload).toHaveBeenCalledTimes(1);
});
