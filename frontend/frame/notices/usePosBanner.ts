import { useEffect, useState } from "react";
import type { PosBanner } from "../../../shared/bridge/updateMethods";

const ASK_EVERY_MS = 10 * 60 * 1000;

/** The maker's present announcement. */
export function usePosBanner(): PosBanner | null {
  const [banner, setBanner] = useState<PosBanner | null>(null);

  useEffect(() => {
    const desktop = window.posDesktop;
    let isShown = true;
    const ask = () =>
      void desktop?.getPosBanner?.().then(
        (answer) => {
          if (isShown) setBanner(answer);
        },
        () => undefined,
      );
    ask();
    const timer = setInterval(ask, ASK_EVERY_MS);
    const stop = desktop?.onPosBannerChanged?.(ask);
    return () => {
      isShown = false;
      clearInterval(timer);
      stop?.();
    };
  }, []);

  return banner;
}
