// @vitest-environment jsdom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, it, onTestFinished, vi } from "vitest";
import type { UpdateState } from "../../../shared/bridge/updateMethods";
import "../../core/testing/renderHook";
import { LoginUpdatePrompt } from "./LoginUpdatePrompt";

/**
 * The size is shown in steps of 1,000, so these 52,400,000 bytes read as 52.4 MB.
 */
const AVAILABLE: UpdateState = {
  status: "available",
  currentVersion: "1.0.0",
  version: "1.1.0",
  percent: 0,
  message: "",
  canDownload: true,
  canInstall: false,
  sizeBytes: 52_400_000,
};
/**
 * Laid over AVAILABLE, so the version stays 1.1.0.
 */
const READY: Partial<UpdateState> = { status: "ready", canInstall: true };

/**
 * Mounts the prompt over a fake desktop bridge whose first answer is the given state. Later states
 * go through push, which does nothing until the component has subscribed.
 */
async function openPrompt(first: UpdateState) {
  let push = (_state: UpdateState) => {};
  // The fraction is there for the rounding: 41.6 has to appear as 42%.
  const downloadUpdate = vi.fn(async () => ({ ...AVAILABLE, status: "downloading" as const, percent: 41.6 }));
  const installUpdate = vi.fn(async () => ({ ...AVAILABLE, status: "installing" as const }));
  window.posDesktop = {
    updateStatus: async () => first,
    onUpdateState: (listener) => {
      push = listener;
      return () => {};
    },
    downloadUpdate,
    installUpdate,
  };
  const page = document.createElement("div");
  const root = createRoot(page);
  // Unmounts while the bridge still exists, and empties sessionStorage so that nothing kept there
  // reaches the next test.
  onTestFinished(async () => {
    await act(async () => root.unmount());
    sessionStorage.clear();
    delete window.posDesktop;
  });
  await act(async () => root.render(<LoginUpdatePrompt />));
  return {
    downloadUpdate,
    installUpdate,
    says: () => page.textContent,
    // Builds on AVAILABLE each time, not on the state before: a mere new version after READY is
    // "available" again, with canInstall false.
    happens: (changes: Partial<UpdateState>) => act(async () => push({ ...AVAILABLE, ...changes })),
    press: (name: string) =>
      act(async () => [...page.querySelectorAll("button")].find((button) => button.textContent === name)?.click()),
  };
}

it("an update that somebody asked for installs itself once it is downloaded", async () => {
  const { says, happens, press, installUpdate } = await openPrompt(AVAILABLE);
  expect(says()).toContain("A new version, Kavro POS 1.1.0, is available (52.4 MB).");
  await press("Update");
  expect(says()).toContain("Downloading Kavro POS 1.1.0… 42%");
  // Nobody presses anything here; the earlier press on "Update" is what lets the installation
  // start.
  await happens(READY);
  expect(installUpdate).toHaveBeenCalledOnce();
  expect(says()).toBe("Restarting to install the update…");
});

it("a skipped version stays away and does not install; a newer one is offered again", async () => {
  const { says, happens, press, installUpdate } = await openPrompt(AVAILABLE);
  await press("Update");
  await press("Skip now");
  // Skipping took the request back, so the finished download must neither install nor show itself.
  await happens(READY);
  expect([says(), installUpdate.mock.calls.length]).toEqual(["", 0]);
  await happens({ version: "1.2.0" });
  expect(says()).toContain("1.2.0, is available");
});

it("a failure shows only to whoever pressed the button", async () => {
  const { says, happens, press } = await openPrompt({ ...AVAILABLE, status: "error" });
  expect(says()).toBe("");
  // Back to "available" first, because a failure that nobody here caused draws no button to press.
  await happens({});
  await press("Update");
  await happens({ status: "error" });
  expect(says()).toContain("The update could not be completed.");
});
