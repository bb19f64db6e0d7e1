// @vitest-environment jsdom
import { act, useState } from "react";
import { expect, test } from "vitest";
import { openRealShop } from "../testing/realShop";
import { renderHook } from "../testing/renderHook";
import { setItemAsync } from "./storeClient";
import { useStored } from "./useStored";

test("what is read stays the same object until one of its keys has changed", async () => {
  const shop = await openRealShop({ biz_name: "Madina Store" });
  let reads = 0;
  const screen = await renderHook(() => {
    const [, draw] = useState(0);
    const sign = useStored(["biz_name", "pos_setup_logo"], () => {
      reads += 1;
      return { name: shop.text("biz_name") };
    });
    return { sign, draw };
  });
  const { sign } = screen.current;
  await act(async () => screen.current.draw(1));
  await act(() => setItemAsync("biz_owner", "Aslam"));
  expect(screen.current.sign).toBe(sign);
  expect(reads).toBe(1);

  await act(() => setItemAsync("biz_name", "Madina Traders"));
  expect([screen.current.sign, reads]).toEqual([{ name: "Madina Traders" }, 2]);
});

test("other keys are read anew", async () => {
  await openRealShop();
  const screen = await renderHook(() => {
    const [role, choose] = useState<"cashier" | "manager">("cashier");
    const { text } = useStored([`pos_remembered_username_${role}`], () => ({ text: role }));
    return { text, choose };
  });
  await act(async () => screen.current.choose("manager"));
  expect(screen.current.text).toBe("manager");
});
