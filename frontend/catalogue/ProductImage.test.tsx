// @vitest-environment jsdom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test } from "vitest";
import "../core/testing/renderHook";
import { ProductImage } from "./ProductImage";

test("a picture that can't be loaded is not asked for again, another one is", async () => {
  const root = createRoot(document.createElement("div"));
  const picture = { current: null as HTMLImageElement | null };
  // Renders into the same root each time, so the component keeps its memory of the address that
  // failed.
  const show = async (src: string) => {
    await act(async () => root.render(<ProductImage ref={picture} src={src} />));
    return picture.current?.getAttribute("src");
  };
  expect(await show("pos-media://image/a.webp")).toBe("/media/a.webp");
  // The failure is reported by hand and remembered for this one address.
  await act(async () => picture.current?.dispatchEvent(new Event("error")));
  expect(await show("pos-media://image/a.webp")).toMatch(/^data:image\/svg/);
  // The remembered failure is of another address, so this one gets its chance.
  expect(await show("pos-media://image/b.webp")).toBe("/media/b.webp");
  // An address of blanks counts as none.
  expect(await show("  ")).toMatch(/^data:image\/svg/);
});
