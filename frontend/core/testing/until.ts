import { act } from "react";

const PATIENCE_MS = 10_000;

/** Waits until the check passes; the screens go on meanwhile. */
export async function until<Result>(check: () => Result): Promise<Result> {
  const start = performance.now();
  for (;;) {
    await act(() => new Promise((resolve) => setTimeout(resolve, 10)));
    try {
      return check();
    } catch (failure) {
      if (performance.now() - start > PATIENCE_MS) throw failure;
    }
  }
}
