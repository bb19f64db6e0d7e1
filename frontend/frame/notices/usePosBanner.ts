import { useEffect, useState } from "react";
import type { PosBanner } from "../../../shared/bridge/updateMethods";
import { useEvery } from "../../core/useEvery";

const ASK_EVERY_MS = 10 * 60 * 1000;

/** The maker's present announcement. While it can't be read, the last one stays. */
export function usePosBanner(): PosBanner | null {
  const [banner, setBanner] = useState<PosBanner | null>(null);
  const askNow = useEvery(
    ASK_EVERY_MS,
    async () => window.posDesktop?.getPosBanner?.().catch(() => undefined),
    (answer) => answer !== undefined && setBanner(answer),
  );
  useEffect(() => window.posDesktop?.onPosBannerChanged?.(askNow), [askNow]);
  return banner;
}
