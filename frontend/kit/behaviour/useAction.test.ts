// @vitest-environment jsdom
import { act } from "react";
import { toast } from "sonner";
import { expect, test } from "vitest";
import { Refusal } from "../../../shared/refusal";
import { showToast } from "../../core/showToast";
import { renderHook } from "../../core/testing/renderHook";
import { useAction } from "./useAction";

// Shows one message from elsewhere and one from a refused action, then runs the action again and
// looks at which is left.
test("an error doesn't show again once the second try has worked", async () => {
  const shown = () => toast.getToasts().map((notice) => "title" in notice && notice.title);
  // It must be `showToast.error` itself: `useAction` compares the function before it keeps a way
  // to take the message back.
  const action = await renderHook(() => useAction("Could not save.", showToast.error));
  showToast.error("The printer has no paper.");
  const refuse = async () => {
    throw new Refusal("Enter a price.");
  };
  await act(() => action.current.run(refuse));
  expect(shown()).toHaveLength(2);
  await act(() => action.current.run(async () => undefined));
  expect(shown()).toEqual(["The printer has no paper."]);
});
