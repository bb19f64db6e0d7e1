// @vitest-environment jsdom
import { act, useCallback, useState } from "react";
import { expect, test } from "vitest";
import { getSetting, text } from "../settings/values";
import { openRealShop } from "../testing/realShop";
import { renderHook } from "../testing/renderHook";
import { setItemAsync } from "./storeClient";
import { useStored } from "./useStored";

test("what is read stays the same object until something has changed that it was read from", async () => {
  await openRealShop({ biz_name: "Madina Store" });
  let reads = 0;
  // Made once, outside the component: a new function at each draw would start a new subscription
  // and read again.
  const readSign = () => {
    reads += 1;
    const name = getSetting("biz_name");
    // The phone is only asked for while the name isn't "Closed", so the followed keys depend on
    // what was read.
    return name === "Closed" ? { name } : { name, phone: getSetting("biz_phone") };
  };
  const screen = await renderHook(() => {
    const [, draw] = useState(0);
    return { sign: useStored(readSign), draw };
  });
  const { sign } = screen.current;
  await act(async () => screen.current.draw(1));
  // This key was never read, so neither its change nor the extra draw above leads to a second
  // read.
  await act(() => setItemAsync("biz_owner", "Aslam"));
  expect(screen.current.sign).toBe(sign);
  expect(reads).toBe(1);

  await act(() => setItemAsync("biz_phone", "0300"));
  expect([screen.current.sign, reads]).toEqual([{ name: "Madina Store", phone: "0300" }, 2]);
  await act(() => setItemAsync("biz_name", "Closed"));
  // The third read, caused by the new name, did not ask for the phone. Its change is no longer
  // followed, and the count stays at 3.
  await act(() => setItemAsync("biz_phone", "0321"));
  expect([screen.current.sign, reads]).toEqual([{ name: "Closed" }, 3]);
});

test("another question is read anew", async () => {
  await openRealShop({ pos_remembered_username_manager: "sana" });
  const screen = await renderHook(() => {
    const [role, choose] = useState<"cashier" | "manager">("cashier");
    // `useCallback` gives a new function only when the role changes, which makes `useStored` start
    // over with no keys noted.
    return { name: useStored(useCallback(() => text(`pos_remembered_username_${role}`), [role])), choose };
  });
  // Nothing in the store changes here; the new function alone causes the read.
  await act(async () => screen.current.choose("manager"));
  expect(screen.current.name).toBe("sana");
});
