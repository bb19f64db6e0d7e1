import type { ReactNode } from "react";
import { RULER_PX, Ruler } from "./Ruler";

interface Side {
  px: number;
  mm: number;
}

/** A design as large as it is drawn, with a ruler along its top and its left side. */
export function BetweenRulers({ width, height, children }: { width: Side; height: Side; children: ReactNode }) {
  return (
    <div className="grid w-max grid-cols-[auto_auto]">
      <span
        aria-hidden
        className="grid place-items-center bg-(--ruler-end) text-2xs font-heavy text-(--ruler-ink)"
        style={{ width: RULER_PX, height: RULER_PX }}
      >
        mm
      </span>
      <Ruler horizontal lengthPx={width.px} totalMm={width.mm} />
      <Ruler lengthPx={height.px} totalMm={height.mm} />
      {children}
    </div>
  );
}
