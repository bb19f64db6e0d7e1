import { useSyncExternalStore } from "react";
import type { ShownClocks } from "../../../shared/day/clocks";
import { useAuth } from "../auth";
import { useEvery } from "../useEvery";

const LOOK_EVERY_MS = 30_000;

/** One for the whole window, so that no two notices go by different answers. */
let known: ShownClocks | null | undefined;
const listeners = new Set<() => void>();

function subscribe(changed: () => void): () => void {
  listeners.add(changed);
  return () => listeners.delete(changed);
}

function keep(clocks: ShownClocks | null): void {
  known = clocks;
  for (const changed of listeners) changed();
}

async function askClocks(): Promise<ShownClocks | null> {
  const answer = await window.posCounter?.clocks().catch(() => undefined);
  return answer?.ok ? answer.data : null;
}

/** Keeps up to date what `useServerClocks` answers, for as long as the screen is there. The function looks again at once. */
export function useClockLook(): () => void {
  const { isShared } = useAuth();
  return useEvery(isShared ? LOOK_EVERY_MS : null, askClocks, keep);
}

/** What this PC and the shop server show; null where that can't be known, as on a single PC, and nothing until it was asked. */
export function useServerClocks(): ShownClocks | null | undefined {
  const { isShared } = useAuth();
  const clocks = useSyncExternalStore(subscribe, () => known);
  return isShared ? clocks : null;
}
