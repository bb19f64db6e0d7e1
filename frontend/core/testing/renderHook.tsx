import { act, type ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { onTestFinished } from "vitest";

(globalThis as { IS_REACT_ACT_ENVIRONMENT?: boolean }).IS_REACT_ACT_ENVIRONMENT = true;

function Screen<Value>({ useHook, drawn }: { useHook: () => Value; drawn(value: Value): void }) {
  drawn(useHook());
  return null;
}

/** Draws a screen that only calls a hook, until the test ends; `current` is what the hook answered last. */
export async function renderHook<Value>(useHook: () => Value, around = (screen: ReactNode): ReactNode => screen) {
  const root = createRoot(document.createElement("div"));
  const result = { current: undefined as Value, draws: 0 };
  onTestFinished(() => act(() => root.unmount()));
  const drawn = (value: Value) => {
    result.current = value;
    result.draws += 1;
  };
  await act(async () => root.render(around(<Screen useHook={useHook} drawn={drawn} />)));
  return result;
}
