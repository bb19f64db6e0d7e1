const MARGIN = 8;
const GAP = 6;

interface Size {
  width: number;
  height: number;
}

interface Place extends Size {
  left: number;
  top: number;
}

/** Where a panel goes: under its anchor, above it where there is no room below, always within the window. */
export function panelPlace(
  anchor: Pick<DOMRect, "left" | "right" | "top" | "bottom" | "width">,
  panel: Size,
  view: Size,
  { align, stretch, maxHeight }: { align: "left" | "right"; stretch: boolean; maxHeight?: number },
): Place {
  const width = Math.min(stretch ? anchor.width : panel.width, view.width - 2 * MARGIN);
  const height = Math.min(panel.height, maxHeight ?? Number.POSITIVE_INFINITY, view.height - 2 * MARGIN);
  const left = align === "left" ? anchor.left : anchor.right - width;
  const below = anchor.bottom + GAP;
  return {
    width,
    height,
    left: Math.max(MARGIN, Math.min(left, view.width - width - MARGIN)),
    top: below + height <= view.height - MARGIN ? below : Math.max(MARGIN, anchor.top - height - GAP),
  };
}
