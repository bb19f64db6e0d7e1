import type { FocusEvent } from "react";

/** Whether the cursor leaves an area, and not just with the whole window. */
export const isLeaving = ({ currentTarget, relatedTarget, target }: FocusEvent): boolean =>
  !currentTarget.contains(relatedTarget) && target !== document.activeElement;
