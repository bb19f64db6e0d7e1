import { useEffect, useState } from "react";
import type { FormerCounter } from "../../../shared/bridge/lostServerOperations";

/** The counter that this PC was before it began anew; null where it was none, nothing until that is known. */
export function useFormerCounter(): FormerCounter | null | undefined {
  const [former, setFormer] = useState<FormerCounter | null>();
  useEffect(() => void askFormerCounter().then(setFormer), []);
  return former;
}

export async function askFormerCounter(): Promise<FormerCounter | null> {
  const answer = await window.posCounter?.status().catch(() => undefined);
  return (answer?.ok && answer.data.former) || null;
}
