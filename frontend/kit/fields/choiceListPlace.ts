const TALLEST = 240;
const GAP = 4;

interface ListPlace {
  left: number;
  width: number;
  maxHeight: number;
  top?: number;
  bottom?: number;
}

/** Where a list over the page goes: under its box, or above it where there is little room below and more above. */
export function choiceListPlace(
  box: Pick<DOMRect, "left" | "top" | "bottom" | "width">,
  windowHeight: number,
): ListPlace {
  const below = windowHeight - box.bottom;
  const isAbove = below < 160 && box.top > below;
  const room = (isAbove ? box.top : below) - 12;
  return {
    left: box.left,
    width: box.width,
    maxHeight: Math.max(60, Math.min(TALLEST, room)),
    ...(isAbove ? { bottom: windowHeight - box.top + GAP } : { top: box.bottom + GAP }),
  };
}
