import { useCallback, useLayoutEffect, useRef } from "react";

/** The same function at every drawing, which does what the latest one given does: rows that take it aren't drawn anew. */
export function useSteadyCallback<Arguments extends unknown[]>(callback: (...given: Arguments) => void) {
  const latest = useRef(callback);
  useLayoutEffect(() => {
    latest.current = callback;
  });
  return useCallback((...given: Arguments) => latest.current(...given), []);
}
