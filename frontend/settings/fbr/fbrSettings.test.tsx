// @vitest-environment jsdom
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { FBR_DEFAULTS, type FbrConfig } from "../../../shared/sale/fbrSettings";
import { type Auth, AuthContext } from "../../core/auth";
import { showToast } from "../../core/showToast";
import { exportDataAsync } from "../../core/store/storeClient";
import { openRealShop } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { missingFbrFields } from "./missingFbrFields";
import { useFbrSettings } from "./useFbrSettings";

/**
 * Silences the messages and records them. The spy is shared by the tests of this file, so they
 * look at the last call.
 */
const errors = vi.spyOn(showToast, "error").mockImplementation(() => undefined);

const keyring = {
  available: () => true,
  backend: () => "keyring",
  encrypt: (text: string) => Buffer.from(text).map((byte) => byte ^ 0x55),
};

/**
 * Opens a real shop and the form's hook on it. Left without `secrets`, the shop has nothing to
 * protect a token with.
 */
async function openForm(secrets?: typeof keyring) {
  const shop = await openRealShop({}, { secrets });
  const request = async () =>
    ({ ok: true, value: { ...shop.database.fbr.status(), warning: "Look at FBR." } }) as const;
  // Has to be there before the hook is rendered, because the hook asks for the status as it
  // mounts.
  window.posFbr = { request };
  onTestFinished(() => {
    delete window.posFbr;
  });
  // The one thing the hook's permission guard needs here is a `canFeature` that agrees.
  const auth = { canFeature: () => true } as unknown as Auth;
  const form = await renderHook(useFbrSettings, (screen) => <AuthContext value={auth}>{screen}</AuthContext>);
  // `form.current` is read when `save` is called, so it is the latest render's function with the
  // latest values.
  return { shop, form, save: () => act(() => form.current.save()) };
}

test("a token is kept for its registration alone, and nobody sees it again", async () => {
  const { shop, form, save } = await openForm(keyring);
  expect(errors).toHaveBeenLastCalledWith("Look at FBR.");
  await act(async () => {
    form.current.form.change({ enabled: true, sellerAddress: " Mall Road " });
    form.current.changeBinding({ sellerNTN: "1234567" });
  });
  // Typed in a step after `changeBinding`, which would have emptied it.
  await act(async () => form.current.form.change({ token: "SECRET" }));
  await save();
  const kept = { sellerAddress: "Mall Road", token: "", tokenConfigured: true };
  expect(form.current).toMatchObject({ isSaved: true, form: { isDirty: false, values: kept } });
  // The token must show up neither in exported data nor in the activity log.
  expect(JSON.stringify([await exportDataAsync(), shop.value("pos_activity_log")])).not.toContain("SECRET");

  // Another taxpayer needs a token of his own; back at the first one it is still there.
  await act(async () => form.current.changeBinding({ sellerNTN: "7654321" }));
  // Changing the NTN resets `tokenConfigured` in the form, so the token counts as missing before
  // anything is saved.
  expect(missingFbrFields(form.current.form.values)).toContain("Bearer Token");
  await act(async () => form.current.changeBinding({ sellerNTN: "1234567" }));
  await save();
  // Going back to the first NTN doesn't bring this flag back by itself; saving and reading the
  // settings again does, because the token was kept for that registration.
  expect(form.current.form.values.tokenConfigured).toBe(true);
});

test("where nothing can protect a token, it isn't stored", async () => {
  const { shop, form, save } = await openForm();
  await act(async () => form.current.form.change({ enabled: true, token: "SECRET" }));
  await save();
  expect(errors.mock.lastCall?.[0]).toContain("the FBR token was not saved.");
  // The refused save stores no settings at all, and the typed token stays in the form for another
  // try.
  expect([form.current.form.values.token, shop.text("pos_fbr_settings")]).toEqual(["SECRET", null]);
});

/**
 * Lacks nothing under the default integration, so each case below gets its gaps from its own
 * changes.
 */
const complete: FbrConfig = {
  ...FBR_DEFAULTS,
  posRegistrationNumber: "POS-1",
  sellerNTN: "1234567",
  sellerBusinessName: "Karachi Store",
  sellerAddress: "Main Bazaar",
  tokenConfigured: true,
};

// The cases cover a field that only one integration needs, blanks counting as empty, the order of
// the names, and a typed token standing in for a stored one.
test.each<[Partial<FbrConfig>, string[]]>([
  [{}, []],
  [{ protocol: "di", posRegistrationNumber: "" }, ["Seller Province"]],
  [
    { posRegistrationNumber: " ", sellerAddress: "", tokenConfigured: false },
    ["POS Registration Number", "Bearer Token", "Seller Address"],
  ],
  [{ token: "typed", tokenConfigured: undefined }, []],
])("a registration with %j lacks %j", (changes, missing) => {
  expect(missingFbrFields({ ...complete, ...changes })).toEqual(missing);
});
