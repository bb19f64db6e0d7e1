import { useState } from "react";
import type { ShownClocks } from "../../../shared/day/clocks";
import { useAuth } from "../auth";
import { useEvery } from "../useEvery";

const LOOK_EVERY_MS = 30_000;

async function askClocks(): Promise<ShownClocks | null> {
  const answer = await window.posCounter?.clocks().catch(() => undefined);
  return answer?.ok ? answer.data : null;
}

/**
 * What this PC and the shop server show, kept up to date; null where that can't be known, as on a single PC, and nothing until
 * it was asked. The function looks again at once.
 */
export function useServerClocks(): [ShownClocks | null | undefined, () => void] {
  const { isShared } = useAuth();
  const [clocks, setClocks] = useState<ShownClocks | null>();
  const lookNow = useEvery(isShared ? LOOK_EVERY_MS : null, askClocks, setClocks);
  return [isShared ? clocks : null, lookNow];
}
