import { useEffect, useState } from "react";

const isStill = () => matchMedia("(prefers-reduced-motion: reduce)").matches;

/** From 0 to 1 once, quick at first, when a chart is first shown; in milliseconds. */
export function useEntrance(duration = 750, delay = 0): number {
  const [progress, setProgress] = useState(() => (isStill() ? 1 : 0));

  useEffect(() => {
    if (isStill()) return;
    const start = performance.now() + delay;
    let frame = requestAnimationFrame(function draw(now) {
      const part = Math.max(0, Math.min((now - start) / duration, 1));
      setProgress(1 - (1 - part) ** 3);
      if (part < 1) frame = requestAnimationFrame(draw);
    });
    return () => cancelAnimationFrame(frame);
  }, [duration, delay]);
  return progress;
}
