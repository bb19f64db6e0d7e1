// @vitest-environment jsdom
import { useLayoutEffect } from "react";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import { fetchScreen, LazyScreen } from "./LazyScreen";

const load = async () => () => "Good morning";

/** Has the code here once the screen beside it was drawn, and before that one looks for it. */
function Beforehand() {
  useLayoutEffect(() => void fetchScreen(load), []);
  return null;
}

test("a screen opens also when its code, fetched beforehand, comes in that moment", async () => {
  const page = document.createElement("div");
  const root = createRoot(page);
  onTestFinished(() => root.unmount());
  root.render(
    <>
      <LazyScreen load={load} />
      <Beforehand />
    </>,
  );
  await expect.poll(() => page.textContent, { timeout: 2_000 }).toBe("Good morning");
});
