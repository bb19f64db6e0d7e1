// @vitest-environment jsdom
import { act } from "react";
import { expect, test } from "vitest";
import type { UpgradeView } from "../../../shared/bridge/upgradeOperations";
import { renderHook } from "../../core/testing/renderHook";
import type { Panel } from "../panel/usePanel";
import { useTransferReview } from "./useTransferReview";

test("whatever changes in the selection is looked through again, a temporary password too", async () => {
  const panel = { act: async () => ({ permissions: { canHoldOrder: true } }) } as unknown as Panel<UpgradeView>;
  const work = await renderHook(() => useTransferReview(panel));
  const sana = { id: "7", username: "sana", password: "" };
  // Each round alters the selection left by the one before: a first account, another username,
  // another password, then nobody. From the second round on, the state before `select` is a
  // reviewed one, which shows that the reset really happens.
  for (const accounts of [[sana], [{ ...sana, username: "till" }], [{ ...sana, password: "till-11" }], []]) {
    await act(async () => work.current.select(accounts));
    expect(work.current).toMatchObject({ accounts, isReviewed: false, permissions: undefined });
    await act(() => work.current.review());
    await act(async () => work.current.setReviewed(true));
    expect(work.current).toMatchObject({ isReviewed: true, permissions: { canHoldOrder: true } });
  }
});
