// @vitest-environment jsdom
import { act } from "react";
import { beforeEach, expect, it, vi } from "vitest";
import { toSessionUser } from "../../../shared/people/accounts";
import { useAuth } from "../../core/auth";
import { renderHook } from "../../core/testing/renderHook";
import { StandInStore } from "../../core/testing/standInStore";
import { AuthProvider } from "./AuthProvider";
import { windowSession } from "./windowSession";

/**
 * The stored account names its role "Cashier", while the session user below is made with the role
 * key "cashier".
 */
const bilal = { id: "u-1", name: "Bilal", username: "bilal", role: "Cashier", status: "Active" };
const user = toSessionUser(bilal, "cashier");

// The returned function runs after each test. It removes the host objects from the window, so a
// test that sets none really runs without one.
beforeEach(() => {
  sessionStorage.clear();
  return () => {
    vi.restoreAllMocks();
    delete window.posData;
    delete window.posDesktop;
  };
});

/**
 * The store is filled and opened before the provider is rendered, because the provider reads
 * access rights and settings from it. With signedIn false the same account exists, but nobody is
 * signed in.
 */
async function openScreens(signedIn = true) {
  const store = new StandInStore({ users_list: [bilal], pos_remember_me_cashier: true });
  store.stored.set("pos_remembered_username_cashier", "bilal");
  await store.open();
  const auth = await renderHook(useAuth, (screen) => (
    <AuthProvider initialUser={signedIn ? user : null}>{screen}</AuthProvider>
  ));
  return { store, auth };
}

it("a changed account counts at once, and one that is gone is signed out", async () => {
  const { store, auth } = await openScreens();
  expect([auth.current.canAccessPage("Orders"), auth.current.canAccessPage("Reports")]).toEqual([true, false]);
  // Only the store changes here; nobody signs in again. The print right has to go with its page.
  await act(async () => store.changeOutside({ pos_cashier_sidebar: { Orders: false } }));
  await expect.poll(() => auth.current.canFeature("Orders", "print")).toBe(false);

  // The same id with another role: the session must take the new role and open the pages that go
  // with it.
  await act(async () => store.changeOutside({ users_list: [{ ...bilal, role: "Manager" }] }));
  await expect.poll(() => auth.current.user?.role).toBe("manager");
  expect(auth.current.canAccessPage("Reports")).toBe(true);

  // An empty list means the account is gone. The user becomes null, page rights go too, and the
  // reason is kept for the sign-in page.
  await act(async () => store.changeOutside({ users_list: [] }));
  await expect.poll(() => auth.current.user).toBeNull();
  expect(auth.current.canAccessPage("Orders")).toBe(false);
  expect(windowSession.signedOut()).toBe("Your account was removed. Please sign in again.");
  // The store keeps text, so an emptied actor reads as the string "null".
  await expect.poll(() => store.stored.get("pos_audit_actor")).toBe("null");
});

it("signs in by the host's answer, and shows its sentence or a general one when it fails", async () => {
  const { auth } = await openScreens(false);
  const login = vi.fn();
  window.posDesktop = { login };
  // Calls through auth.current each time, so every attempt uses the newest render.
  const signIn = async () => {
    let outcome: unknown;
    await act(async () => {
      outcome = await auth.current.loginAsync("bilal", "till-22", "cashier");
    });
    return outcome;
  };
  // The first answer, null, becomes false; the second becomes "change". Neither may sign anybody
  // in, so the user is still null.
  login.mockResolvedValueOnce(null).mockResolvedValueOnce({ mustChangePassword: true });
  expect([await signIn(), await signIn(), auth.current.user]).toEqual([false, "change", null]);
  // An error with a sentence shows that sentence, and one with an empty message falls back to the
  // general one.
  login.mockRejectedValueOnce(new Error("Your account has been deactivated.")).mockRejectedValueOnce(new Error(""));
  expect([await signIn(), await signIn()]).toEqual([
    { failure: "Your account has been deactivated." },
    { failure: "Sign-in failed." },
  ]);
  login.mockResolvedValueOnce(user);
  expect([await signIn(), auth.current.user]).toEqual([true, user]);
});

it("a remembered username follows its account's new name", async () => {
  const { store, auth } = await openScreens();
  window.posDesktop = { changeUsername: async () => undefined };
  // The spaces around the name are there to prove that the remembered name is trimmed.
  await act(() => auth.current.changeUsername("till-22", " bilal.k "));
  expect(store.stored.get("pos_remembered_username_cashier")).toBe("bilal.k");
  // The host here offers changeUsername only, so changing the password has to fail with the
  // sentence for a missing method.
  await expect(auth.current.changePassword("a", "b")).rejects.toThrow("Available in the desktop app.");
});
